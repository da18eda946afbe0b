import { sumOf } from '../../base/lists.ts';
import { phone } from '../../phone/phone.ts';
import { flag, preference } from '../../phone/preferences.ts';
import { requiredModule } from '../../phone/requiredModule.ts';
import { type HrvSummary, hrvSummary } from './hrvMeasures.ts';

/** The morning measurement with a heart-rate strap. */

export const STRAP_HRV_STORAGE_KEY = 'corvell:strapHrvEnabled';

/** Whether the user wants the measurement on the health screen. */
const enabled = preference(STRAP_HRV_STORAGE_KEY, flag, false);
export const isStrapHrvEnabled = enabled.get;
export const setStrapHrvEnabled = enabled.keep;

export const isHrStrapAvailable = (): boolean => phone().native.get('HrStrap') !== undefined;

/**
 * Why HRV can't be measured: the strap only reports a heart rate, detected nothing, or was taken off or lost contact.
 * Or the heart itself beat too irregularly.
 */
export type StrapTrouble = 'rate only' | 'no beats' | 'cut' | 'uneven';

export interface StrapHrvResult extends HrvSummary {
  ok: boolean;
  trouble: StrapTrouble | null;
  mac: string;
  name: string;
  rrMs: number[];
}

/** The share of the time that has to be filled with beats. A few seconds must not count as a whole measurement. */
const LEAST_COVERED = 0.5;
/**
 * The share of the detected beats that has to be usable. A strap that often loses contact reports some false beats that
 * look real. In a trained heart that follows slow, deep breaths, up to a quarter of the beats are far from the usual
 * interval.
 */
const LEAST_EVEN = 0.7;

export async function measureHrv(seconds = 120, device: string | null = null): Promise<StrapHrvResult> {
  const { rrMs, mac, name } = await requiredModule('HrStrap', 'native-missing').measure(seconds, device);
  const summary = hrvSummary(rrMs ?? []);
  const trouble = troubleOf(rrMs, summary, seconds);
  return { ok: !trouble, trouble, mac, name, rrMs: rrMs ?? [], ...summary };
}

function troubleOf(rrMs: number[] | undefined, used: HrvSummary, seconds: number): StrapTrouble | null {
  if (!rrMs) return 'rate only';
  const coveredS = sumOf(rrMs) / 1000;
  if (coveredS < LEAST_COVERED * seconds) return used.nBeats ? 'cut' : 'no beats';
  return used.durationS < LEAST_EVEN * coveredS ? 'uneven' : null;
}
