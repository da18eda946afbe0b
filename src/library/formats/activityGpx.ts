import { DAY_MS } from '../../base/calendarDays.ts';
import { haversineM } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { childText, textBetween } from '../../base/xml.ts';
import { ACTIVITY_TYPES } from '../sports/sportNames.ts';
import { plainXml, visitPoints, withoutPoints } from './gpxPoints.ts';
import { LONGEST_PAUSE_MS } from './steadyClock.ts';
import { isoInstant } from './textValues.ts';

/** An activity's summary. The names are a stored form: the list keeps the record as JSON. */
export interface GpxMetadata {
  /** ISO time in UTC with milliseconds, or "". */
  date: string;
  durationS: number;
  distanceM: number;
  dPlus: number;
  activityType: string;
  energyKcal: number;
  avgHr: number;
  maxHr: number;
  avgCadence: number;
  maxCadence: number;
  /** Metres per hour. */
  avgSpeedMh: number;
  maxSpeedMh: number;
  descentM: number;
  recoveryS: number;
  /** Tenths. */
  peakTe: number;
  poolLengths: number;
  maxAltM: number;
  paceSecPerKm: number;
}

export interface TrackPoint {
  latitude: number;
  longitude: number;
  /** Metres; 0 when the file tells none. */
  elevation: number;
  /** On points whose file tells no elevation. */
  noElevation?: true;
  /** Milliseconds; 0 when the file tells no time. */
  timestamp: number;
  /** Metres from the first point. */
  cumDist: number;
  /** Seconds since the first point. */
  cumTime: number;
}

/** Whole metres. */
export interface ElevationStats {
  dPlus: number;
  dMinus: number;
  altMin: number;
  altMax: number;
  totalDistance: number;
}

/**
 * The track, without the points at which the time stands still or goes back, and without single ones that lie years or
 * a continent off.
 */
export function parseTrackPoints(gpxText: string): TrackPoint[] {
  const points: TrackPoint[] = [];
  visitPoints(plainXml(gpxText), (latitude, longitude, elevation, time) => {
    const timestamp = time || 0;
    if (endsAstray(points, { latitude, longitude, timestamp })) points.pop();
    const last = points.at(-1);
    const startMs = points[0]?.timestamp ?? 0;
    let cumDist = 0;
    let cumTime = 0;
    if (last) {
      cumTime = last.cumTime;
      if (timestamp > 0 && startMs > 0) {
        cumTime = (timestamp - startMs) / 1000;
        if (cumTime <= last.cumTime) return;
      }
      cumDist = last.cumDist + haversineM(last.latitude, last.longitude, latitude, longitude);
    }
    const point: TrackPoint = { latitude, longitude, elevation: elevation || 0, timestamp, cumDist, cumTime };
    if (Number.isNaN(elevation)) point.noElevation = true;
    points.push(point);
  });
  return withoutStrayEnds(points);
}

type Fix = Pick<TrackPoint, 'latitude' | 'longitude' | 'timestamp'>;

const areTimed = (one: Fix, other: Fix) => one.timestamp > 0 && other.timestamp > 0;

const isLongGap = (from: Fix, to: Fix) =>
  areTimed(from, to) && Math.abs(to.timestamp - from.timestamp) > LONGEST_PAUSE_MS;

/** Faster than any sport, in metres per second. */
const TOO_FAST = 400;
/** Degrees that nobody leaps within a second; spares most points the exact distance. */
const NEAR = 0.003;

function isLeap(from: Fix, to: Fix): boolean {
  if (!areTimed(from, to)) return false;
  const degrees = Math.abs(to.latitude - from.latitude) + Math.abs(to.longitude - from.longitude);
  if (degrees < NEAR) return false;
  const seconds = Math.max(1, Math.abs(to.timestamp - from.timestamp) / 1000);
  return haversineM(from.latitude, from.longitude, to.latitude, to.longitude) > TOO_FAST * seconds;
}

/** Whether the next point shows that the last one lies off, in time or in place. */
function endsAstray(points: readonly TrackPoint[], next: Fix): boolean {
  const last = points.at(-1);
  if (!last) return false;
  const before = points.at(-2);
  if (isLongGap(last, next))
    return !before || (before.timestamp < next.timestamp && next.timestamp < last.timestamp);
  return before !== undefined && isLeap(last, next) && isLeap(before, last) && !isLeap(before, next);
}

/** A device may begin where it was last switched off. */
function withoutStrayEnds(points: TrackPoint[]): TrackPoint[] {
  if (points.length < 3) return points;
  const [beforeThat, before, last] = points.slice(-3) as [TrackPoint, TrackPoint, TrackPoint];
  if (isLongGap(before, last) || (isLeap(before, last) && !isLeap(beforeThat, before))) points.pop();
  const [first, second, third] = points as [TrackPoint, TrackPoint, TrackPoint?];
  if (!third || !isLeap(first, second) || isLeap(second, third)) return points;
  const { cumDist, cumTime } = second;
  return points.slice(1).map((point) => ({
    ...point,
    cumDist: point.cumDist - cumDist,
    cumTime: point.cumTime - cumTime,
  }));
}

