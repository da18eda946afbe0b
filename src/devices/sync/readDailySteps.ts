/*
 * Reads one history object from an Ambit3, decodes it and merges the result into the stored days.
 * The decoder gathers the entries it knows in one pass, and only then dates them, because the
 * values carry no dates: they are counted back from the watch's own timestamp. Without a timestamp
 * or a complete block of steps, nothing is returned and nothing stored.
 */
import { messageOf } from '../../app/errors.ts';
import { base64ToBytes } from '../../base/bytes.ts';
import { addDays } from '../../base/calendarDays.ts';
import { findMagic, sbemEntries } from '../../watchconfig/sbem.ts';
import { getDeviceInfo, readObjectRaw } from '../watch/connector.ts';
import { isAmbit3 } from '../watch/models.ts';
import { mergeWatchActivity, mergeWatchSteps } from './dailySteps.ts';

/** Steps, energy and recovery of the last days, as an Ambit3 counts them. */

/** The watch object that holds them. */
const DEVICE_HISTORY_QUERY = 151;

export interface DayOfSteps {
  date: string;
  steps: number;
  today: boolean;
}

export interface DayOfEnergy {
  date: string;
  kcal: number;
  today: boolean;
}

export interface WatchRecovery {
  /** "YYYY-MM-DDTHH:MM" by the watch's clock. */
  time: string;
  /** Recovery time left. */
  hours: number;
  /**
   * The highest of the samples, in hours like the time left.
   */
  peak: number;
  spanHours: number;
}

export interface WatchStepsReading {
  timestamp: string;
  days: DayOfSteps[];
  activity: DayOfEnergy[];
  recovery: WatchRecovery | null;
}

const STEP_DAYS = 30;
/**
 * Marks a day without a count, unlike 0, which is kept as a day without steps.
 */
const NO_VALUE = 0xffffffff;
const HOURS_PER_UNIT = 0.375;

/**
 * Reads the values over the open link, and stores them. Returns the number of days read; 0 if there are none, or if it
 * fails.
 */
export async function syncWatchSteps(): Promise<number> {
  try {
    const watch = await getDeviceInfo();
    if (!isAmbit3(watch)) return 0;
    const reading = decodeWatchSteps(await readObjectRaw(DEVICE_HISTORY_QUERY));
    if (!reading) return 0;
    // Keeps the values of a watch with a blank serial number under a common id.
    const watchId = watch.serial.trim() || 'watch';
    await mergeWatchSteps(reading.days, watchId);
    await mergeWatchActivity(reading, watchId);
    return reading.days.length;
  } catch (error) {
    console.log('[steps] daily steps read failed:', messageOf(error));
    return 0;
  }
}

export function decodeWatchSteps(base64: string): WatchStepsReading | null {
  const bytes = base64ToBytes(base64);
  const view = new DataView(bytes.buffer);
  const magicAt = findMagic(bytes);
  // The four bytes that start six before the magic must be zero; otherwise the answer isn't
  // decoded.
  if (magicAt < 6 || view.getUint32(magicAt - 6, true) !== 0) return null;

  const recovery: number[] = [];
  const energy: number[] = [];
  let steps: { start: number; end: number } | undefined;
  let timestamp = '';
  for (const entry of sbemEntries(bytes, magicAt, { longIds: true })) {
    // Recovery and energy may be spread over several entries, which are joined in order. Of the
    // steps the first entry counts, and of the timestamps the first that isn't empty.
    if (entry.id === 146) recovery.push(...words(view, entry));
    else if (entry.id === 148) energy.push(...words(view, entry));
    else if (entry.id === 302) steps ??= entry;
    else if (entry.id === 304) timestamp ||= latinText(bytes, entry);
  }

  const time = /^(\d{4}-\d\d-\d\d)T(\d\d):(\d\d)/.exec(timestamp);
  // 30 days of 4 bytes make 120; a block of another length would put the counts on wrong dates.
  if (!time || !steps || steps.end - steps.start !== STEP_DAYS * 4) return null;
  const [, date, hour, minute] = time as unknown as [string, string, string, string];
  return {
    timestamp,
    days: stepDays(view, steps.start, date),
    activity: energy.map((kcal, index) => {
      // The last value is today's: of 4 values, the first is 3 days old.
      const daysAgo = energy.length - 1 - index;
      return { date: addDays(date, -daysAgo), kcal, today: daysAgo === 0 };
    }),
    recovery: recoveryOf(recovery, `${date}T${hour}:${quarter(minute)}`),
  };
}

function stepDays(view: DataView, start: number, date: string): DayOfSteps[] {
  const days: DayOfSteps[] = [];
  for (let index = 0; index < STEP_DAYS; index++) {
    const steps = view.getUint32(start + 4 * index, true);
    const daysAgo = STEP_DAYS - 1 - index;
    // A day without a value is left out, but the others keep their dates, as these follow from the
    // position in the block.
    if (steps !== NO_VALUE) days.push({ date: addDays(date, -daysAgo), steps, today: daysAgo === 0 });
  }
  return days;
}

/**
 * Rounds down to the quarter of an hour: "44" becomes "30", and "07" becomes "00".
 */
const quarter = (minute: string) => String(Math.floor(Number(minute) / 15) * 15).padStart(2, '0');
/**
 * Rounded to hundredths: 5 units are 1.875 hours, given as 1.88.
 */
const hours = (units: number) => Math.round(units * HOURS_PER_UNIT * 100) / 100;

/** There is one sample for each quarter of an hour. */
const recoveryOf = (samples: number[], time: string): WatchRecovery | null =>
  samples.length === 0
    ? null
    : {
        time,
        hours: hours(samples.at(-1)!),
        peak: hours(Math.max(...samples)),
        spanHours: samples.length / 4,
      };

function* words(view: DataView, { start, end }: { start: number; end: number }): Generator<number> {
  // Little-endian 16-bit values; a single byte left at the end is ignored.
  for (let at = start; at + 2 <= end; at += 2) yield view.getUint16(at, true);
}

function latinText(bytes: Uint8Array, { start, end }: { start: number; end: number }): string {
  const text = String.fromCharCode(...bytes.subarray(start, end));
  // The text ends at the first zero byte, so padding after it is dropped.
  return text.split('\0', 1)[0]!;
}
