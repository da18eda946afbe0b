/*
 * Turns a library entry and the details of its track file into the facts that the metrics are
 * computed from. The sport is determined first, because it decides how cadence is counted. The
 * same facts then overwrite part of the streams' summary, which keeps the charts in line with the
 * overview.
 */
import type { ShownActivity } from '../../app/routes.ts';
import type { GpxMetadata } from '../../library/formats/activityGpx.ts';
import { activityForName } from '../../library/sports/sportNames.ts';
import { type ActivityFacts, isFoot, metricRaw, refineSport, sportKey } from '../figures/metrics.ts';
import { ActivityViewConfig } from '../figures/viewConfig.ts';
import type { SportKey } from '../figures/viewTypes.ts';
import type { ActivityStreams } from '../streams/activityStreams.ts';

export const sportIdOf = (activity: Pick<ShownActivity, 'activity_type'>): number =>
  activityForName(activity.activity_type).id;

/**
 * The streams can refine the sport found by name, so the answer may differ before and after they
 * are loaded.
 */
export const sportOf = (activity: ShownActivity, streams: ActivityStreams | null): SportKey =>
  refineSport(sportKey(ActivityViewConfig, sportIdOf(activity)), streams);

/** Whether speed matters most in this sport, as it does on boards, in boats and with kites. */
export const isSpeedSport = (activity: ShownActivity): boolean => sportOf(activity, null) === 'sail';

/** What the library and the activity's track file know about it. */
export function factsOf(activity: ShownActivity, meta: GpxMetadata | null, sport: SportKey): ActivityFacts {
  // Cadence is doubled for sports on foot: 85 becomes 170.
  const feet = isFoot(sport) ? 2 : 1;
  // Zero counts as unknown, like a missing value.
  const known = (value: number | undefined, factor: number) => (value ? value * factor : null);
  // Speeds go from metres per hour to metres per second, so 10800 becomes 3. The elapsed time is
  // the end minus the start in the track file, from milliseconds to seconds. Energy falls back to
  // the library's value when the file has none or 0.
  return {
    sport_id: sportIdOf(activity),
    start: activity.date,
    dist_m: activity.distance_m,
    duration_s: activity.duration_s,
    moving_s: meta?.movingS,
    elapsed_s: meta?.endMs && (meta.endMs - Date.parse(meta.date)) / 1000,
    ascent_m: activity.d_plus,
    descent_m: meta?.descentM,
    max_alt: meta?.maxAltM,
    avg_hr: meta?.avgHr,
    max_hr: meta?.maxHr,
    kcal: meta?.energyKcal || activity.energy_kcal,
    recovery_s: meta?.recoveryS,
    pool_lengths: meta?.poolLengths,
    avg_cad: known(meta?.avgCadence, feet),
    max_cad: known(meta?.maxCadence, feet),
    avg_speed: known(meta?.avgSpeedMh, 1 / 3600),
    max_speed: known(meta?.maxSpeedMh, 1 / 3600),
    pte: known(meta?.peakTe, 1 / 10),
  };
}

/**
 * Each name must be both a metric and a field of the summary.
 */
const SHOWN_FIGURES = ['avg_speed', 'max_speed', 'avg_hr', 'max_hr', 'avg_cad', 'max_cad'] as const;

/**
 * Replaces the figures in the streams' summary with those that the overview shows, so that the charts show the same.
 */
export function withShownFigures(
  streams: ActivityStreams,
  activity: ShownActivity,
  meta: GpxMetadata | null,
): ActivityStreams {
  const sport = sportOf(activity, streams);
  const facts = factsOf(activity, meta, sport);
  // A copy, so that the caller's streams keep their own figures.
  const summary = { ...streams.summary };
  for (const key of SHOWN_FIGURES) {
    const value = metricRaw(ActivityViewConfig, key, sport, facts, streams, null);
    // A metric without a number leaves the summary's value in place.
    if (typeof value === 'number') summary[key] = value;
  }
  return { ...streams, summary };
}
