/*
 * Simulates the belt's two calls around one shared state: scanning while it is worn makes it
 * known, and forgetting undoes that. Taking it off leaves it known.
 */
import { sleep } from '../../phone/clock.ts';
import type { AmbitSmartSensorModule } from '../../phone/modules/ambitSmartSensor.ts';
import { phone } from '../../phone/phone.ts';
import { seeded } from '../generator/random.ts';

const SEARCH_MS = 2500;

/** The watch's heart-rate belt. */
export function createSmartSensor(onChange: () => void) {
  const random = seeded('smart sensor');
  // Callers set isWorn on this object directly, without onChange being called.
  const state = { isWorn: false, isKnown: false };

  const module: AmbitSmartSensorModule = {
    async scan() {
      // The wait comes before the check, so a belt put on during these 2.5 seconds is still found.
      await sleep(phone().clock, SEARCH_MS);
      // The belt only wakes up when it touches skin.
      if (!state.isWorn) return { found: false };
      state.isKnown = true;
      onChange();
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
      state.isKnown = false;
      onChange();
    },
  };
  return { state, module };
}