/** Every rise and drop counts. Points whose file tells no elevation are left out. */
export function computeElevationStats(points: readonly TrackPoint[]): ElevationStats {
  let [dPlus, dMinus, altMin, altMax] = [0, 0, Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  let last = Number.NaN;
  for (const { elevation, noElevation } of points) {
    if (noElevation) continue;
    if (elevation > last) dPlus += elevation - last;
    else if (elevation < last) dMinus += last - elevation;
    altMin = Math.min(altMin, elevation);
    altMax = Math.max(altMax, elevation);
    last = elevation;
  }
  const hasElevation = !Number.isNaN(last);
  return {
    dPlus: Math.round(dPlus),
    dMinus: Math.round(dMinus),
    altMin: hasElevation ? Math.round(altMin) : 0,
    altMax: hasElevation ? Math.round(altMax) : 0,
    totalDistance: Math.round(points.at(-1)?.cumDist ?? 0),
  };
}

const numberTag = (tag: string) => new RegExp(`<${tag}>(-?\\d+(?:\\.\\d+)?)</${tag}>`);

/** What a watch or bike computer says about the whole activity. */
const summaryTags = {
  durationS: numberTag('duration'),
  distanceM: numberTag('distance'),
  energyKcal: numberTag('energy'),
  avgHr: numberTag('avg_hr'),
  maxHr: numberTag('max_hr'),
  avgCadence: numberTag('avg_cadence'),
  maxCadence: numberTag('max_cadence'),
  avgSpeedMh: numberTag('avg_speed'),
  maxSpeedMh: numberTag('max_speed'),
  descentM: numberTag('descent'),
  recoveryS: numberTag('recovery_time'),
  peakTe: numberTag('peak_training_effect'),
  poolLengths: numberTag('pool_lengths'),
  maxAltM: numberTag('max_altitude'),
};

/** `points`: the text's own, where the caller has them already. */
export function extractGpxMetadata(
  gpxText: string,
  points: readonly TrackPoint[] = parseTrackPoints(gpxText),
): GpxMetadata {
  const head = withoutPoints(plainXml(gpxText));
  const told = (key: keyof typeof summaryTags) => Number(summaryTags[key].exec(head)?.[1] ?? 0);
  const { totalDistance, dPlus } = computeElevationStats(points);
  const first = points[0]?.timestamp ?? 0;
  const last = points.at(-1)?.timestamp ?? 0;
  const spanS = first && last ? (last - first) / 1000 : 0;
  const hasLength = totalDistance > 0 && spanS > 0;
  const durationS = told('durationS');
  const distanceM = told('distanceM');
  const avgSpeedMh = told('avgSpeedMh');
  return {
    date: startOf(head, first, last),
    durationS: Math.round(durationS > 0 ? durationS : spanS),
    distanceM: distanceM > 0 ? distanceM : totalDistance,
    dPlus,
    activityType: sportOf(head),
    energyKcal: told('energyKcal'),
    avgHr: told('avgHr'),
    maxHr: told('maxHr'),
    avgCadence: told('avgCadence'),
    maxCadence: told('maxCadence'),
    avgSpeedMh: avgSpeedMh > 0 ? avgSpeedMh : hasLength ? totalDistance / (spanS / 3600) : 0,
    maxSpeedMh: told('maxSpeedMh'),
    descentM: told('descentM'),
    recoveryS: told('recoveryS'),
    peakTe: told('peakTe'),
    poolLengths: told('poolLengths'),
    maxAltM: told('maxAltM'),
    paceSecPerKm: avgSpeedMh > 0 ? 3_600_000 / avgSpeedMh : hasLength ? spanS / (totalDistance / 1000) : 0,
  };
}

/**
 * Other programs note there when they wrote the file, which is after the last point, or when the route was made that was
 * followed: all who follow it would then pass for one activity.
 */
function startOf(head: string, firstPointMs: number, lastPointMs: number): string {
  const from = head.indexOf('<metadata>');
  const to = from < 0 ? -1 : head.indexOf('</metadata>', from);
  const text = to < 0 ? undefined : textBetween(head, 'time', from, to);
  const isAmbiguous = Number.isNaN(isoInstant(text ?? '')) && !Number.isNaN(Date.parse(text ?? ''));
  const told = isAmbiguous ? undefined : text;
  const start = new Date(told || firstPointMs);
  if (Number.isNaN(start.getTime()))
    throw new Error(
      either(
        `The start time of this GPX is no date: ${told}`,
        `L’heure de départ de ce GPX n’est pas une date : ${told}`,
      ),
    );
  const isWritingTime = lastPointMs > firstPointMs && start.getTime() >= lastPointMs;
  const isFarBefore = start.getTime() < firstPointMs - DAY_MS;
  if (firstPointMs && (isWritingTime || isFarBefore)) return new Date(firstPointMs).toISOString();
  return told || firstPointMs ? start.toISOString() : '';
}

/** The track's name, or else the sport of the watch's number for it. */
function sportOf(head: string): string {
  const track = head.indexOf('<trk>');
  const segment = head.indexOf('<trkseg', track);
  const end = segment < 0 ? head.length : segment;
  const sport = track < 0 ? undefined : childText(head, 'name', track + '<trk>'.length, end);
  if (sport && sport !== 'Activité') return sport;
  const id = /<sport_type>(\d+)<\/sport_type>/.exec(head)?.[1];
  return (id && ACTIVITY_TYPES[Number(id)]?.name) || '';
}
