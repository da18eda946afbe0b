import { byDay } from '../../base/calendarDays.ts';
import { isRecord } from '../../phone/answers.ts';
import { listOf, preference } from '../../phone/preferences.ts';
import { refreshProfileFromIntervals } from '../scale/bodyProfile.ts';
import { dayOf, loadScaleSeries, removeWeighIn, type WeighIn, type WeightPoint } from '../scale/weighIns.ts';
import { knownWellness, refreshWellness } from '../wellness/wellness.ts';
import {
  removedWeights,
  removeFromIntervals,
  restoreRemoved,
  sendWeighInToIntervals,
} from './weightOnIntervals.ts';

/** Weights from the user, the scale and intervals.icu, one for each day. */

const isTyped = (entry: unknown): entry is WeightPoint =>
  isRecord(entry) && typeof entry.date === 'string' && typeof entry.weightKg === 'number';

const typedWeights = preference('weight.manualEntries', listOf(isTyped), []);

/** Replaces what was typed for this day. */
export async function addManualWeight(date: string, weightKg: number): Promise<void> {
  const typed: WeightPoint = { date, weightKg, source: 'manual' };
  await typedWeights.change((list) => [...list.filter((entry) => entry.date !== date), typed].sort(byDay));
  await shareDay(date);
}

export async function removeManualWeight(date: string): Promise<void> {
  const removed = (await typedWeights.get()).find((entry) => entry.date === date);
  await typedWeights.change((list) => list.filter((entry) => entry.date !== date));
  await shareDay(date, removed?.weightKg);
}

export async function removeMeasured(weighIn: WeighIn): Promise<void> {
  await removeWeighIn(weighIn);
  if (!weighIn.by) await shareDay(dayOf(weighIn), weighIn.weightKg);
}

/**
 * Sends this phone's best weight for a day to intervals.icu. Once there is none left, the weight that was there before
 * is restored.
 */
export async function shareDay(day: string, removedKg?: number): Promise<void> {
  const isOfDay = ({ date }: WeightPoint) => date === day;
  const measured = (await loadScaleSeries()).find(isOfDay);
  const best = (await typedWeights.get()).find(isOfDay) ?? measured;
  // The order matters: a wrong weight must be removed there even if the network fails now.
  if (removedKg) await removeFromIntervals(day, removedKg);
  if (best) sendWeighInToIntervals(day, best.weightKg, measured?.bodyFatPct).catch(() => {});
}

/**
 * Returns the best weight for each day: the typed one, otherwise the scale's, otherwise the last one from
 * intervals.icu.
 */
export async function loadWeightSeries(): Promise<WeightPoint[]> {
  const [wellness, removed, scale, typed] = await Promise.all([
    knownWellness(),
    removedWeights(),
    loadScaleSeries(),
    typedWeights.get(),
  ]);
  const remote = (wellness?.days ?? []).flatMap(({ date, weight }): WeightPoint[] =>
    weight && weight !== removed.get(date) ? [{ date, weightKg: weight, source: 'intervals' }] : [],
  );
  const days = new Map([...remote, ...scale, ...typed].map((point) => [point.date, point]));
  return [...days.values()].sort(byDay);
}

/** Returns why intervals.icu didn't answer, or "". Also refreshes height and sex, which the scale's estimates need. */
export async function refreshRemoteWeights(): Promise<string> {
  for (const day of (await removedWeights()).keys()) await shareDay(day);
  await restoreRemoved();
  const [trouble] = await Promise.all([refreshWellness(), refreshProfileFromIntervals()]);
  return trouble;
}
