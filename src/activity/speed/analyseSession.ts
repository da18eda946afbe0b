/*
 * Turns the recorded fixes of a session into its figures. `workingList` makes cleaned copies with
 * a speed at each point, and a second list from `pointsPourAlphas` serves the 5 km, the 10 km and
 * the alphas. The searches then run from short to long, and each result is the ceiling of the
 * next, so their order can't be changed freely. All results are gathered as statistics, from which
 * `eachFigure` takes the speeds and the time ranges separately.
 */
import { KNOTS } from '../../base/figures.ts';
import { distancesGeo, distGeo } from '../../base/geodesy.ts';
import type { SpeedPoint } from '../../library/formats/speedPoints.ts';
import { getAlphaExclu } from './alphas.ts';
import {
  chercherFenetre10sPositionnelle,
  chercherFenetreDureeSousPlafond,
  getBestSpeedDistance,
  getBestSpeedWindow,
  getTopNAvgSpeedWindowSingleHeading,
  NOTHING,
  type Statistic,
  TOLERANCE_KTS,
} from './bestSpeeds.ts';
import {
  FAST_KTS,
  getVmaxFiltree,
  recadrerDistance,
  recadrerV10sPositionnelle,
  VMAX_MARGIN_KTS,
} from './ceilings.ts';
import {
  BLOCK_GAP_S,
  DEFAULT_CAP_KTS,
  filtrerQualiteGPS,
  nettoyerPoints,
  pointsPourAlphas,
  type TimedPoint,
} from './cleaning.ts';
import { NO_TURNS, statsSession } from './turns.ts';
import { choisirVent } from './wind.ts';
import { preparerSegments, type TimeRange } from './windows.ts';

/** The figures that also say when in the session they were achieved. */
type RangedFigure =
  | 'vmax'
  | 'v10s'
  | 'top5x10s'
  | 'v100m'
  | 'v500m'
  | 'v1000m'
  | 'v1852m'
  | 'v5000m'
  | 'v10000m'
  | 'a250'
  | 'a500';

/** The figures of a speed-sailing session. Speeds are in knots, and 0 when nothing was found. */
export interface SpeedSessionStats extends Record<RangedFigure, number> {
  date: number;
  durationMs: number;
  /**
   * Metres over all the fixes passed in, including those that the cleaning removes.
   */
  distanceM: number;
  /**
   * Whether device speeds were really used. It is false if they were asked for but no fix has one.
   */
  useDoppler: boolean;
  turns: number;
  jibes: number;
  tacks: number;
  vminJibe: number | null;
  vminTack: number | null;
  moyJibe: number | null;
  moyTack: number | null;
  nJibe: number;
  nTack: number;
  windDir: number | null;
  windSource: string;
  windSure: boolean;
  /**
   * The range of vmax is a single instant, with the same start and end. `top5x10s` can have
   * several ranges, and a figure that wasn't found has none.
   */
  ranges: Record<RangedFigure, TimeRange[]>;
  hrAvg?: number | null;
  hrMax?: number | null;
}

/**
 * Returns the session's figures, or null when it can't be analysed. Each figure limits the next, so that a single bad
 * fix can't create a best speed. `fast` leaves out the alpha 250 and the turns.
 */
export function analyseSession(
  points: readonly SpeedPoint[],
  windDir: number | null = null,
  fast = false,
  useDoppler = true,
  capKts: number | null = DEFAULT_CAP_KTS,
): SpeedSessionStats | null {
  const first = points[0];
  const last = points.at(-1);
  if (!first || !last || points.length < 2) return null;
  // One fix with a device speed is enough to choose this method. Without any, the analysis falls
  // back to positions.
  const doppler = useDoppler && points.some(({ dopplerSpeed }) => dopplerSpeed !== null);
  const track = workingList(points, doppler, capKts);
  if (!track) return null;

  const wind = choisirVent(track, windDir);
  const longTrack = pointsPourAlphas(track, doppler, points, capKts);
  const longDistances = distancesGeo(longTrack);
  const best = (metres: number) => getBestSpeedDistance(track, metres, doppler);
  const bestLong = (metres: number) => getBestSpeedDistance(longTrack, metres, doppler);
  // The best 100 m without a ceiling. It is needed before its own limit is known, since in the
  // method from positions it first corrects the ten seconds.
  const free100 = best(100);

  let v10s = getBestSpeedWindow(track, 10, doppler);
  if (!doppler) v10s = recadrerV10sPositionnelle(v10s, free100, track).result;
  const top = getVmaxFiltree(track, v10s.speed, VMAX_MARGIN_KTS);
  // A vmax of 0 means that no peak was found. As a ceiling it would press the ten seconds down to
  // 0, so it is skipped.
  if (top.vmax > 0) v10s = tenSecondsUnder(track, v10s, top.vmax, doppler);
  const v100m = recadrerDistance(free100, 100, top.vmax, track, doppler).result;
  // Above 10 m/s, about 19.4 knots, ten seconds cover more than 100 m and can't be faster than the
  // best 100 m. In a slow session they cover less and may well be faster, so this ceiling depends
  // on the speed.
  if (v100m.speed >= FAST_KTS) v10s = tenSecondsUnder(track, v10s, v100m.speed, doppler);

  // `shorter` has to be the limited figure, not the free one, or a bad fix removed from a short
  // distance could return in a longer one.
  const bounded = (free: Statistic, metres: number, shorter: Statistic, list: readonly TimedPoint[]) =>
    recadrerDistance(free, metres, shorter.speed, list, doppler).result;
  const v500m = bounded(best(500), 500, v100m, track);
  const v1000m = bounded(best(1000), 1000, v500m, track);
  const v1852m = bounded(best(1852), 1852, v1000m, track);
  const v5000m = bounded(bestLong(5000), 5000, v1852m, longTrack);
  const v10000m = bounded(bestLong(10000), 10000, v5000m, longTrack);

  // `longDistances` belongs to `longTrack` index by index, so both have to come from the same
  // list.
  const alpha = (maxLen: number, minLen: number) =>
    getAlphaExclu(longTrack, longDistances, maxLen, minLen, doppler, wind.dir);
  const { tot, jib, tack, ...turnSpeeds } = fast ? NO_TURNS : statsSession(track, wind.dir, doppler);
  const peak = top.vmaxPoint;
  const figures: Record<RangedFigure, Statistic> = {
    vmax: { speed: top.vmax, ranges: peak ? [{ tStart: peak.time, tEnd: peak.time }] : [] },
    v10s,
    top5x10s: fiveBestRuns(track, v10s, doppler),
    v100m,
    v500m,
    v1000m,
    v1852m,
    v5000m,
    v10000m,
    a250: fast ? NOTHING : alpha(250, 125),
    a500: alpha(500, 250),
  };
  return {
    date: first.time,
    durationMs: last.time - first.time,
    distanceM: preparerSegments(points, false).CD.at(-1) ?? 0,
    useDoppler: doppler,
    ...eachFigure(figures, ({ speed }) => speed),
    turns: tot,
    jibes: jib,
    tacks: tack,
    ...turnSpeeds,
    windDir: wind.dir,
    windSource: wind.source,
    windSure: wind.sur,
    ranges: eachFigure(figures, ({ ranges }) => ranges),
  };
}

