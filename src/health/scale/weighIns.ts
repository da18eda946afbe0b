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

/**
 * From one weigh-in to the next, a person's weight usually changes by no more than this share, even at another hour or
 * in other clothes.
 */
const SAME_PERSON = 0.05;
/**
 * Two people may weigh about the same, so the best match must be closer than the next person by this share of the
 * weight.
 */
const LEAST_LEAD = 0.02;
/**
 * Seconds. Somebody who hasn't been weighed for a month was a visitor, and no longer casts doubt on the user's own
 * weight.
 */
const VISIT_S = 30 * 86_400;

const HOUR_S = 3600;
/** Nobody gains or loses more than this within an hour, except by changing clothes, so the user is asked. */
const MOST_CHANGE_KG = 1;

const apartKg = (one: WeighIn, other: WeighIn) => roundTo(Math.abs(one.weightKg - other.weightKg), 3);

const areTogether = (one: WeighIn, other: WeighIn) => Math.abs(one.t - other.t) <= HOUR_S;

const recentOthers = (list: readonly WeighIn[], now: number) =>
  list.filter(({ by, t }) => by === 'other' && now - t < VISIT_S);

/**
 * Returns by how much the user's weight varies with clothes: somebody who has confirmed two such weights as their own
 * isn't asked every day. Returns 0 if others were weighed recently.
 */
function clothesKg(list: readonly WeighIn[], now: number): number {
  if (recentOthers(list, now).length) return 0;
  const own = list.filter(({ by, isTold }) => !by && isTold);
  const changes = own.flatMap((one) =>
    own.filter((other) => areTogether(one, other)).map((other) => apartKg(one, other)),
  );
  return Math.max(0, ...changes);
}

/** Returns the weigh-ins counted as the user's that can hardly be theirs if this one is. */
function rivalsOf(weighIn: WeighIn, list: readonly WeighIn[]): WeighIn[] {
  const mostKg = MOST_CHANGE_KG + clothesKg(list, weighIn.t);
  return list.filter((one) => !one.by && areTogether(one, weighIn) && apartKg(one, weighIn) > mostKg);
}

const isNear = (oneKg: number, otherKg: number) => Math.abs(oneKg - otherKg) <= SAME_PERSON * otherKg;

/** The very first weigh-in is assumed to be the user's. */
function whoWeighs(
  { t: now, weightKg }: WeighIn,
  own: readonly ({ weightKg: number } | undefined)[],
  list: readonly WeighIn[],
): WeighIn['by'] {
  const people = recentOthers(list, now).map(({ by, weightKg: kg }) => ({ by, kg }));
  for (const one of own) if (one) people.push({ by: undefined, kg: one.weightKg });
  const apart = ({ kg }: { kg: number }) => Math.abs(kg - weightKg);
  const [nearest] = people.sort((a, b) => apart(a) - apart(b));
  if (!nearest) return undefined;
  const next = people.find(({ by }) => by !== nearest.by);
  const isClear = !next || apart(next) - apart(nearest) >= LEAST_LEAD * weightKg;
  return isClear && isNear(weightKg, nearest.kg) ? nearest.by : 'unknown';
}

/** The latest weight of another person is enough to recognize them. */
const withoutOlder = (list: readonly WeighIn[]) =>
  list.filter(({ by, weightKg }, i) => {
    const isThem = (later: WeighIn) => later.by === 'other' && isNear(weightKg, later.weightKg);
    return by !== 'other' || !list.slice(i + 1).some(isThem);
  });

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
  return changeWeighIns((list) => {
    const before = known.findLast(({ t = 0 }) => t < weighIn.t - HOUR_S);
    const by = whoWeighs(weighIn, [before, known.at(-1)], list);
    const rivals = by ? [] : rivalsOf(weighIn, list);
    if (!rivals.length) return [...list, { ...weighIn, by }];
    // Asks about the weight that is further from what the user weighed before. When in doubt, that is the new one.
    const apart = (one: WeighIn) => Math.abs(one.weightKg - (before?.weightKg ?? weightKg));
    const isOwn = before && rivals.every((one) => !one.isTold && apart(one) > apart(weighIn));
    return isOwn ? [...withDoubt(rivals, list), weighIn] : [...list, { ...weighIn, by: 'unknown' }];
  });
}

/** Also settles other weigh-ins that were waiting for an answer, if this answer decides them. */
export const answerWhoWeighed = (asked: WeighIn, isUser: boolean): Promise<ChangedDay[]> =>
  changeWeighIns((list) => {
    const by: WeighIn['by'] = isUser ? undefined : 'other';
    const answered = list.map((one): WeighIn => (one.t === asked.t ? { ...one, by, isTold: true } : one));
    const rivals = isUser ? rivalsOf(asked, answered).filter(({ isTold }) => !isTold) : [];
    const updated = withDoubt(rivals, answered);
    const own = isUser ? asked : updated.findLast((one) => !one.by);
    for (const [i, one] of updated.entries()) {
      if (one.by !== 'unknown') continue;
      const guess = whoWeighs(one, [own], updated);
      if (guess || !rivalsOf(one, updated).length) updated[i] = { ...one, by: guess };
    }
    return updated;
  });

const withDoubt = (doubtful: readonly WeighIn[], list: readonly WeighIn[]): WeighIn[] =>
  list.map((one) => (doubtful.includes(one) ? { ...one, by: 'unknown' } : one));

async function changeWeighIns(change: (list: readonly WeighIn[]) => WeighIn[]): Promise<ChangedDay[]> {
  const days = new Map<string, ChangedDay>();
  await weighIns.change((before) => {
    const after = byTime(change(byTime(before)));
    const [was, is] = [before, after].map((list) => new Set(list.filter(({ by }) => !by).map(({ t }) => t)));
    for (const one of after) {
      const day = dayOf(one);
      if (was!.has(one.t) && !is!.has(one.t)) days.set(day, { day, removedKg: one.weightKg });
      else if (!was!.has(one.t) && is!.has(one.t) && !days.has(day)) days.set(day, { day });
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
