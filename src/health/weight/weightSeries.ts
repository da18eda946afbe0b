import { isRecord } from '../../phone/answers.ts';
import { listOf, preference } from '../../phone/preferences.ts';
import { refreshProfileFromIntervals } from '../scale/bodyProfile.ts';
import { loadScaleSeries, type WeightPoint } from '../scale/weighIns.ts';
import { fetchWellness } from '../wellness/wellness.ts';
import { removeFromIntervals, sendTypedWeight, takeBackRemoved } from './typedOnIntervals.ts';

/** Weights from the user, the scale and intervals.icu, one for each day. */

const isTyped = (entry: unknown): entry is WeightPoint =>
  isRecord(entry) && typeof entry.date === 'string' && typeof entry.weightKg === 'number';

const typedWeights = preference('weight.manualEntries', listOf(isTyped), []);

const byDate = (a: WeightPoint, b: WeightPoint) => (a.date < b.date ? -1 : a.date > b.date ? 1 : 0);

const loadManualWeights = async (): Promise<WeightPoint[]> =>
  (await typedWeights.get())
    .map(({ date, weightKg }): WeightPoint => ({ date, weightKg, source: 'manual' }))
    .sort(byDate);

/** Takes the place of what was typed for that day, and goes to intervals.icu. */
export async function addManualWeight(date: string, weightKg: number): Promise<void> {
  const typed: WeightPoint = { date, weightKg, source: 'manual' };
  await typedWeights.change((list) => [...list.filter((entry) => entry.date !== date), typed].sort(byDate));
  sendTypedWeight(date, weightKg).catch(() => {});
}

/** From intervals.icu too, where this phone had sent it. */
export async function removeManualWeight(date: string): Promise<void> {
  await typedWeights.change((list) => list.filter((entry) => entry.date !== date));
  await removeFromIntervals(date);
}

/** The given weights of intervals.icu, and what this phone knows better. */
export async function loadWeightSeries(remote: readonly WeightPoint[] = []): Promise<WeightPoint[]> {
  const [scale, typed] = await Promise.all([loadScaleSeries(), loadManualWeights()]);
  const days = new Map([...remote, ...scale, ...typed].map((point) => [point.date, point]));
  return [...days.values()].sort(byDate);
}

/** Fails when the service doesn't answer. It also tells height and sex, for the estimates of the scale. */
export async function fetchRemoteWeights(days = 365): Promise<WeightPoint[]> {
  const removed = await takeBackRemoved();
  const [wellness] = await Promise.all([fetchWellness(days), refreshProfileFromIntervals()]);
  return wellness.flatMap(({ date, weight }) =>
    weight && weight !== removed.get(date) ? [{ date, weightKg: weight, source: 'intervals' as const }] : [],
  );
}
