import { base64ToBytes, viewOf } from '../../base/bytes.ts';
import { MINUTE_MS } from '../../base/calendarDays.ts';
import type { Place } from '../../base/geodesy.ts';
import { GPX_HEAD } from '../../library/formats/gpxText.ts';
import type { HistorySession } from './travelHistory.ts';

/** A Dedozev writes the GPS tracks of all outings into one region of its memory. */
export const DEDOZEV_TRACKLOG_BASE = 0x48a1c0;
export const DEDOZEV_TRACKLOG_SIZE = 0x13fff9;

interface TrackLogPoint extends Place {
  /** By the log's own clock. */
  timeMs: number;
}

type Outing = Pick<HistorySession, 'when' | 'durationSeconds' | 'distanceMeters'>;

const RECORD_SIZE = 20;
/** The history's clock is two hours ahead of the track log's. */
const HISTORY_AHEAD_MS = 7_200_000;
const MARGIN_MS = 2 * MINUTE_MS;

/** One GPX text for each outing with a track. */
export const decodeTrackLogToActivities = (base64Region: string, outings: readonly Outing[]): string[] =>
  splitIntoActivities(readTrackLog(base64Region), outings);

/** The whole log as one track; null when it has no points. */
export function decodeTrackLogToGpx(base64Region: string): string | null {
  const points = readTrackLog(base64Region);
  return points.length ? pointsToGpx(points) : null;
}

/** Without outings, all points form one activity. */
function splitIntoActivities(points: readonly TrackLogPoint[], outings: readonly Outing[]): string[] {
  if (outings.length === 0) return points.length ? [pointsToGpx(points)] : [];
  const spans: { outing: Outing; statedMs: number; startMs: number; endMs: number }[] = [];
  for (const outing of outings) {
    const statedMs = startOfOuting(outing.when);
    // The history gives only minutes, so a false start and the outing after it can begin at the same time. The later
    // one then starts after the first one's end.
    const namesakes = spans.filter((other) => other.statedMs === statedMs);
    const startMs = Math.max(statedMs, ...namesakes.map(({ endMs }) => endMs + 1000));
    spans.push({ outing, statedMs, startMs, endMs: startMs + (outing.durationSeconds || 0) * 1000 });
  }
  return spans.flatMap(({ outing, startMs, endMs }) => {
    // Points recorded before a false start ended belong to it.
    const before = spans.filter((other) => other.startMs < startMs && other.endMs <= startMs);
    const from = Math.max(startMs - MARGIN_MS, ...before.map((other) => other.endMs - MINUTE_MS));
    const own = points.filter(({ timeMs }) => isWithin(timeMs, from, endMs + MARGIN_MS));
    return own.length ? [pointsToGpx(own, { ...outing, startMs })] : [];
  });
}

function readTrackLog(base64Region: string): TrackLogPoint[] {
  const bytes = base64ToBytes(base64Region);
  const view = viewOf(bytes);
  const points: TrackLogPoint[] = [];
  for (let at = 1; at + RECORD_SIZE <= bytes.length; at += RECORD_SIZE) {
    const point = readRecord(view, at);
    if (point) points.push(point);
  }
  return points;
}

const isWithin = (value: number, from: number, to: number) => value >= from && value <= to;

function readRecord(view: DataView, at: number): TrackLogPoint | null {
  const latitude = view.getInt32(at, true);
  const longitude = view.getInt32(at + 4, true);
  const check = view.getInt32(at + 8, true);
  const year = view.getUint16(at + 12, true);
  const month = view.getUint8(at + 14);
  const day = view.getUint8(at + 15);
  const hour = view.getUint8(at + 16);
  const minute = view.getUint8(at + 17);
  const isValid =
    isWithin(year, 2015, 2035) &&
    isWithin(month, 1, 12) &&
    isWithin(day, 1, 31) &&
    hour <= 23 &&
    minute <= 59 &&
    isWithin(latitude, -900_000_000, 900_000_000) &&
    isWithin(longitude, -1_800_000_000, 1_800_000_000) &&
    isWithin(check, 500, 50_000);
  if (!isValid) return null;
  // A day past the month's end rolls over.
  const timeMs = Date.UTC(year, month - 1, day, hour, minute);
  return { lat: latitude / 1e7, lon: longitude / 1e7, timeMs };
}

/** By the log's clock; NaN when the text isn't a time. */
function startOfOuting(when: string): number {
  const match = /(\d{4})\D?(\d{2})\D?(\d{2})\D?(\d{2})\D?(\d{2})(?:\D?(\d{2}))?/.exec(when);
  if (!match) return Number.NaN;
  const [year = 0, month = 0, day, hour, minute, second] = match.slice(1).map((part) => Number(part ?? 0));
  return Date.UTC(year, month - 1, day, hour, minute, second) - HISTORY_AHEAD_MS;
}

const timeText = (ms: number) => `${new Date(ms).toISOString().slice(0, 19)}Z`;

/** The activity begins when the outing does: the first position may come minutes later. */
function pointsToGpx(points: readonly TrackLogPoint[], summary?: Outing & { startMs: number }): string {
  const lines: string[] = [...GPX_HEAD];
  const startMs = summary?.startMs ?? points[0]!.timeMs;
  lines.push(`  <metadata><time>${timeText(startMs)}</time></metadata>`);
  lines.push('  <trk><name>Walking</name>', ...summaryLines(summary), '    <trkseg>');
  for (const point of points) {
    lines.push(
      `    <trkpt lat="${point.lat.toFixed(7)}" lon="${point.lon.toFixed(7)}"><time>${timeText(point.timeMs)}</time></trkpt>`,
    );
  }
  lines.push('  </trkseg></trk>', '</gpx>', '');
  return lines.join('\n');
}

function summaryLines(summary?: Outing): string[] {
  const duration = Math.round(summary?.durationSeconds ?? 0);
  const distance = Math.round(summary?.distanceMeters ?? 0);
  if (duration <= 0 && distance <= 0) return [];
  return [
    '    <extensions>',
    ...(duration > 0 ? [`      <duration>${duration}</duration>`] : []),
    ...(distance > 0 ? [`      <distance>${distance}</distance>`] : []),
    '    </extensions>',
  ];
}
