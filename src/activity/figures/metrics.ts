/*
 * Works out an activity's summary figures and sorts them into tiles. `sportKey` finds the sport
 * from the activity's id, and `refineSport` can replace `other` with a sport read from the FIT
 * file; both come before `overview`, which takes the sport as given. `overview` picks the key
 * lists of that sport's view, then sends each key through `metricRaw` for the number and
 * `formatValue` for the text, and drops what comes out empty. No state is kept between calls.
 */
import { extremes, median } from '../../base/lists.ts';
import type { ActivityStreams, SwimLength } from '../streams/activityStreams.ts';
import type { ZoneGroup } from '../streams/streamsSource.ts';
import type { MetricKey } from './metricTable.ts';
import { formatValue, type RawValue } from './numberTexts.ts';
import type { SportKey, ViewConfig } from './viewTypes.ts';

/**
 * What is known about an activity without its FIT file. Speeds are in m/s, and cadence is in steps for sports on
 * foot.
 */
export interface ActivityFacts {
  sport_id?: number | null;
  /** ISO-8601. */
  start?: string | null;
  dist_m?: number | null;
  /**
   * Comes before `moving_s` and the FIT timer as the time without pauses, so it is also the
   * divisor for average speed and climb rate and a factor in work and TSS.
   */
  duration_s?: number | null;
  moving_s?: number | null;
  elapsed_s?: number | null;
  ascent_m?: number | null;
  descent_m?: number | null;
  avg_hr?: number | null;
  max_hr?: number | null;
  avg_cad?: number | null;
  max_cad?: number | null;
  avg_speed?: number | null;
  max_speed?: number | null;
  kcal?: number | null;
  recovery_s?: number | null;
  pte?: number | null;
  pool_lengths?: number | null;
  max_alt?: number | null;
  avg_power?: number | null;
}

/**
 * Both null and undefined mean absent. `Number` turns them into 0 and NaN, and neither passes the
 * "above zero" test in `firstRecorded`.
 */
type Maybe = number | null | undefined;

/**
 * The value in metric units; null when the activity doesn't have it. Values from the list come first, so that both
 * places show the same. The FIT file supplies the rest.
 */
