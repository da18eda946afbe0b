import type { HrStrapModule } from '../modules/hrStrap.ts';
import { chooseSensor, followBeats, type HeartSensor, withSensor } from './heartSensor.ts';
import { texts } from './texts.ts';

/** A heart-rate strap that the person picks at the first measurement. */
export function heartStrap(wait: (ms: number) => Promise<void>): HrStrapModule {
  let strap: HeartSensor | null = null;
  return {
    async measure(seconds) {
      const chosen = strap ?? (await chooseSensor());
      if (!chosen) throw new Error(navigator.bluetooth ? texts.noStrap : texts.noBluetooth);
      strap = chosen;
      const rrMs: number[] = [];
      // Nobody touches the screen meanwhile, and a page that sleeps hears no beats.
      const awake = await navigator.wakeLock?.request('screen').catch(() => null);
      try {
        await withSensor(chosen, wait, async (server) => {
          const stop = await followBeats(server, (beats) => rrMs.push(...beats.rrMs));
          await wait(seconds * 1000);
          await stop();
        });
      } catch (error) {
        // The next tap may pick another one.
        strap = null;
        throw error;
      } finally {
        void awake?.release();
      }
      return { rrMs, mac: chosen.id, name: chosen.name ?? '' };
    },
  };
}
