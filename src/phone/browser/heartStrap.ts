import { createNewest, createQueue } from '../../base/runs.ts';
import type { HrStrapModule } from '../modules/hrStrap.ts';
import { chooseSensor, followBeats, type HeartSensor, withSensor } from './heartSensor.ts';
import { texts } from './texts.ts';

type Wait = (ms: number) => Promise<void>;

/** A heart-rate strap that the person picks for the first measurement. */
export function heartStrap(wait: Wait): HrStrapModule {
  let strap: HeartSensor | null = null;
  const inTurn = createQueue();
  const runs = createNewest();
  let endEarly = () => {};

  return {
    async measure(seconds) {
      const chosen = strap ?? (await chooseSensor());
      if (!chosen) throw new Error(navigator.bluetooth ? texts.noStrap : texts.noBluetooth);
      strap = chosen;
      const isNewest = runs.begin();
      // A new measurement means that the user has left the screen that was waiting for the earlier one.
      endEarly();
      const ended = new Promise<void>((resolve) => {
        endEarly = resolve;
      });
      const waitOrEnd: Wait = (ms) => Promise.race([wait(ms), ended]);
      try {
        const rrMs = await inTurn(() => hearBeats(chosen, seconds * 1000, waitOrEnd));
        // Another strap may do better.
        if (!rrMs?.length && isNewest()) strap = null;
        return { ...(rrMs && { rrMs }), mac: chosen.id, name: chosen.name ?? '' };
      } catch (error) {
        // The next tap may pick another strap.
        if (isNewest()) strap = null;
        throw error;
      }
    },
  };
}

/** After this many heart rates without a single interval, none will come. */
const ENOUGH_RATES = 20;

/** Null for a strap that reports only a heart rate. */
async function hearBeats(strap: HeartSensor, ms: number, wait: Wait): Promise<number[] | null> {
  const rrMs: number[] = [];
  let rates = 0;
  // Nobody touches the screen during a measurement, and a page that sleeps receives no beats.
  const awake = await navigator.wakeLock?.request('screen').catch(() => null);
  try {
    await withSensor(strap, wait, async (server) => {
      let giveUp = () => {};
      const lacksIntervals = new Promise<void>((resolve) => {
        giveUp = resolve;
      });
      await followBeats(server, (beats) => {
        rrMs.push(...beats.rrMs);
        if (beats.bpm > 0) rates++;
        if (rates >= ENOUGH_RATES && !rrMs.length) giveUp();
      });
      await Promise.race([wait(ms), lacksIntervals]);
    });
  } finally {
    void awake?.release();
  }
  return rates > 0 && !rrMs.length ? null : rrMs;
}
