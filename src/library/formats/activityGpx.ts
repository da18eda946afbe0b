import { DAY_MS, HOUR_MS } from '../../base/calendarDays.ts';
import { haversineM, type Place } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { childText, textBetween } from '../../base/xml.ts';
import {
  ACTIVITY_TYPES,
  canonicalSportName,
  isKnownSport,
  sportNameForGpxType,
} from '../sports/sportNames.ts';
import { cleanTrack } from './cleanTrack.ts';
import { computeElevationStats, type ProfilePoint } from './elevationStats.ts';
import { plainTracks, plainXml, visitPoints, withoutPoints } from './gpxPoints.ts';
import { gpxHeartRate } from './heartRates.ts';
import { dropSpikes, FASTEST_CLIMB } from './outliers.ts';
import { isoInstant } from './textValues.ts';

/** An activity's summary. Its fields can't be renamed, because the list stores it as JSON. */
export interface GpxMetadata {
  /** ISO time in UTC with milliseconds, or "". */
  date: string;
  /** Without the pauses, if the file gives them. */
  durationS: number;
  /** When the recording ended, in milliseconds; 0 without times. */
  endMs: number;
  /** Without the pauses; 0 if the file doesn't give it. */
  movingS: number;
  distanceM: number;
  dPlus: number;
  /** What an earlier version stored as the ascent if the device gave none. */
  everyRiseM: number;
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

export type TrackPoint = Place & ProfilePoint;

/** The track without wrong times, positions and elevations; see `cleanTrack`. */
export const parseTrackPoints = (gpxText: string): TrackPoint[] => readPoints(plainTracks(gpxText)).points;

/** The same points, each with the text between its tags. */
export function parseTrackTexts(gpxText: string): { points: TrackPoint[]; texts: string[] } {
  const xml = plainTracks(gpxText);
  const texts: string[] = [];
  const { points, places } = readPoints(xml, (from, to) => texts.push(xml.slice(from, to)));
  return { points, texts: places.map((i) => texts[i]!) };
}

/** `places`: the number of each point among all points of the text. */
function readPoints(
  xml: string,
  onText?: (from: number, to: number) => void,
): { points: TrackPoint[]; places: number[] } {
  const written = { times: [] as number[], latitudes: [] as number[], longitudes: [] as number[] };
  const heights: number[] = [];
  /** The number of each point's stretch. */
  const stretches: number[] = [];
  let stretch = 0;
  visitPoints(xml, (latitude, longitude, elevation, time, from, to, isStart) => {
    onText?.(from, to);
    written.times.push(time);
    written.latitudes.push(latitude);
    written.longitudes.push(longitude);
    heights.push(elevation);
    if (isStart) stretch++;
    stretches.push(stretch);
  });
  const { kept, times, isPlaced } = cleanTrack(written);
  const elevations = Float64Array.from(kept, (i) => heights[i]!);
  dropSpikes(elevations, times, FASTEST_CLIMB);
  // Some programs put each point into its own segment.
  const hasStretches = stretch * 2 <= heights.length;
  const points: TrackPoint[] = [];
  const places: number[] = [];
  let last: TrackPoint | undefined;
  let lastStretch = 0;
  let startMs = 0;
  for (let at = 0; at < kept.length; at++) {
    if (!isPlaced[at]) continue;
    const i = kept[at]!;
    const [lat, lon, elevation] = [written.latitudes[i]!, written.longitudes[i]!, elevations[at]!];
    const timestamp = times[at] || 0;
    startMs ||= timestamp;
    const isStart = last !== undefined && hasStretches && stretches[i] !== lastStretch;
    const legM = last && !isStart ? haversineM(last.lat, last.lon, lat, lon) : 0;
    const point: TrackPoint = {
      lat,
      lon,
      elevation: elevation || 0,
      timestamp,
      cumDist: (last?.cumDist ?? 0) + legM,
      cumTime: timestamp ? (timestamp - startMs) / 1000 : (last?.cumTime ?? 0),
    };
    if (Number.isNaN(elevation)) point.noElevation = true;
    if (isStart) point.isStart = true;
    points.push(point);
    places.push(i);
    last = point;
    lastStretch = stretches[i]!;
  }
  return { points, places };
}

/** How many seconds were recorded, without the gaps between stretches. */
function recordedS(points: readonly TrackPoint[]): number {
  const between = points.reduce(
    (sum, { isStart, cumTime }, at) => (isStart ? sum + cumTime - points[at - 1]!.cumTime : sum),
    0,
  );
  return (points.at(-1)?.cumTime ?? 0) - between;
}

const numberTag = (tag: string) => new RegExp(`<${tag}>(-?\\d+(?:\\.\\d+)?)</${tag}>`);

/** What a watch or bike computer says about the whole activity. */
const summaryTags = {
  durationS: numberTag('duration'),
  movingS: numberTag('moving_time'),
  distanceM: numberTag('distance'),
  dPlus: numberTag('ascent'),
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

/**
 * The device's own values come first, then those of its track. Speed and pace follow from distance and time. `points`:
 * the points of this text, if the caller has them already.
 */
export function extractGpxMetadata(
  gpxText: string,
  points: readonly TrackPoint[] = parseTrackPoints(gpxText),
): GpxMetadata {
  const head = plainNames(withoutPoints(plainXml(gpxText)));
  const textOf = (key: keyof typeof summaryTags) => summaryTags[key].exec(head)?.[1];
  const summaryNumber = (key: keyof typeof summaryTags) => Number(textOf(key) ?? 0);
  const track = computeElevationStats(points);
  const first = points.find(({ timestamp }) => timestamp)?.timestamp ?? 0;
  const last = points.findLast(({ timestamp }) => timestamp)?.timestamp ?? 0;
  const ownDurationS = summaryNumber('durationS');
  const start = startOf(head, first, ownDurationS > 0);
  const isInStretches = points.some(({ isStart }) => isStart);
  const ownMovingS =
    summaryNumber('movingS') || Math.max(0, ownDurationS) || (isInStretches ? recordedS(points) : 0);
  const movingS = ownMovingS || (last - first) / 1000;
  const distanceM = summaryNumber('distanceM') > 0 ? summaryNumber('distanceM') : track.totalDistance;
  const avgSpeedMh =
    distanceM > 0 && movingS > 0 ? distanceM / (movingS / 3600) : summaryNumber('avgSpeedMh');
  const rates = summaryNumber('avgHr') ? null : gpxHeartRate(gpxText);
  return {
    date: start,
    durationS: Math.round(movingS),
    // The device may have kept recording without a position.
    endMs: last && Math.max(last, Date.parse(start) + ownDurationS * 1000),
    movingS: Math.round(ownMovingS),
    distanceM,
    dPlus: Number(textOf('dPlus') ?? track.dPlus),
    everyRiseM: track.everyRise,
    activityType: sportOf(head, ownDurationS > 0),
    energyKcal: summaryNumber('energyKcal'),
    avgHr: summaryNumber('avgHr') || rates?.avg || 0,
    maxHr: summaryNumber('maxHr') || rates?.max || 0,
    avgCadence: summaryNumber('avgCadence'),
    maxCadence: summaryNumber('maxCadence'),
    avgSpeedMh,
    maxSpeedMh: summaryNumber('maxSpeedMh'),
    descentM: summaryNumber('descentM'),
    recoveryS: summaryNumber('recoveryS'),
    peakTe: summaryNumber('peakTe'),
    poolLengths: summaryNumber('poolLengths'),
    maxAltM: summaryNumber('maxAltM'),
    paceSecPerKm: avgSpeedMh > 0 ? 3_600_000 / avgSpeedMh : 0,
  };
}

/** Removes the prefix that some programs write before the name of each GPX element. */
function plainNames(head: string): string {
  const prefix = /<([\w.-]+:)gpx[\s>]/.exec(head)?.[1];
  return prefix ? head.replaceAll(`<${prefix}`, '<').replaceAll(`</${prefix}`, '</') : head;
}

/**
 * The start of the activity. In the metadata, a device notes when it started, which may be long before its first
 * position. Other programs note when the file was written, or when the route was made. Everyone who follows that route
 * would then seem to have done the same activity.
 */
function startOf(head: string, firstPointMs: number, hasSummary: boolean): string {
  const from = head.indexOf('<metadata>');
  const to = from < 0 ? -1 : head.indexOf('</metadata>', from);
  const text = to < 0 ? undefined : textBetween(head, 'time', from, to);
  const isAmbiguous = Number.isNaN(isoInstant(text ?? '')) && !Number.isNaN(Date.parse(text ?? ''));
  const writtenTime = isAmbiguous ? undefined : text;
  const start = new Date(writtenTime || firstPointMs);
  if (Number.isNaN(start.getTime()))
    throw new Error(
      either(
        `The start time of this GPX file isn’t a date: ${writtenTime}`,
        `L’heure de départ de ce fichier GPX n’est pas une date : ${writtenTime}`,
      ),
    );
  const earlierMs = firstPointMs - start.getTime();
  const isStart = hasSummary
    ? earlierMs >= -HOUR_MS && earlierMs <= DAY_MS
    : earlierMs >= 0 && earlierMs <= HOUR_MS;
  if (firstPointMs && !isStart) return new Date(firstPointMs).toISOString();
  return writtenTime || firstPointMs ? start.toISOString() : '';
}

/**
 * The sport that a device or the track's type names, or else the watch's number for it. In files from other programs,
 * the name is a title, such as "Marathon".
 */
function sportOf(head: string, hasSummary: boolean): string {
  const track = /<trk(?:\s[^<>]*)?>/.exec(head);
  const from = track ? track.index + track[0].length : head.length;
  const segment = head.indexOf('<trkseg', from);
  const childOf = (name: string) => childText(head, name, from, segment < 0 ? head.length : segment);
  const name = childOf('name');
  const id = /<sport_type>(\d+)<\/sport_type>/.exec(head)?.[1];
  const sport = name === 'Activité' ? '' : name;
  // People name a watch's sport modes as they like.
  if (sport && (id || isKnownSport(canonicalSportName(sport)))) return sport;
  const type = sportNameForGpxType(childOf('type'));
  if (isKnownSport(type)) return type;
  return (id && ACTIVITY_TYPES[Number(id)]?.name) || (hasSummary && sport) || '';
}
