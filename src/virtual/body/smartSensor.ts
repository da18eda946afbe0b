import { sleep } from '../../phone/clock.ts';
import type { AmbitSmartSensorModule } from '../../phone/modules/ambitSmartSensor.ts';
import { phone } from '../../phone/phone.ts';
import type { DeviceGroup, GroupSurroundings } from '../allDevices.ts';
import { type CallControl, createCallRunner } from '../callControl.ts';
import { seeded } from '../generator/random.ts';

export interface SmartSensor {
  module: AmbitSmartSensorModule;
  control: CallControl;
  wear(on: boolean): void;
  isWorn(): boolean;
  /** Whether the phone remembers it. */
  isKnown(): boolean;
}

const SEARCH_MS = 2500;

export function createSmartSensor(changed = () => {}): SmartSensor {
  const control = createCallRunner();
  const random = seeded('smart sensor');
  let worn = false;
  let known = false;
  return {
    control,
    module: {
      scan: () =>
        control.run('scan', [], async () => {
          await sleep(phone().clock, SEARCH_MS);
          // Only skin contact wakes it.
          if (!worn) return { found: false };
          known = true;
          changed();
          return {
            found: true,
            batteryPercent: 84,
            heartRateBpm: random.whole(58, 66),
            manufacturer: 'Suunto',
            model: 'Smart Sensor',
            serial: '1642300187',
            fwRevision: '1.2.4',
            hwRevision: 'B',
            swRevision: '1.0.9',
          };
        }),
      forget: () =>
        control.run('forget', [], () => {
          known = false;
          changed();
        }),
    },
    wear(on) {
      worn = on;
      changed();
    },
    isWorn: () => worn,
    isKnown: () => known,
  };
}

export function placeSmartSensor({ changed }: GroupSurroundings): DeviceGroup<'AmbitSmartSensor'> {
  const belt = createSmartSensor(changed);
  return {
    modules: { AmbitSmartSensor: belt.module },
    devices: [
      {
        id: 'smart-sensor',
        group: 'Health',
        name: 'Smart Sensor',
        about: 'The watch’s heart-rate belt, which the phone can read too.',
        status: () => [
          belt.isWorn() ? 'Worn' : 'Lies on the desk',
          ...(belt.isKnown() ? ['Known to the phone'] : []),
        ],
        actions: () => [
          {
            id: 'wear',
            label: belt.isWorn() ? 'Take off' : 'Put on',
            enabled: true,
            run: async () => belt.wear(!belt.isWorn()),
          },
        ],
      },
    ],
    isInUse: () => false,
  };
}
