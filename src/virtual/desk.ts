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
  /** The menu that groups this action with others, such as the sports to record. */
  menu?: string;
  run(): Promise<void>;
}

/** A device on the desk. */
export interface DeskDevice {
  id: string;
  name: string;
  /** A sentence that says what the device is good for. */
  about: string;
  group: string;
  status(): string[];
  /** What the app has stored on the device. */
  contents?(): DeskContent[];
  actions(): DeskAction[];
}

export interface VirtualDesk {
  /** Empty until the devices have been fetched. Calling this fetches them. */
  devices(): DeskDevice[];
  /** Calls the listener after each change of a device, and when the devices arrive. */
  subscribe(listener: () => void): () => void;
  /** Resolves once everything is stored, so that a reload would find the devices as they are now. */
  allKept(): Promise<void>;
}

declare global {
  interface Window {
    virtualDesk?: VirtualDesk;
  }
}

/** What the devices need from the desk. */
export interface DeskSurroundings {
  /** The events that a module sends to the app. */
  eventsOf<Name extends NativeModuleName>(name: Name): EventSource<ModuleEventsOf<Name>>;
  /** Must be called when something on the desk looks different. */
  changed(): void;
  /** Stores whether the app finds a device at its next start. */
  setInUse(on: boolean): void;
}

export interface AllDevices {
  modules: NativeModuleTable;
  devices: DeskDevice[];
}

/** True while a device is attached or paired, so that the next start finds it where it was. */
const inUse = preference('virtualDesk:inUse', flag, false);

const events = new Map<NativeModuleName, EventSource<never>>();

/** Events exist before the devices do, because the app subscribes when it starts. */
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

/** The devices are a large part of the app, so they are fetched only when somebody uses them. */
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

/** The phone's device modules. They answer as if nothing were attached, until the desk attaches something. */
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
        // Without `then`, awaiting the module returns the module itself.
        return typeof key === 'string' && key !== 'then' ? operation(key) : undefined;
      },
    },
  );
}
