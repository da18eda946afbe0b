/*
 * Decodes the bytes of a FIT file with the Garmin SDK and turns them into the summary fields of an
 * activity and its GPS track. The totals come from the first session message and the track from
 * the record messages. A file without a session still gives a result as long as its first record
 * has a time, with totals of 0.
 */
import { Decoder, Stream } from '@garmin/fitsdk';
import type { Fields } from './intervals/athlete.ts';

export interface Track {
  latitudes: number[];
  longitudes: number[];
  altitudes: number[];
}

const TYPES: Record<string, string> = {
  running: 'Run',
  cycling: 'Ride',
  swimming: 'Swim',
  hiking: 'Hike',
  walking: 'Walk',
  sailing: 'Sail',
  windsurfing: 'Windsurf',
  crossCountrySkiing: 'NordicSki',
  rowing: 'Rowing',
};
/**
 * Looked up before TYPES, so running with the sub-sport trail becomes TrailRun, and a sport in
 * neither table becomes Workout.
 */
const FINER_TYPES: Record<string, string> = {
  trail: 'TrailRun',
  openWater: 'OpenWaterSwim',
  indoorCycling: 'VirtualRide',
};
/**
 * FIT stores positions as whole numbers in which 2^31 stands for 180 degrees, so 2^30 becomes 90.
 */
const DEGREES = 180 / 2 ** 31;

/** Reads a FIT activity as a training log does; null for any other file. */
export function readActivityFile(bytes: Buffer): { fields: Fields; track: Track } | null {
  const decoder = new Decoder(Stream.fromBuffer(bytes));
  if (!decoder.isFIT()) return null;
  const { messages } = decoder.read();
  const session = messages.sessionMesgs?.[0] ?? {};
  // Dropping records without a position here, once for all three arrays, keeps an index pointing
  // at the same moment in each.
  const records = (messages.recordMesgs ?? []).filter((record) => record.positionLat !== undefined);
  const start = new Date(session.startTime ?? messages.recordMesgs?.[0]?.timestamp ?? Number.NaN);
  // toISOString throws on an invalid date, so this must come first.
  if (Number.isNaN(start.getTime())) return null;
  // toISOString writes UTC, so the time is shifted by the offset of this machine's zone: at UTC+2
  // the offset is -120, and 10:00 becomes 12:00.
  const local = new Date(start.getTime() - start.getTimezoneOffset() * 60_000);
  return {
    fields: {
      type: FINER_TYPES[String(session.subSport)] ?? TYPES[String(session.sport)] ?? 'Workout',
      start_date: `${start.toISOString().slice(0, 19)}Z`,
      start_date_local: local.toISOString().slice(0, 19),
      moving_time: Math.round(session.totalTimerTime ?? 0),
      elapsed_time: Math.round(session.totalElapsedTime ?? 0),
      distance: session.totalDistance ?? 0,
      icu_distance: session.totalDistance ?? 0,
      total_elevation_gain: session.totalAscent ?? 0,
      calories: session.totalCalories ?? 0,
      average_heartrate: session.avgHeartRate ?? null,
      device_name: 'Stand-in watch',
      source: 'UPLOAD',
    },
    track: {
      latitudes: records.map((record) => Number(record.positionLat) * DEGREES),
      longitudes: records.map((record) => Number(record.positionLong) * DEGREES),
      altitudes: records.map((record) => Number(record.enhancedAltitude ?? record.altitude ?? 0)),
    },
  };
}
