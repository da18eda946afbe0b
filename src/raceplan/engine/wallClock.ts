import { weekdayOf } from '../../base/dates.ts';
import { twoDigits } from '../../base/figures.ts';
import { typedTime } from './roadbookValues.ts';
import { roundHalfEven } from './rounding.ts';

/**
 * Local date and time without a time zone, in whole microseconds since 1970. Each day has 24 hours, so that a plan
 * never jumps when summer time begins.
 */
export type NaiveDateTime = number;

const SECOND = 1_000_000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** Minutes. */
export const DAY_MIN = 1440;

export interface DateFields {
  year: number;
  /** January is 1. */
  month: number;
  day: number;
  hour: number;
  minute: number;
  second: number;
  microsecond: number;
  /** Monday is 0. */
  weekday: number;
}

/** Too much of one unit carries over into the next: month 13 is January. */
export function ndt(
  year: number,
  month: number,
  day: number,
  hour = 0,
  minute = 0,
  second = 0,
): NaiveDateTime {
  const midnight = new Date(0).setUTCFullYear(year, month - 1, day) * 1000;
  return midnight + ((hour * 60 + minute) * 60 + second) * SECOND;
}

const ISO = /^(\d{4})-(\d\d)-(\d\d)(?:[T ](\d\d):(\d\d)(?::(\d\d)(?:\.(\d{1,6}))?)?)?/;

/** Reads the beginning of the text, as far as it has this form. A time zone after it is ignored. */
export function parseIso(text: string): NaiveDateTime {
  const match = ISO.exec(text.trim());
  if (!match) throw new Error(`Invalid isoformat string: '${text}'`);
  const [year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0] = match
    .slice(1, 7)
    .map((digits) => Number(digits ?? 0));
  return ndt(year, month, day, hour, minute, second) + Number((match[7] ?? '').padEnd(6, '0'));
}

/** Ignores fractions of a second. */
export const parseIso19 = (value: unknown): NaiveDateTime => parseIso(String(value).slice(0, 19));

/** Adds six digits if the time has fractions of a second. For the times of a ride, use its `rideClock` instead. */
export function iso(time: NaiveDateTime): string {
  const microsecond = microsecondOf(time);
  const text = new Date((time - microsecond) / 1000).toISOString().slice(0, 19);
  return microsecond ? `${text}.${String(microsecond).padStart(6, '0')}` : text;
}

const microsecondOf = (time: NaiveDateTime) => time - Math.floor(time / SECOND) * SECOND;

export function fields(time: NaiveDateTime): DateFields {
  const date = new Date(Math.floor(time / 1000));
  return {
    year: date.getUTCFullYear(),
    month: date.getUTCMonth() + 1,
    day: date.getUTCDate(),
    hour: date.getUTCHours(),
    minute: date.getUTCMinutes(),
    second: date.getUTCSeconds(),
    microsecond: microsecondOf(time),
    weekday: (date.getUTCDay() + 6) % 7,
  };
}

export function hhmm(time: NaiveDateTime): string {
  const { hour, minute } = fields(time);
  return `${twoDigits(hour)}:${twoDigits(minute)}`;
}

/** 7.5 at 07:30; fractions of a second don't count. */
export function hourOf(time: NaiveDateTime): number {
  const seconds = Math.floor((time - startOfDay(time)) / SECOND);
  // In this order, a full minute gives exactly the same number as a typed time, down to the last bit.
  return Math.floor(seconds / 3600) + (Math.floor(seconds / 60) % 60) / 60 + (seconds % 60) / 3600;
}

const startOfDay = (time: NaiveDateTime) => Math.floor(time / DAY) * DAY;

/** The same day at another time. */
export const replaceHM = (time: NaiveDateTime, hour: number, minute: number): NaiveDateTime =>
  startOfDay(time) + hour * HOUR + minute * MINUTE;

/** The nearest whole minute. */
export const wholeMinute = (time: NaiveDateTime): NaiveDateTime => Math.round(time / MINUTE) * MINUTE;

export const addSeconds = (time: NaiveDateTime, seconds: number): NaiveDateTime =>
  time + roundHalfEven(seconds * SECOND);

export const diffSeconds = (a: NaiveDateTime, b: NaiveDateTime): number => (a - b) / SECOND;

/** Brings hours into the range from 0 to 24. Any other formula changes the last bit of most times of day. */
export function clockHour(hours: number): number {
  const rest = hours % 24;
  return rest < 0 ? rest + 24 : rest;
}

/** The short name. Monday is 0, and 1 January 2024 was a Monday. */
export const weekdayName = (weekday: number): string => weekdayOf(`2024-01-0${weekday + 1}`);

/** Minutes after midnight of a time as people type it: "7:30", "7h30", "7.30", "7 pm", "7". Null for any other text. */
export function minuteOfDay(text: string): number | null {
  const minutes = typedTime(text.trim().replace(/^\d\d?$/, '$&h'));
  return minutes !== null && minutes < DAY_MIN ? minutes : null;
}
