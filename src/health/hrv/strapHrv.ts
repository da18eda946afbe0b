import { phone } from '../../phone/phone.ts';
import { flag, preference } from '../../phone/preferences.ts';
import { type HrvSummary, hrvSummary } from './hrvMeasures.ts';

/** The morning measurement with a heart-rate strap. */

export const STRAP_HRV_STORAGE_KEY = 'corvell:strapHrvEnabled';

/** Whether the user wants it on the health screen. */
const enabled = preference(STRAP_HRV_STORAGE_KEY, flag, false);
export const isStrapHrvEnabled = enabled.get;
export const setStrapHrvEnabled = enabled.keep;

export const isHrStrapAvailable = (): boolean => phone().native.get('HrStrap') !== undefined;

export interface StrapHrvResult extends HrvSummary {
  /** Whether the beats tell how much they vary. */
  ok: boolean;
  /** Too few were usable: the strap was taken off, or lost touch. */
  isCut: boolean;
  /** The strap tells a heart rate alone, and never how it varies. */
  isRateOnly: boolean;
  mac: string;
  name: string;
  rrMs: number[];
}

/** How much of the time has to be filled with usable beats: a few seconds must not pass for a whole measurement. */
const LEAST_HEARD = 0.5;

export async function measureHrv(seconds = 120, device: string | null = null): Promise<StrapHrvResult> {
  const module = phone().native.get('HrStrap');
  if (!module) throw new Error('native-missing');
  const { rrMs, mac, name } = await module.measure(seconds, device);
  const summary = hrvSummary(rrMs ?? []);
  const isCut = summary.nBeats > 0 && summary.durationS < LEAST_HEARD * seconds;
  return {
    ok: summary.rmssdMs !== null && !isCut,
    isCut,
    isRateOnly: !rrMs,
    mac,
    name,
    rrMs: rrMs ?? [],
    ...summary,
  };
}
