import { roundTo } from '../../base/figures.ts';
import { createQueue } from '../../base/runs.ts';
import { asRecord, isRecord } from '../../phone/answers.ts';
import { perPhone } from '../../phone/phone.ts';
import { flag, json, preference } from '../../phone/preferences.ts';
import { askIntervals, refusalText } from '../../services/intervalsClient.ts';

/** Whether weigh-ins are sent to intervals.icu. They are, unless the user said no. */
const sendsWeighIns = preference('weight.sendToIntervals', { ...flag, read: (text) => text !== '0' }, true);
/** Whether the estimated body fat is sent too. */
const sendsBodyFat = preference('weight.sendBodyFatToIntervals', flag, false);

export const getSendWeighIns = sendsWeighIns.get;
export const setSendWeighIns = sendsWeighIns.set;
export const getSendBodyFat = sendsBodyFat.get;
export const setSendBodyFat = sendsBodyFat.set;

/** A weight that this phone sent to intervals.icu. Somebody who removes it here wants it removed there too. */
interface SentWeight {
  kg: number;
  /** The weight that was there before, or null. */
  before: number | null;
  /** Whether body fat was sent with it. */
  hasFat?: boolean;
  /** Removed here, but not there yet. */
  isRemoved?: boolean;
}

const sentWeights = preference<Readonly<Record<string, SentWeight>>>(
  'weight.typedOnIntervals',
  json((value): value is Record<string, SentWeight> => isRecord(value)),
  {},
);

/** Makes sure that a weight is sent before it is removed again. */
const inTurn = perPhone(createQueue);

const isSame = (a: number | null, b: number) => a !== null && Math.abs(a - b) < 0.005;

const dayPath = (day: string) => `/athlete/{me}/wellness/${day}`;

/** Returns undefined without an account. Fails when the service doesn't answer the question. */
async function weightThere(day: string): Promise<number | null | undefined> {
  const answer = await askIntervals(dayPath(day));
  if (!answer) return undefined;
  if (answer.status === 404) return null;
  if (!answer.ok) throw new Error(refusalText(answer.status, 'wellness'));
  const { weight } = asRecord(await answer.json());
  return typeof weight === 'number' ? weight : null;
}

/** The service keeps a value that is missing from a request. This value removes it. */
const UNSET = -1;

/** Returns true when the service accepted it. */
const put = async (day: string, json: { weight: number; bodyFat?: number }): Promise<boolean> =>
  Boolean((await askIntervals(dayPath(day), { method: 'PUT', json }))?.ok);

/**
 * Returns true when the service accepted it, and also when there was nothing to send. A failed weight isn't sent again.
 */
export const sendWeighInToIntervals = (day: string, weightKg: number, bodyFatPct = 0): Promise<boolean> =>
  inTurn()(async () => {
    if (!day || !(weightKg > 0) || !(await getSendWeighIns())) return true;
    const fat = bodyFatPct > 0 && (await getSendBodyFat()) ? roundTo(bodyFatPct, 1) : null;
    try {
      const there = await weightThere(day);
      if (there === undefined) return true;
      const kg = roundTo(weightKg, 2);
      const own = (await sentWeights.get())[day];
      const before = own && isSame(there, own.kg) ? own.before : there;
      await sentWeights.change((sent) => ({ ...sent, [day]: { kg, before, hasFat: fat !== null } }));
      return await put(day, { weight: kg, bodyFat: fat ?? (own?.hasFat ? UNSET : undefined) });
    } catch {
      return false;
    }
  });

/** Marks the weight as removed. The next `restoreRemoved` does the rest. */
export async function removeFromIntervals(day: string, weightKg: number): Promise<void> {
  const sends = await getSendWeighIns();
  const mark = () =>
    sentWeights.change((sent) => {
      // Weigh-ins from the scale weren't always recorded here when they were sent.
      const own = sent[day] ?? (sends && { kg: roundTo(weightKg, 2), before: null });
      return own ? { ...sent, [day]: { ...own, isRemoved: true } } : sent;
    });
  await mark();
  // A weight that is still being sent is recorded again once it arrives, so mark it again then.
  inTurn()(mark).catch(() => {});
}

/** Returns, by day, the weights that were removed here and may still be there. */
export const removedWeights = async (): Promise<ReadonlyMap<string, number>> =>
  new Map(
    Object.entries(await sentWeights.get()).flatMap(([day, { kg, isRemoved }]) =>
      isRemoved ? [[day, kg]] : [],
    ),
  );

/** Restores the weight that each day had on intervals.icu before. */
export const restoreRemoved = (): Promise<void> =>
  inTurn()(async () => {
    for (const [day, { kg, before, hasFat, isRemoved }] of Object.entries(await sentWeights.get())) {
      if (!isRemoved) continue;
      try {
        const there = await weightThere(day);
        if (there === undefined) break;
        // A weight that was entered there since then stays.
        const earlier = { weight: before ?? UNSET, bodyFat: hasFat ? UNSET : undefined };
        if (isSame(there, kg) && !(await put(day, earlier))) break;
      } catch {
        break;
      }
      await sentWeights.change(({ [day]: _, ...others }) => others);
    }
  });
