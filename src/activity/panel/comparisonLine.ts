/*
 * Decides how an activity compares with earlier ones by gathering the figures for the comparison
 * functions, which make the note. Pool swims go by their longest non-stop distance, other sports
 * by facts such as length, climb, speed and heart rate. The swim path reads the streams of earlier
 * swims one after another and stores each result, so later calls need not open those files again.
 */
import type { ShownActivity } from '../../app/routes.ts';
import { fitPathOf } from '../../library/files/activityFiles.ts';
import type { GpxMetadata } from '../../library/formats/activityGpx.ts';
import { getAllActivities, getAverageHeartRates } from '../../library/store/activityStore.ts';
import { isRecord } from '../../phone/answers.ts';
import { json, preference } from '../../phone/preferences.ts';
import { type ComparisonNote, compareUsual, swimBenchmark } from '../figures/comparison.ts';
import type { ActivityFacts } from '../figures/metrics.ts';
import { ActivityViewConfig } from '../figures/viewConfig.ts';
import type { SportKey } from '../figures/viewTypes.ts';
import type { ActivityStreams } from '../streams/activityStreams.ts';
import { getStreams } from '../streams/streamsSource.ts';
import { sportIdOf, sportOf } from './activityFacts.ts';

/** The longest distance without a rest in each swim, in metres, by activity id. */
const longestSwims = preference<Record<string, number>>(
  'activity:longestSwims',
  json((value): value is Record<string, number> => isRecord(value)),
  {},
);

/** Compares the activity with earlier ones. */
export function comparisonLine(
  activity: ShownActivity,
  meta: GpxMetadata | null,
  sport: SportKey,
  streams: ActivityStreams | null,
): Promise<ComparisonNote | null> {
  return sport === 'pool_swim'
    ? againstEarlierSwims(activity, streams?.longest_nonstop_m ?? null)
    : againstLibrary(activity, meta, sport, streams);
}

async function againstEarlierSwims(
  { date }: ShownActivity,
  longest: number | null,
): Promise<ComparisonNote | null> {
  // Without a distance, or with 0, there is nothing to compare, so this returns before the costly
  // reading of earlier swims.
  if (!longest) return null;
  const swims = (await getAllActivities()).filter(
    (other) => other.date < date && sportOf(other, null) === 'pool_swim',
  );
  // A copy, because the loop adds to it and must not alter the object that the preference handed
  // out.
  const known = { ...(await longestSwims.get()) };
  for (const swim of swims) {
    // Skips swims without a file here, because each would take a request to the training log.
    if (known[swim.id] !== undefined || !(await fitPathOf(swim))) continue;
    // A swim that fails to load stays out of the map, so the next call tries it again.
    const streams = await getStreams(swim).catch(() => null);
    if (!streams) continue;
    // Zero marks a swim as read even if it has no such distance; otherwise its file would be
    // opened on each call.
    known[swim.id] = streams.longest_nonstop_m ?? 0;
    // Saved after each swim, because the app may be closed before years of swims are read.
    await longestSwims.change((before) => ({ ...before, ...known })).catch(() => {});
  }
  // With a best of 400 m, an unread swim of 300 m in total cannot beat it, but one of 1000 m
  // might, and then null is passed on. Without earlier swims the best is 0.
  const best = Math.max(0, ...swims.map(({ id }) => known[id] ?? 0));
  // The best is certain only if no unread swim is longer in total.
  const isBest = swims.every(({ id, distance_m }) => known[id] !== undefined || distance_m <= best);
  return swimBenchmark(longest, isBest ? best : null);
}

async function againstLibrary(
  activity: ShownActivity,
  meta: GpxMetadata | null,
  sport: SportKey,
  streams: ActivityStreams | null,
): Promise<ComparisonNote | null> {
  const [activities, heartRates] = await Promise.all([getAllActivities(), getAverageHeartRates()]);
  const others = activities
    .filter((other) => other.id !== activity.id && other.date)
    .map((other): ActivityFacts => ({ ...lengthsOf(other), avg_hr: heartRates.get(other.id) }));
  return compareUsual(
    ActivityViewConfig,
    sport,
    {
      ...lengthsOf(activity),
      avg_hr: meta?.avgHr || streams?.summary.avg_hr,
      avg_power: streams?.summary.avg_pw,
    },
    others,
  );
}

/**
 * A duration of 0 gives a null speed instead of a division by zero; 5000 m in 1500 s gives 3.33
 * m/s.
 */
const lengthsOf = (activity: ShownActivity): ActivityFacts => ({
  sport_id: sportIdOf(activity),
  start: activity.date,
  dist_m: activity.distance_m || 0,
  duration_s: activity.duration_s || 0,
  ascent_m: activity.d_plus ?? 0,
  avg_speed: activity.duration_s > 0 ? (activity.distance_m || 0) / activity.duration_s : null,
});