/**
 * `Object.fromEntries` loses the names in its type. The cast holds because the keys are those of
 * `figures`.
 */
const eachFigure = <T>(figures: Record<RangedFigure, Statistic>, take: (figure: Statistic) => T) =>
  Object.fromEntries(Object.entries(figures).map(([name, figure]) => [name, take(figure)])) as Record<
    RangedFigure,
    T
  >;

/** Copied field by field, which is twenty times faster than a spread with an additional field. */
const copyOf = ({ lat, lon, time, dopplerSpeed, sat, hdop }: SpeedPoint): TimedPoint => ({
  lat,
  lon,
  time,
  dopplerSpeed,
  sat,
  hdop,
  speed: null,
});

/** Copies of the reliable points, with the speed at each in knots; null when too few are left. */
function workingList(
  points: readonly SpeedPoint[],
  doppler: boolean,
  capKts: number | null,
): TimedPoint[] | null {
  const copies = points.map(copyOf);
  // Device speeds are in metres per second, so the ceiling is converted for them. `nettoyerPoints`
  // gets it in knots. Without a ceiling, infinity lets every speed through.
  const cap = capKts === null ? Number.POSITIVE_INFINITY : capKts / KNOTS;
  const track = doppler
    ? copies.filter(({ dopplerSpeed }) => dopplerSpeed === null || dopplerSpeed <= cap)
    : nettoyerPoints(filtrerQualiteGPS(copies).points, capKts).points;
  if (track.length < 2) return null;
  if (doppler) {
    // The ceiling may have removed each fix that had a device speed, and those left would give no
    // figures.
    if (track.every(({ dopplerSpeed }) => dopplerSpeed === null)) return null;
    for (const point of track) point.speed = point.dopplerSpeed === null ? null : point.dopplerSpeed * KNOTS;
    return track;
  }
  for (let i = 1; i < track.length; i++) {
    const from = track[i - 1]!;
    const to = track[i]!;
    const seconds = (to.time - from.time) / 1000;
    // Written as a negation so that NaN counts as a gap too. Equal or reversed times also count as
    // one, which avoids a division by zero or a negative speed.
    const isGap = !(seconds > 0 && seconds <= BLOCK_GAP_S);
    to.speed = isGap ? 0 : (distGeo(from, to) / seconds) * KNOTS;
  }
  // The first point has no earlier one to measure from, so it takes the speed of the second. This
  // needs the two points ensured above.
  track[0]!.speed = track[1]!.speed;
  return track;
}

/**
 * The best ten seconds if they don't exceed the ceiling. Otherwise the best that don't, or else the ceiling itself.
 */
function tenSecondsUnder(
  track: readonly TimedPoint[],
  v10s: Statistic,
  ceiling: number,
  doppler: boolean,
): Statistic {
  if (v10s.speed <= ceiling + TOLERANCE_KTS) return v10s;
  const found = doppler
    ? chercherFenetreDureeSousPlafond(track, 10, ceiling, true)
    : chercherFenetre10sPositionnelle(track, ceiling, true);
  // In the last case the speed is the ceiling itself, while the ranges still show where the
  // original ten seconds were.
  return found ? { speed: found.speed, ranges: [found.range] } : { speed: ceiling, ranges: v10s.ranges };
}

function fiveBestRuns(track: readonly TimedPoint[], v10s: Statistic, doppler: boolean): Statistic {
  if (doppler) return getTopNAvgSpeedWindowSingleHeading(track, 10, 5, true, null, null);
  const mean = getTopNAvgSpeedWindowSingleHeading(track, 10, 5, false, v10s.speed, v10s.ranges[0] ?? null);
  // A mean can't rightly exceed the best of its runs. If it does, for example 22.3 with a best of
  // 22, it is lowered to 22 and keeps its ranges.
  const isTooFast = v10s.speed > 0 && mean.speed > v10s.speed + TOLERANCE_KTS;
  return isTooFast ? { speed: v10s.speed, ranges: mean.ranges } : mean;
}
