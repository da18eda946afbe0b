import { sleep } from '../../phone/clock.ts';
import type { AmbitSmartSensorModule } from '../../phone/modules/ambitSmartSensor.ts';
import { phone } from '../../phone/phone.ts';
import type { DeviceGroup, GroupSurroundings } from '../allDevices.ts';
import { seeded } from '../generator/random.ts';

const SEARCH_MS = 2500;

/** The watch's heart-rate belt. */
export function placeSmartSensor({ changed }: GroupSurroundings): DeviceGroup<'AmbitSmartSensor'> {
  const random = seeded('smart sensor');
  let isWorn = false;
  let isKnown = false;

  const module: AmbitSmartSensorModule = {
    async scan() {
      await sleep(phone().clock, SEARCH_MS);
      // Only skin contact wakes it.
      if (!isWorn) return { found: false };
      isKnown = true;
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
    },
    async forget() {
      isKnown = false;
      changed();
    },
  };
  return {
    modules: { AmbitSmartSensor: module },
    devices: [
      {
        id: 'smart-sensor',
        group: 'Health',
        name: 'Smart Sensor',
        about: 'The watch’s heart-rate strap, which the phone can read too.',
        status: () => [isWorn ? 'Worn' : 'Lies on the desk', ...(isKnown ? ['Known to the phone'] : [])],
        actions: () => [
          {
            id: 'wear',
            label: isWorn ? 'Take off' : 'Put on',
            async run() {
              isWorn = !isWorn;
              changed();
            },
          },
        ],
      },
    ],
    isInUse: () => false,
  };
}
