import { roundTo } from '../../base/figures.ts';
import { createQueue } from '../../base/runs.ts';
import { asRecord, isRecord } from '../../phone/answers.ts';
import { perPhone } from '../../phone/phone.ts';
import { flag, json, preference } from '../../phone/preferences.ts';
import { askIntervals, refusalText } from '../../services/intervalsClient.ts';

/** Whether weigh-ins go to intervals.icu: yes, unless the user said no. */
const sendsWeighIns = preference('weight.sendToIntervals', { ...flag, read: (text) => text !== '0' }, true);
/** Whether the estimated body fat goes along. */
const sendsBodyFat = preference('weight.sendBodyFatToIntervals', flag, false);

export const getSendWeighIns = sendsWeighIns.get;
export const setSendWeighIns = sendsWeighIns.set;
export const getSendBodyFat = sendsBodyFat.get;
export const setSendBodyFat = sendsBodyFat.set;

/** Weights that this phone sent to intervals.icu: whoever removes one here means it there too. */
interface SentWeight {
  kg: number;
  /** What stood there before; null for nothing. */
  before: number | null;
  /** Whether a body fat went along. */
  hasFat?: boolean;
  /** Removed here, and still to be taken back there. */
  isRemoved?: boolean;
}

const sentWeights = preference<Readonly<Record<string, SentWeight>>>(
  'weight.typedOnIntervals',
  json((value): value is Record<string, SentWeight> => isRecord(value)),
  {},
);

/** A weight is sent before it is taken back. */
const inTurn = perPhone(createQueue);

const isSame = (a: number | null, b: number) => a !== null && Math.abs(a - b) < 0.005;

const dayPath = (day: string) => `/athlete/{me}/wellness/${day}`;

/** Undefined without an account; fails when the service doesn't tell. */
async function weightThere(day: string): Promise<number | null | undefined> {
  const answer = await askIntervals(dayPath(day));
  if (!answer) return undefined;
  if (answer.status === 404) return null;
  if (!answer.ok) throw new Error(refusalText(answer.status, 'wellness'));
  const { weight } = asRecord(await answer.json());
  return typeof weight === 'number' ? weight : null;
}

/** For the service, a missing value is one that stays: this one takes the number away. */
const UNSET = -1;

/** True when the service took it. */
const put = async (day: string, json: { weight: number; bodyFat?: number }): Promise<boolean> =>
  Boolean((await askIntervals(dayPath(day), { method: 'PUT', json }))?.ok);

/** True when the service took it, and when there was nothing to send. What it misses isn't sent again. */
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

/** The next `takeBackRemoved` does the rest. */
export async function removeFromIntervals(day: string, weightKg: number): Promise<void> {
  const sends = await getSendWeighIns();
  const mark = () =>
    sentWeights.change((sent) => {
      // Those of the scale weren't always noted.
      const own = sent[day] ?? (sends && { kg: roundTo(weightKg, 2), before: null });
      return own ? { ...sent, [day]: { ...own, isRemoved: true } } : sent;
    });
  await mark();
  // One that is still on its way there is noted anew as it arrives.
  inTurn()(mark).catch(() => {});
}

/** By day, what was removed here and may still stand there. */
export const removedWeights = async (): Promise<ReadonlyMap<string, number>> =>
  new Map(
    Object.entries(await sentWeights.get()).flatMap(([day, { kg, isRemoved }]) =>
      isRemoved ? [[day, kg]] : [],
    ),
  );

/** Gives each day the weight back that it had there. */
export const takeBackRemoved = (): Promise<void> =>
  inTurn()(async () => {
    for (const [day, { kg, before, hasFat, isRemoved }] of Object.entries(await sentWeights.get())) {
      if (!isRemoved) continue;
      try {
        const there = await weightThere(day);
        if (there === undefined) break;
        // Whatever came there since stays.
        const earlier = { weight: before ?? UNSET, bodyFat: hasFat ? UNSET : undefined };
        if (isSame(there, kg) && !(await put(day, earlier))) break;
      } catch {
        break;
      }
      await sentWeights.change(({ [day]: _, ...others }) => others);
    }
  });
