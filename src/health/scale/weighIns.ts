import { localDate } from '../../base/calendarDays.ts';
import { roundTo } from '../../base/figures.ts';
import { isRecord } from '../../phone/answers.ts';
import { listOf, preference } from '../../phone/preferences.ts';
import { estimateBodyComp } from './bodyComposition.ts';
import { type BodyProfile, getBodyFatOffset, getBodyProfile } from './bodyProfile.ts';
import type { ScaleReading } from './scaleAdvert.ts';

export interface WeighIn {
  /** Whole seconds since 1970. */
  t: number;
  weightKg: number;
  impedanceOhm: number | null;
  address: string;
}

/** One day of a series of weights; all but the first three come from the scale. */
export interface WeightPoint {
  date: string;
  weightKg: number;
  source: 'scale' | 'intervals' | 'manual';
  /** When the day's weigh-in was, in seconds. */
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

export const loadWeighIns = async (): Promise<WeighIn[]> => byTime(await weighIns.get());

export async function addWeighIn(
  { weightKg, impedanceOhm, address }: ScaleReading,
  tSec: number,
): Promise<void> {
  const weighIn = { t: Math.floor(tSec), weightKg, impedanceOhm, address };
  await weighIns.change((list) => byTime([...list, weighIn]));
}

/** One point for each day. */
export async function loadScaleSeries(): Promise<WeightPoint[]> {
  const [list, profile, offset] = await Promise.all([loadWeighIns(), getBodyProfile(), getBodyFatOffset()]);
  const byDay = new Map<string, WeighIn>();
  for (const weighIn of list) {
    const day = localDate(weighIn.t * 1000);
    // The latest one counts, but none in shoes takes the place of one without.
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
