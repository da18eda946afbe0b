import { wholeNumber } from './figures.ts';

export interface HeartMeasurement {
  /** 0 while the sensor detects no heartbeat. */
  bpm: number;
  /** The time from one beat to the next. */
  rrMs: number[];
}

const WIDE_RATE = 1;
const HAS_ENERGY = 8;
const HAS_INTERVALS = 16;

/** Reads a value of the standard Bluetooth characteristic "Heart Rate Measurement". */
export function readHeartMeasurement(bytes: Uint8Array): HeartMeasurement {
  const [flags = 0, low = 0, high = 0] = bytes;
  const hasWideRate = flags & WIDE_RATE;
  const rrMs: number[] = [];
  if (flags & HAS_INTERVALS) {
    // In units of 1/1024 s.
    for (let at = 2 + (hasWideRate ? 1 : 0) + (flags & HAS_ENERGY ? 2 : 0); at + 1 < bytes.length; at += 2) {
      rrMs.push(wholeNumber(((bytes[at]! + 256 * bytes[at + 1]!) * 1000) / 1024));
    }
  }
  return { bpm: low + (hasWideRate ? 256 * high : 0), rrMs };
}
