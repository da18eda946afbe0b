import { haversineM } from '../../base/geodesy.ts';
import { extractGpxMetadata, parseTrackPoints, type TrackPoint } from '../formats/activityGpx.ts';
import { LEAST_LONGER_MS } from './sameOuting.ts';

/** The same record, written with fewer decimals. Another device on the same wrist is rarely as near, again and again. */
const SAME_PLACE_M = 3;
const MOST_OF_IT = 0.9;
/** Fewer prove nothing. */
const FEW_POINTS = 10;
const SAME_START_MS = 1000;
/** Doubtful first records may have been left out of the one and not of the other. */
const FIRST_POINTS_MS = 60_000;
/** What lies between two points of a track counts as told, however few of them were written, but no pause does. */
const LONGEST_STEP_MS = 60_000;

/** Which of two texts of tracks tells more of one recording; "other" when they are of two, or in doubt. */
export type Fuller = 'first' | 'second' | 'same' | 'other';

/**
 * Whether two tracks are of one recording, of which one may tell more: the other broke off, or was read while the device
 * still recorded. What two devices recorded is never the same, however alike.
 */
export function fullerTrack(firstGpx: string, secondGpx: string): Fuller {
  const [first, second] = [readTold(firstGpx), readTold(secondGpx)];
  if (holdsMore(second, first)) return 'second';
  if (holdsMore(first, second)) return 'first';
  return holds(first, second) || holds(second, first) ? 'same' : 'other';
}

interface Told {
  gpx: string;
  points: readonly TrackPoint[];
  toldMs: number;
}

function readTold(gpx: string): Told {
  const points = parseTrackPoints(gpx).filter(({ timestamp }) => timestamp);
  const steps = points.slice(1).map(({ timestamp }, at) => timestamp - points[at]!.timestamp);
  return { gpx, points, toldMs: steps.reduce((sum, ms) => sum + Math.min(ms, LONGEST_STEP_MS), 0) };
}

function holdsMore(whole: Told, cut: Told): boolean {
  if (cut.points.length < FEW_POINTS) return holdsMoreByHead(whole, cut);
  return whole.toldMs - cut.toldMs >= LEAST_LONGER_MS && holds(whole, cut);
}

const secondOf = ({ timestamp }: TrackPoint): number => Math.round(timestamp / 1000);

function holds({ points: whole }: Told, { points: cut }: Told): boolean {
  if (Math.min(cut.length, whole.length) < FEW_POINTS) return false;
  // What begins later was cut out on purpose, or is one sport of several.
  if (Math.abs(whole[0]!.timestamp - cut[0]!.timestamp) > FIRST_POINTS_MS) return false;
  const bySecond = new Map(whole.map((point) => [secondOf(point), point]));
  const held = cut.filter((point) => {
    const other = bySecond.get(secondOf(point));
    return other && haversineM(point.lat, point.lon, other.lat, other.lon) <= SAME_PLACE_M;
  });
  return held.length >= MOST_OF_IT * cut.length;
}

/** Indoors there are no places to go by: nobody starts two devices within a second. */
function holdsMoreByHead(whole: Told, cut: Told): boolean {
  if (whole.points.length < cut.points.length) return false;
  const [more, less] = [extractGpxMetadata(whole.gpx), extractGpxMetadata(cut.gpx)];
  return (
    Math.abs(Date.parse(more.date) - Date.parse(less.date)) <= SAME_START_MS &&
    (more.durationS - less.durationS) * 1000 >= LEAST_LONGER_MS &&
    more.distanceM >= less.distanceM
  );
}
