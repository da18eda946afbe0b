import { type Clock, sleep } from '../clock.ts';
import type { NativeModuleTable } from '../nativeModules.ts';
import { codeOf } from '../nativeModules.ts';
import { brytonDrive } from './brytonDrive.ts';
import type { DeviceDrives } from './deviceDrives.ts';
import { garminDrive } from './garminDrive.ts';
import { heartBelt } from './heartBelt.ts';
import { heartStrap } from './heartStrap.ts';
import { texts } from './texts.ts';

type Modules = Partial<NativeModuleTable>;

/** Combines the device modules: a real device answers where the browser can reach it, and otherwise the virtual one. */
export function withRealDevices(virtual: Modules, drives: DeviceDrives | null, clock: Clock): Modules {
  return {
    ...virtual,
    ...(drives && drivesBefore(virtual, drives)),
    ...sensorsAfter(virtual, (ms) => sleep(clock, ms)),
  };
}

function drivesBefore({ AmbitUsbModule, GarminModule, BrytonUsb }: Modules, drives: DeviceDrives): Modules {
  const isPlugged = async (kind: 'garmin' | 'bryton') => (await drives.plugged(kind)).length > 0;
  return {
    ...(AmbitUsbModule && {
      AmbitUsbModule: replacing(AmbitUsbModule, {
        async detectAttachedDeviceType() {
          const [device, ...others] = await drives.plugged('garmin', 'card');
          return device?.kind === 'garmin'
            ? ['garmin-storage', ...[device, ...others].map(({ number }) => number)].join(' ')
            : AmbitUsbModule.detectAttachedDeviceType();
        },
      }),
    }),
    ...(GarminModule && {
      GarminModule: choosing(GarminModule, garminDrive(drives), () => isPlugged('garmin')),
    }),
    ...(BrytonUsb && { BrytonUsb: choosing(BrytonUsb, brytonDrive(drives), () => isPlugged('bryton')) }),
  };
}

/** Virtual sensors are asked first, because asking for a real one opens the browser's own dialog. */
function sensorsAfter({ HrStrap, AmbitSmartSensor }: Modules, wait: (ms: number) => Promise<void>): Modules {
  const strap = heartStrap(wait);
  const belt = heartBelt(wait);
  return {
    ...(HrStrap && {
      HrStrap: {
        measure: (seconds, device) =>
          HrStrap.measure(seconds, device).catch((error) => {
            if (codeOf(error) !== 'STRAP_NOT_FOUND') throw error;
            return strap.measure(seconds, device);
          }),
      },
    }),
    ...(AmbitSmartSensor && {
      AmbitSmartSensor: {
        async scan() {
          const found = await AmbitSmartSensor.scan();
          return found.found ? found : belt.scan();
        },
        async forget() {
          await Promise.all([AmbitSmartSensor.forget(), belt.forget()]);
        },
      },
    }),
  };
}

/** Replaces some operations of a module. The others may be created on demand. */
const replacing = <T extends object>(module: T, own: Partial<T>): T =>
  new Proxy(module, { get: (_, key) => Reflect.get(key in own ? own : module, key) });

type Operation = (...args: unknown[]) => Promise<unknown>;

/** Checks at each call whether the real device is there. If it isn't and there is no virtual one, it was unplugged. */
const choosing = <T extends object>(virtual: T, real: Partial<T>, isReal: () => Promise<boolean>): T =>
  new Proxy(virtual, {
    get(_, key) {
      const own = Reflect.get(real, key) as Operation | undefined;
      if (!own) return Reflect.get(virtual, key);
      return async (...args: unknown[]) => {
        if (await isReal()) return own(...args);
        const other = Reflect.get(virtual, key) as Operation | undefined;
        if (!other) throw new Error(texts.driveGone);
        return other(...args);
      };
    },
  });
