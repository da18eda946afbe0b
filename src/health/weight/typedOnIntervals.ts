import { roundTo } from '../../base/figures.ts';
import { createQueue } from '../../base/runs.ts';
import { asRecord, isRecord } from '../../phone/answers.ts';
import { perPhone } from '../../phone/phone.ts';
import { json, preference } from '../../phone/preferences.ts';
import { askIntervals, refusalText } from '../../services/intervalsClient.ts';
import { getSendWeighIns } from './weighInPush.ts';

/** Typed weights that this phone sent to intervals.icu: whoever removes one here means it there too. */
interface SentWeight {
  kg: number;
  /** What stood there before; null for nothing. */
  before: number | null;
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
const put = async (day: string, weight: number | null): Promise<boolean> =>
  Boolean((await askIntervals(dayPath(day), { method: 'PUT', json: { weight: weight ?? UNSET } }))?.ok);

/** Unless the user wants none of that. One that the service misses isn't sent again. */
export const sendTypedWeight = (day: string, weightKg: number): Promise<void> =>
  inTurn()(async () => {
    if (!(await getSendWeighIns())) return;
    const there = await weightThere(day);
    if (there === undefined) return;
    const kg = roundTo(weightKg, 2);
    await sentWeights.change((sent) => {
      const own = sent[day];
      return { ...sent, [day]: { kg, before: own && isSame(there, own.kg) ? own.before : there } };
    });
    await put(day, kg);
  });

const markRemoved = (day: string) =>
  sentWeights.change((sent) => {
    const own = sent[day];
    return own ? { ...sent, [day]: { ...own, isRemoved: true } } : sent;
  });

/** The next `takeBackRemoved` does the rest. */
export const removeFromIntervals = async (day: string): Promise<void> => {
  await markRemoved(day);
  // One that is still on its way there is known only once it has arrived.
  inTurn()(() => markRemoved(day)).catch(() => {});
};

const removed = async () => Object.entries(await sentWeights.get()).filter(([, { isRemoved }]) => isRemoved);

/** Gives each day the weight back that it had there; answers those that the service still holds. */
export const takeBackRemoved = (): Promise<ReadonlyMap<string, number>> =>
  inTurn()(async () => {
    for (const [day, { kg, before }] of await removed()) {
      try {
        const there = await weightThere(day);
        if (there === undefined) break;
        // Whatever came there since stays.
        if (isSame(there, kg) && !(await put(day, before))) break;
      } catch {
        break;
      }
      await sentWeights.change(({ [day]: _, ...others }) => others);
    }
    return new Map((await removed()).map(([day, { kg }]) => [day, kg]));
  });