export function metricRaw(
  cfg: ViewConfig,
  key: MetricKey,
  sport: SportKey,
  facts: ActivityFacts,
  streams: ActivityStreams | null,
  zoneGroups: ZoneGroup[] | null,
): RawValue | null {
  // 255 is taken out here because a distance of 255 m or a power of 255 W is a real value. The
  // larger sentinels stay.
  const wide = cfg.sentinels.filter((sentinel) => sentinel !== BYTE_SENTINEL);
  const first = (...values: Maybe[]) => firstRecorded(wide, values);
  /**
   * For heart rate and cadence, which the file stores in one byte, 255 means "not recorded". Elsewhere it is a normal
   * value.
   */
  const firstByte = (...values: Maybe[]) => firstRecorded(cfg.sentinels, values);

  const summary = streams?.summary;
  const distance = first(facts.dist_m, summary?.dist_m);
  const moving = first(facts.duration_s, facts.moving_s, summary?.timer_s);
  const normalized = first(summary?.np_w);
  // Inactive lengths are left out, so the counts, medians and sums below cover only lengths that
  // were swum.
  const swum = streams?.lengths.filter((length) => length.active) ?? [];
  const hasLengths = Boolean(streams?.lengths.length);

  switch (key) {
    case 'distance':
      return distance;
    case 'duration':
    case 'moving_time':
      return moving ?? first(summary?.elapsed_s);
    case 'elapsed_time': {
      const elapsed = first(summary?.elapsed_s, facts.elapsed_s);
      // A pause of up to a minute is not worth a second time figure. With 3600 s moving, 3660 s
      // elapsed gives null and 3661 s is shown.
      return elapsed && moving && elapsed - moving > 60 ? elapsed : null;
    }
    case 'avg_pace_100m': {
      const swimming = sum(swum, (length) => length.swim_s);
      // Divides by swimming time alone, so rests at the wall don't slow the pace: 1000 m in 1200 s
      // of swimming is 2:00 per 100 m, even if the session took 1500 s. Without timed lengths, the
      // ordinary average is used.
      if (distance && swimming) return distance / swimming;
      return averageSpeed();
    }
    case 'avg_pace':
    case 'avg_speed':
      return averageSpeed();
    case 'max_pace':
    case 'max_speed':
      return first(facts.max_speed, summary?.max_speed);
    case 'avg_hr':
    case 'max_hr':
    case 'avg_cad':
    case 'max_cad':
      return firstByte(facts[key], summary?.[key]);
    case 'avg_power':
      return first(summary?.avg_pw);
    case 'max_power':
      return first(summary?.max_pw);
    case 'np':
      return normalized;
    case 'intensity': {
      const ftp = ftpFrom(zoneGroups);
      // 210 W normalized at an FTP of 250 W gives 0.84. Without a riding FTP there is no factor.
      return normalized && ftp ? normalized / ftp : null;
    }
    case 'tss': {
      const ftp = ftpFrom(zoneGroups);
      if (!moving || !normalized || !ftp) return null;
      // One hour exactly at FTP gives 100. One hour at 210 W with an FTP of 250 W gives 3600 × 210
      // × 0.84 / (250 × 3600) × 100, about 70.6.
      return ((moving * normalized * (normalized / ftp)) / (ftp * 3600)) * 100;
    }
    case 'work': {
      const power = first(summary?.avg_pw);
      // Watts times seconds are joules: 200 W for 3600 s is 720 kJ.
      return power && moving ? (power * moving) / 1000 : null;
    }
    case 'elevation_gain':
      return first(facts.ascent_m, summary?.ascent_m);
    case 'elevation_loss':
      return first(facts.descent_m, summary?.descent_m);
    case 'max_altitude':
      return first(facts.max_alt) ?? altitudes(streams)?.[1] ?? null;
    case 'min_altitude':
      return altitudes(streams)?.[0] ?? null;
    case 'climb_rate': {
      const gain = first(facts.ascent_m, summary?.ascent_m);
      // 600 m of ascent in 5400 s is 600 / 1.5, so 400 m/h.
      return gain && moving ? gain / (moving / 3600) : null;
    }
    case 'energy':
      return first(facts.kcal, summary?.kcal);
    case 'pte':
      return first(facts.pte);
    case 'recovery_time':
      return first(facts.recovery_s);
    case 'pool_lengths':
      // A count of 0 also falls through to the number from the list.
      return swum.length || first(facts.pool_lengths);
    case 'pool_length':
      return first(summary?.pool_length_m);
    case 'strokes_per_length':
      return median(swum.map((length) => length.strokes));
    case 'swolf':
      // A length that lacks its time or strokes gives null, since one part alone would look like a
      // very good score.
      return median(swum.map(({ swim_s, strokes }) => (swim_s && strokes ? swim_s + strokes : null)));
    case 'rest_time':
      // With lengths in the file, 0 means that no rest was recorded. Null is kept for activities
      // without lengths.
      return hasLengths ? sum(swum, (length) => length.rest_s) : null;
    case 'time_swimming':
      return hasLengths ? sum(swum, (length) => length.swim_s) : null;
    case 'longest_nonstop':
      return first(streams?.longest_nonstop_m);
    case 'water_temp':
      return isSwim(sport) ? extremes(streams?.streams.temp ?? []) : null;
  }

  function averageSpeed(): number | null {
    // Dividing keeps speed consistent with the distance and duration shown beside it: 10 000 m in
    // 2500 s is 4 m/s. Recorded averages serve only when either is absent.
    return distance && moving ? distance / moving : first(summary?.avg_speed, facts.avg_speed);
  }
}

const BYTE_SENTINEL = 255;

/** The first value that is above zero and doesn't mean "not recorded". */
function firstRecorded(sentinels: number[], values: Maybe[]): number | null {
  return values.find((value) => Number(value) > 0 && !sentinels.includes(value as number)) ?? null;
}

const sum = (lengths: SwimLength[], part: (length: SwimLength) => number | null): number =>
  lengths.reduce((total, length) => total + (part(length) ?? 0), 0);

/** The lowest and highest altitude; null when the altitude never changes. */
function altitudes(streams: ActivityStreams | null): [number, number] | null {
  const range = extremes(streams?.streams.alt ?? []);
  // Less than 1 m between the extremes counts as no change: 100.0 to 100.6 gives null, 100 to 101
  // is kept.
  return range && range[1] - range[0] >= 1 ? range : null;
}

