import { localDate } from '../../base/calendarDays.ts';
import { roundTo } from '../../base/figures.ts';
import { isRecord } from '../../phone/answers.ts';
import { listOf, preference } from '../../phone/preferences.ts';
import { estimateBodyComp } from './bodyComposition.ts';
import { type BodyProfile, getBodyFatOffset, getBodyProfile } from './bodyProfile.ts';
import type { ScaleReading } from './scaleAdvert.ts';
import { withAnswer, withoutOlder, withWeighIn } from './whoWeighed.ts';

export interface WeighIn {
  /** Whole seconds since 1970. */
  t: number;
  weightKg: number;
  impedanceOhm: number | null;
  address: string;
  /** Who was weighed. Missing for the user. An "unknown" weight doesn't count until the user has said whose it is. */
  by?: 'unknown' | 'other';
  /** The user has confirmed it, so it isn't a guess. */
  isTold?: true;
}

/** One day of a series of weights. Only points from the scale have the optional fields. */
export interface WeightPoint {
  date: string;
  weightKg: number;
  source: 'scale' | 'intervals' | 'manual';
  /** The time of the day's weigh-in, in seconds. */
  t?: number;
  bmi?: number;
  impedanceOhm?: number;
  bodyFatPct?: number;
  bodyWaterPct?: number;
  fatFreeKg?: number;
  /** Whether the body composition is an estimate. */
  estimated?: boolean;
}

const isWeighIn = (entry: unknown): entry is WeighIn =>
  isRecord(entry) && typeof entry.t === 'number' && typeof entry.weightKg === 'number';

const weighIns = preference('scale.weighIns', listOf(isWeighIn), []);

const byTime = (list: readonly WeighIn[]) => list.toSorted((a, b) => a.t - b.t);

/** Includes the weigh-ins of other people. */
export const loadWeighIns = async (): Promise<WeighIn[]> => byTime(await weighIns.get());

/** A day on which the user's own weigh-ins have changed. */
interface ChangedDay {
  day: string;
  /** A weight that counted as the user's until now. */
  removedKg?: number;
}

/** `known` holds the user's weights so far. */
export async function addWeighIn(
  { weightKg, impedanceOhm, address }: ScaleReading,
  tSec: number,
  known: readonly WeightPoint[],
): Promise<ChangedDay[]> {
  const weighIn: WeighIn = { t: Math.floor(tSec), weightKg, impedanceOhm, address };
  return changeWeighIns((list) => withWeighIn(list, weighIn, known));
}

export const answerWhoWeighed = (asked: WeighIn, isUser: boolean): Promise<ChangedDay[]> =>
  changeWeighIns((list) => withAnswer(list, asked, isUser));

async function changeWeighIns(change: (list: readonly WeighIn[]) => WeighIn[]): Promise<ChangedDay[]> {
  const days = new Map<string, ChangedDay>();
  await weighIns.change((before) => {
    const after = byTime(change(byTime(before)));
    const ownBefore = new Set(before.filter(({ by }) => !by).map(({ t }) => t));
    for (const one of after) {
      const day = dayOf(one);
      const [wasOwn, isOwn] = [ownBefore.has(one.t), !one.by];
      if (wasOwn && !isOwn) days.set(day, { day, removedKg: one.weightKg });
      else if (isOwn && !wasOwn && !days.has(day)) days.set(day, { day });
    }
    return withoutOlder(after);
  });
  return [...days.values()];
}

export const removeWeighIn = ({ t }: WeighIn): Promise<WeighIn[]> =>
  weighIns.change((list) => list.filter((one) => one.t !== t));

export const dayOf = ({ t }: WeighIn): string => localDate(t * 1000);

/** Returns one point for each day on which the user was weighed. */
export async function loadScaleSeries(): Promise<WeightPoint[]> {
  const [list, profile, offset] = await Promise.all([loadWeighIns(), getBodyProfile(), getBodyFatOffset()]);
  const byDay = new Map<string, WeighIn>();
  for (const weighIn of list) {
    if (weighIn.by) continue;
    const day = dayOf(weighIn);
    // The latest weigh-in counts, but one in shoes doesn't replace a barefoot one.
    if (weighIn.impedanceOhm || !byDay.get(day)?.impedanceOhm) byDay.set(day, weighIn);
  }
  return [...byDay].map(([date, weighIn]) => pointOf(date, weighIn, profile, offset));
}

function pointOf(
  date: string,
  { t, weightKg, impedanceOhm }: WeighIn,
  profile: BodyProfile | null,
  offset: number,
): WeightPoint {
  const point: WeightPoint = { date, weightKg: roundTo(weightKg, 2), source: 'scale', t };
  if (impedanceOhm) point.impedanceOhm = impedanceOhm;
  if (!profile) return point;
  const { heightCm, sex } = profile;
  point.bmi = roundTo(weightKg / (heightCm / 100) ** 2, 1);
  const composition = impedanceOhm && estimateBodyComp(weightKg, impedanceOhm, heightCm, sex, offset);
  if (composition) {
    const { fatPct: bodyFatPct, waterPct: bodyWaterPct, fatFreeKg } = composition;
    Object.assign(point, { bodyFatPct, bodyWaterPct, fatFreeKg, estimated: true });
  }
  return point;
}
