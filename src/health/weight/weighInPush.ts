import { roundTo } from '../../base/figures.ts';
import { flag, preference } from '../../phone/preferences.ts';
import { askIntervals } from '../../services/intervalsClient.ts';

/** Whether new weigh-ins go to intervals.icu: yes, unless the user said no. */
const sendsWeighIns = preference('weight.sendToIntervals', { ...flag, read: (text) => text !== '0' }, true);
/** Whether the estimated body fat goes along. */
const sendsBodyFat = preference('weight.sendBodyFatToIntervals', flag, false);

export const getSendWeighIns = sendsWeighIns.get;
export const setSendWeighIns = sendsWeighIns.set;
export const getSendBodyFat = sendsBodyFat.get;
export const setSendBodyFat = sendsBodyFat.set;

/** True when the service took it, and when there was nothing to send. */
export async function sendWeighInToIntervals(
  day: string,
  weightKg: number,
  bodyFatPct = 0,
): Promise<boolean> {
  if (!day || !(weightKg > 0) || !(await getSendWeighIns())) return true;
  const withFat = bodyFatPct > 0 && (await getSendBodyFat());
  const json = { weight: roundTo(weightKg, 2), ...(withFat && { bodyFat: roundTo(bodyFatPct, 1) }) };
  try {
    const answer = await askIntervals(`/athlete/{me}/wellness/${day}`, { method: 'PUT', json });
    return answer?.ok ?? true;
  } catch {
    return false;
  }
}
