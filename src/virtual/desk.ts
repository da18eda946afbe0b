import type { AmbitBleEvents, AmbitBleModule } from '../phone/modules/ambitBle.ts';
import type { AmbitUsbEvents, AmbitUsbModule } from '../phone/modules/ambitUsb.ts';
import type { GarminModule } from '../phone/modules/garmin.ts';
import type { GarminMtpModule } from '../phone/modules/garminMtp.ts';
import { CodedError, type NativeModuleTable } from '../phone/nativeModules.ts';
import { flag, preference } from '../phone/preferences.ts';
import { createEvents, type EventSource } from './events.ts';

export interface DeskAction {
  id: string;
  label: string;
  enabled: boolean;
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
  actions(): DeskAction[];
}

export interface VirtualDesk {
  /** Empty until the devices have been fetched; asking fetches them. */
  devices(): DeskDevice[];
  /** Hears of each change of a device, and of their arrival. */
  subscribe(listener: () => void): () => void;
}

declare global {
  interface Window {
    virtualDesk?: VirtualDesk;
  }
}

/** What the devices send to the app while it runs. */
export interface DeskEvents {
  AmbitUsbModule: EventSource<AmbitUsbEvents>;
  AmbitBleModule: EventSource<AmbitBleEvents>;
  GarminModule: EventSource<{ GarminMountWaiting: { secondsLeft: number } }>;
}

export interface AllDevices {
  modules: NativeModuleTable;
  devices: DeskDevice[];
}

/** Set while a device is attached or paired, so that the next start finds it where it was. */
const inUse = preference('virtualDesk:inUse', flag, false);

const events: DeskEvents = {
  AmbitUsbModule: createEvents(),
  AmbitBleModule: createEvents(),
  GarminModule: createEvents(),
};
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
  const devices = await createAllDevices({ events, changed, setInUse: (on) => void inUse.keep(on) });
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
};

/** The device modules of the phone, as with nothing attached until the desk attaches something. */
export function virtualModules(): NativeModuleTable {
  if (typeof window !== 'undefined') window.virtualDesk = virtualDesk;
  return {
    AmbitUsbModule: lazyModule<AmbitUsbModule>('AmbitUsbModule', events.AmbitUsbModule, {
      connect: () => Promise.reject(new CodedError('AMBIT_NOT_FOUND', 'No watch found on USB')),
      disconnect: async () => {},
      detectAttachedDeviceType: async () => 'none',
      listDevices: async () => [],
      selectDevice: async () => {},
      wasLaunchedViaUsbAttach: async () => false,
    }),
    AmbitBleModule: lazyModule<AmbitBleModule>('AmbitBleModule', events.AmbitBleModule, {
      listBondedWatches: async () => [],
      armAutoReconnect: async () => false,
    }),
    GarminModule: lazyModule<GarminModule>('GarminModule', events.GarminModule),
    GarminMtp: lazyModule<GarminMtpModule>('GarminMtp'),
  };
}

type Operation = (...args: unknown[]) => Promise<unknown>;

/** Fetches the devices at the first call that the answers for "nothing attached" don't cover. */
function lazyModule<Module extends object>(
  name: keyof NativeModuleTable,
  source?: { on: unknown },
  withNothingAttached: Partial<Module> = {},
): Module {
  const idle = withNothingAttached as Record<string, Operation>;
  const operation =
    (key: string) =>
    async (...args: unknown[]) => {
      wasInUse ??= inUse.get();
      if (!loading && idle[key] && !(await wasInUse)) return idle[key](...args);
      const module = (await load()).modules[name] as unknown as Record<string, Operation>;
      return module[key]!(...args);
    };
  return new Proxy({} as Module, {
    get(_, key) {
      if (key === 'on') return source?.on;
      // Whoever awaits the module itself gets the module.
      return typeof key === 'string' && key !== 'then' ? operation(key) : undefined;
    },
  });
}
