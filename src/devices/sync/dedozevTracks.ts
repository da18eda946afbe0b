/*
 * Turns the raw track memory of a Dedozev into GPX texts. Records that pass the range checks
 * become points, and the history's outings then select points by time, because a record carries a
 * time but no outing. The comparison is made in minutes of the log's clock, so an outing's start
 * is shifted to that clock first. No state is kept between calls: the region is decoded anew each
 * time.
 */
import { base64ToBytes } from '../../base/bytes.ts';
import { twoDigits } from '../../base/figures.ts';
import { GPX_HEAD } from '../watch/gpxText.ts';
import type { HistorySession } from './dedozevHistory.ts';

/** A Dedozev writes its GPS track into one region of its memory, whatever the outing. */
export const DEDOZEV_TRACKLOG_BASE = 0x48a1c0;
/**
 * From byte 1 there is room for 65,535 records of 20 bytes; the 12 bytes left over aren't read.
 */
export const DEDOZEV_TRACKLOG_SIZE = 0x13fff9;

export interface TrackLogPoint {
  lat: number;
  lon: number;
  year: number;
  month: number;
  day: number;
  hour: number;
  minute: number;
}

type MinuteOfLog = Pick<TrackLogPoint, 'year' | 'month' | 'day' | 'hour' | 'minute'>;
type Outing = Pick<HistorySession, 'when' | 'durationSeconds' | 'distanceMeters'>;

const RECORD_SIZE = 20;
/** The history counts two hours ahead of the track log. */
const HISTORY_AHEAD_MIN = 120;
const MARGIN_MIN = 2;

/** One GPX text per outing that left a track. */
export const decodeTrackLogToActivities = (base64Region: string, outings: readonly Outing[]): string[] =>
  splitIntoActivities(readTrackLog(base64Region), outings);

/** The whole log as one track; none when it holds no point. */
export function decodeTrackLogToGpx(base64Region: string): string | null {
  const points = readTrackLog(base64Region);
  return points.length ? pointsToGpx(points) : null;
}

/** Without outings, all points make one activity. */
export function splitIntoActivities(points: readonly TrackLogPoint[], outings: readonly Outing[]): string[] {
  if (outings.length === 0) return points.length ? [pointsToGpx(points)] : [];
  // In the same order as the points, so one index serves both.
  const minutes = points.map(minuteClock);
  return outings.flatMap((outing) => {
    const historyMinute = startMinute(outing.when);
    if (historyMinute === null) return [];
    // 09:00 in the history is 07:00 in the log; with 600 s the window runs from 06:58 to 07:12,
    // both included.
    const start = historyMinute - HISTORY_AHEAD_MIN;
    const from = start - MARGIN_MIN;
    // The fallback to 0 also catches NaN, with which no point would match.
    const to = start + (outing.durationSeconds || 0) / 60 + MARGIN_MIN;
    const own = points.filter((_, index) => minutes[index]! >= from && minutes[index]! <= to);
    return own.length ? [pointsToGpx(own, outing)] : [];
  });
}

function readTrackLog(base64Region: string): TrackLogPoint[] {
  const bytes = base64ToBytes(base64Region);
  // The array may be part of a larger buffer, so its offset has to go along.
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const points: TrackLogPoint[] = [];
  // An incomplete record at the end is skipped, since reading past the end would throw.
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
  // Used only to judge the record; it isn't part of the point.
  const check = view.getInt32(at + 8, true);
  const point = {
    lat: latitude / 1e7,
    lon: longitude / 1e7,
    year: view.getUint16(at + 12, true),
    month: view.getUint8(at + 14),
    day: view.getUint8(at + 15),
    hour: view.getUint8(at + 16),
    minute: view.getUint8(at + 17),
  };
  // A record filled with 255 has the year 65535 and one of zeros the year 0, so both fail.
  // Coordinates are still in ten-millionths of a degree here: 900,000,000 is 90°.
  const isValid =
    isWithin(point.year, 2015, 2035) &&
    isWithin(point.month, 1, 12) &&
    isWithin(point.day, 1, 31) &&
    point.hour <= 23 &&
    point.minute <= 59 &&
    isWithin(latitude, -900_000_000, 900_000_000) &&
    isWithin(longitude, -1_800_000_000, 1_800_000_000) &&
    isWithin(check, 500, 50_000);
  return isValid ? point : null;
}

/** Minutes since 1970 of the log's own clock; a day past the month's end rolls over. */
const minuteClock = ({ year, month, day, hour, minute }: MinuteOfLog) =>
  Date.UTC(year, month - 1, day, hour, minute) / 60_000;

/**
 * Separators are optional and seconds are ignored: 2024-06-03 09:00 and 202406030900 give the same
 * minute. The result is still on the history's clock.
 */
function startMinute(when: string): number | null {
  const match = /(\d{4})\D?(\d{2})\D?(\d{2})\D?(\d{2})\D?(\d{2})/.exec(when);
  if (!match) return null;
  const [year, month, day, hour, minute] = match.slice(1).map(Number) as [
    number,
    number,
    number,
    number,
    number,
  ];
  return minuteClock({ year, month, day, hour, minute });
}

/**
 * The log has no seconds, so points of the same minute get the same time.
 */
const timeText = ({ year, month, day, hour, minute }: MinuteOfLog) =>
  `${year}-${twoDigits(month)}-${twoDigits(day)}T${twoDigits(hour)}:${twoDigits(minute)}:00Z`;

function pointsToGpx(points: readonly TrackLogPoint[], summary?: Outing): string {
  // A copy, because the shared head must not grow with each text.
  const lines: string[] = [...GPX_HEAD];
  if (points[0]) lines.push(`  <metadata><time>${timeText(points[0])}</time></metadata>`);
  lines.push('  <trk><name>Walking</name>', ...summaryLines(summary), '    <trkseg>');
  for (const point of points) {
    lines.push(
      `    <trkpt lat="${point.lat.toFixed(7)}" lon="${point.lon.toFixed(7)}"><time>${timeText(point)}</time></trkpt>`,
    );
  }
  lines.push('  </trkseg></trk>', '</gpx>', '');
  return lines.join('\n');
}

function summaryLines(summary?: Outing): string[] {
  // A missing value counts as 0, and 0 leaves its element out; 1234.5 m becomes 1235.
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