/** The threshold power set for riding, in W. */
export const ftpFrom = (zoneGroups: ZoneGroup[] | null): number | null =>
  zoneGroups?.find((group) => group.ftp && group.types?.includes('Ride'))?.ftp ?? null;

/** The sport for the watch maker's activity id. */
export function sportKey(cfg: ViewConfig, activityId: number | null | undefined): SportKey {
  const sports = Object.keys(cfg.sports) as SportKey[];
  // The order of `cfg.sports` decides if an id is listed twice. A null or unlisted id ends as
  // `other`.
  return sports.find((key) => cfg.sports[key].ids.includes(activityId as number)) ?? 'other';
}

/** Takes the sport from the FIT file when the activity's own type says nothing. */
export function refineSport(key: SportKey, streams: ActivityStreams | null): SportKey {
  // A sport already known from the id is kept, whatever the FIT file says.
  if (key !== 'other' || !streams?.sport) return key;
  const { sport, sub_sport } = streams.sport;
  switch (sport) {
    case 1:
      return 'run';
    case 2:
      return sub_sport === 6 ? 'indoor_ride' : 'ride';
    case 5:
      // Timed active lengths are enough to make it a pool swim, even when the sub-sport doesn't
      // say so.
      return sub_sport === 17 || streams.lengths.some((length) => length.active && length.swim_s)
        ? 'pool_swim'
        : 'open_swim';
    case 11:
      return 'walk';
    case 17:
      return 'hike';
    case 32:
    case 37:
    case 38:
    case 43:
    case 44:
      return 'sail';
    default:
      return key;
  }
}

export const isFoot = (sport: SportKey): boolean => sport === 'run' || sport === 'walk' || sport === 'hike';

export const isSwim = (sport: SportKey): boolean => sport === 'pool_swim' || sport === 'open_swim';

export interface MetricTile {
  key: string;
  label: string;
  value: string;
  unit: string;
  /** The help text, or "". */
  info: string;
}

export interface Overview {
  headline: MetricTile[];
  secondary: MetricTile[];
  more: MetricTile[];
}

interface OverviewOptions {
  /** Whether advanced power figures are on. */
  advanced?: boolean;
  zoneGroups?: ZoneGroup[];
}

/** The summary tiles of an activity. Values that it doesn't have are left out. */
export function overview(
  cfg: ViewConfig,
  sport: SportKey,
  facts: ActivityFacts,
  streams: ActivityStreams | null,
  { advanced = false, zoneGroups = [] }: OverviewOptions = {},
): Overview {
  const view = cfg.sports[sport] ?? cfg.sports.other;
  const units = { foot: isFoot(sport), swim: isSwim(sport), sail: sport === 'sail' };
  // In `ActivityViewConfig`, run id 82 swaps `avg_hr` for `elevation_gain` here. `avg_hr` is then
  // displaced and leads the secondary tiles, while `elevation_gain` drops out of `more`.
  const headline = view.headlineOf?.[facts.sport_id ?? 0] ?? view.headline;
  const displaced = view.headline.filter((key) => !headline.includes(key));
  const secondary = [...displaced, ...((advanced && view.advanced) || view.secondary)];
  const shownAbove = new Set([...headline, ...secondary]);
  return {
    headline: tiles(headline),
    secondary: tiles(secondary),
    more: tiles(view.more.filter((key) => !shownAbove.has(key))),
  };

  function tiles(keys: MetricKey[]): MetricTile[] {
    return keys.flatMap((key) => {
      const metric = cfg.metrics[key];
      if (metric.advanced && !advanced) return [];
      const text = formatValue(metric.fmt, metricRaw(cfg, key, sport, facts, streams, zoneGroups), units);
      if (!text?.value) return [];
      // The cadence help explains doubled strides, which applies only to sports on foot.
      const isExplained = metric.info !== 'cadence_foot' || units.foot;
      const info = (isExplained && metric.info && cfg.info[metric.info]) || '';
      return { key, label: metric.label, value: text.value, unit: text.unit, info };
    });
  }
}
