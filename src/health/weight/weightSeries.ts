import { byDay } from '../../base/calendarDays.ts';
import { isRecord } from '../../phone/answers.ts';
import { listOf, preference } from '../../phone/preferences.ts';
import { refreshProfileFromIntervals } from '../scale/bodyProfile.ts';
import { dayOf, loadScaleSeries, removeWeighIn, type WeighIn, type WeightPoint } from '../scale/weighIns.ts';
import { knownWellness, refreshWellness } from '../wellness/wellness.ts';
import {
  removedWeights,
  removeFromIntervals,
  sendWeighInToIntervals,
  takeBackRemoved,
} from './weightOnIntervals.ts';

/** Weights from the user, the scale and intervals.icu, one for each day. */

const isTyped = (entry: unknown): entry is WeightPoint =>
  isRecord(entry) && typeof entry.date === 'string' && typeof entry.weightKg === 'number';

const typedWeights = preference('weight.manualEntries', listOf(isTyped), []);

/** Takes the place of what was typed for that day. */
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

/** intervals.icu gets what this phone knows best of a day; once nothing is left, what stood there before. */
export async function shareDay(day: string, removedKg?: number): Promise<void> {
  const isOfDay = ({ date }: WeightPoint) => date === day;
  const measured = (await loadScaleSeries()).find(isOfDay);
  const best = (await typedWeights.get()).find(isOfDay) ?? measured;
  // In this order: what is wrong there goes in any case, also when the network fails now.
  if (removedKg) await removeFromIntervals(day, removedKg);
  if (best) sendWeighInToIntervals(day, best.weightKg, measured?.bodyFatPct).catch(() => {});
}

/** The given day's best weight: the typed one, else the scale's, else what intervals.icu told last. */
export async function loadWeightSeries(): Promise<WeightPoint[]> {
  const [told, removed, scale, typed] = await Promise.all([
    knownWellness(),
    removedWeights(),
    loadScaleSeries(),
    typedWeights.get(),
  ]);
  const remote = (told?.days ?? []).flatMap(({ date, weight }): WeightPoint[] =>
    weight && weight !== removed.get(date) ? [{ date, weightKg: weight, source: 'intervals' }] : [],
  );
  const days = new Map([...remote, ...scale, ...typed].map((point) => [point.date, point]));
  return [...days.values()].sort(byDay);
}

/** Tells why intervals.icu doesn't answer, if so. It also knows height and sex, for the estimates of the scale. */
export async function refreshRemoteWeights(): Promise<string> {
  for (const day of (await removedWeights()).keys()) await shareDay(day);
  await takeBackRemoved();
  const [trouble] = await Promise.all([refreshWellness(), refreshProfileFromIntervals()]);
  return trouble;
}
