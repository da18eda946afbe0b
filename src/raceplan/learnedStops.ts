import { isRecord } from '../phone/answers.ts';
import { preference, recordWithList } from '../phone/preferences.ts';
import { type Outcome, refusalOf } from './engine/outcome.ts';
import { record, type StopPoint, type StopSuggestion, suggest } from './engine/stopLearner.ts';

interface RouteStops {
  /** Length of the route. */
  distance_km?: number;
  /** Stop time of the whole ride. */
  hours?: number;
}

const isPoint = (point: unknown): point is StopPoint =>
  isRecord(point) && typeof point.km === 'number' && typeof point.hours === 'number';

const learned = preference('race:stops', recordWithList('points', isPoint), { points: [] });

/** How long riders usually stop on a route of that length, adapted to what this rider chose before. */
export const stopSuggest = async ({ distance_km = 0 }: RouteStops): Promise<StopSuggestion> =>
  suggest(distance_km, await learned.get());

/** Remembers the hours that the rider chose. */
export async function stopRecord({
  distance_km = 0,
  hours = 0,
}: RouteStops): Promise<Outcome<{ n_points: number }>> {
  try {
    const { points } = await learned.change((table) => record(distance_km, hours, table));
    return { ok: true, n_points: points.length };
  } catch (error) {
    return refusalOf(error);
  }
}
