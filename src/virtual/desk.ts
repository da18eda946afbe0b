import type { ModuleEventsOf, NativeModuleName, NativeModuleTable } from '../phone/nativeModules.ts';
import { flag, preference } from '../phone/preferences.ts';
import type { DeskContent } from './deskContents.ts';
import { createEvents, type EventSource } from './events.ts';
import { idleModules } from './idleModules.ts';
import { allKept } from './keptFiles.ts';

/** The name of the window that shows the app on the desk. */
export const ON_DESK = 'desk';

export interface DeskAction {
  id: string;
  label: string;
  disabled?: boolean;
  /** Actions of one menu belong together, such as the sports to record. */
  menu?: string;
  run(): Promise<void>;
}

/** A device that lies on the desk. */
export interface DeskDevice {
  id: string;
  name: string;
  /** A sentence on what it is good for. */
  about: string;
  group: string;
  status(): string[];
  /** What the app has put on it. */
  contents?(): DeskContent[];
  actions(): DeskAction[];
}

export interface VirtualDesk {
  /** Empty until the devices have been fetched; asking fetches them. */
  devices(): DeskDevice[];
  /** Hears of each change of a device, and of their arrival. */
  subscribe(listener: () => void): () => void;
  /** Resolves once a reload of the page would find the devices as they are now. */
  allKept(): Promise<void>;
}

declare global {
  interface Window {
    virtualDesk?: VirtualDesk;
  }
}

/** What the devices need of the desk that they lie on. */
export interface DeskSurroundings {
  /** The events that a module sends to the app. */
  eventsOf<Name extends NativeModuleName>(name: Name): EventSource<ModuleEventsOf<Name>>;
  /** Something on the desk looks different now. */
  changed(): void;
  /** Whether the app finds a device at its next start. */
  setInUse(on: boolean): void;
}

export interface AllDevices {
  modules: NativeModuleTable;
  devices: DeskDevice[];
}

/** Set while a device is attached or paired, so that the next start finds it where it was. */
const inUse = preference('virtualDesk:inUse', flag, false);

const events = new Map<NativeModuleName, EventSource<never>>();

/** They are there before the devices: the app subscribes as it starts. */
function eventsOf<Name extends NativeModuleName>(name: Name): EventSource<ModuleEventsOf<Name>> {
  const source = events.get(name) ?? createEvents();
  events.set(name, source as EventSource<never>);
  return source as EventSource<ModuleEventsOf<Name>>;
}

const listeners = new Set<() => void>();
let all: AllDevices | undefined;
let loading: Promise<AllDevices> | undefined;
let wasInUse: Promise<boolean> | undefined;

const changed = () => {
  for (const listener of [...listeners]) listener();
};

/** The devices are a large part of the app, fetched only when someone uses them. */
function load(): Promise<AllDevices> {
  loading ??= fetchDevices().catch((error) => {
    // The next call tries again.
    loading = undefined;
    throw error;
  });
  return loading;
}

async function fetchDevices(): Promise<AllDevices> {
  const { createAllDevices } = await import('./allDevices.ts');
  const devices = await createAllDevices({ eventsOf, changed, setInUse: (on) => void inUse.keep(on) });
  all = devices;
  changed();
  return devices;
}

const loadSoon = () => {
  load().catch((error) => console.warn('[desk] the devices could not be fetched:', error));
};

export const virtualDesk: VirtualDesk = {
  devices() {
    if (!all) loadSoon();
    return all?.devices ?? [];
  },
  subscribe(listener) {
    listeners.add(listener);
    if (!all) loadSoon();
    return () => listeners.delete(listener);
  },
  allKept,
};

/** The device modules of the phone, as with nothing attached until the desk attaches something. */
export function virtualModules(): NativeModuleTable {
  if (typeof window !== 'undefined') window.virtualDesk = virtualDesk;
  const names = Object.keys(idleModules) as NativeModuleName[];
  return Object.fromEntries(names.map((name) => [name, lazyModule(name)])) as unknown as NativeModuleTable;
}

type Operation = (...args: unknown[]) => Promise<unknown>;

/** Fetches the devices at the first call that the answers for "nothing attached" don't cover. */
function lazyModule(name: NativeModuleName): object {
  const idle = idleModules[name] as Record<string, Operation>;
  const operation =
    (key: string) =>
    async (...args: unknown[]) => {
      wasInUse ??= inUse.get();
      if (!loading && idle[key] && !(await wasInUse)) return idle[key](...args);
      const module = (await load()).modules[name] as unknown as Record<string, Operation>;
      return module[key]!(...args);
    };
  return new Proxy(
    {},
    {
      get(_, key) {
        if (key === 'on') return eventsOf(name).on;
        // Whoever awaits the module itself gets the module.
        return typeof key === 'string' && key !== 'then' ? operation(key) : undefined;
      },
    },
  );
}
