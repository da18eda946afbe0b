import { roundTo } from '../../base/figures.ts';
import type { WeighIn, WeightPoint } from './weighIns.ts';

/** Decides whose each weigh-in is. All lists begin with the earliest one. */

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
export const withoutOlder = (list: readonly WeighIn[]) =>
  list.filter(({ by, weightKg }, i) => {
    const isThem = (later: WeighIn) => later.by === 'other' && isNear(weightKg, later.weightKg);
    return by !== 'other' || !list.slice(i + 1).some(isThem);
  });

/** `known` holds the user's weights so far. */
export function withWeighIn(
  list: readonly WeighIn[],
  weighIn: WeighIn,
  known: readonly WeightPoint[],
): WeighIn[] {
  const before = known.findLast(({ t = 0 }) => t < weighIn.t - HOUR_S);
  const by = whoWeighs(weighIn, [before, known.at(-1)], list);
  const rivals = by ? [] : rivalsOf(weighIn, list);
  if (!rivals.length) return [...list, { ...weighIn, by }];
  // Asks about the weight that is further from what the user weighed before. When in doubt, that is the new one.
  const apart = (one: WeighIn) => Math.abs(one.weightKg - (before?.weightKg ?? weighIn.weightKg));
  const isOwn = before && rivals.every((one) => !one.isTold && apart(one) > apart(weighIn));
  return isOwn ? [...withDoubt(rivals, list), weighIn] : [...list, { ...weighIn, by: 'unknown' }];
}

/** Also settles other weigh-ins that were waiting for an answer, if this answer decides them. */
export function withAnswer(list: readonly WeighIn[], asked: WeighIn, isUser: boolean): WeighIn[] {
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
}

const withDoubt = (doubtful: readonly WeighIn[], list: readonly WeighIn[]): WeighIn[] =>
  list.map((one) => (doubtful.includes(one) ? { ...one, by: 'unknown' } : one));
