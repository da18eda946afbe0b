import { weekdayOf } from '../../base/dates.ts';
import { twoDigits } from '../../base/figures.ts';
import { roundHalfEven } from './rounding.ts';

/**
 * Date and time as the clock on the wall shows them, without a zone: whole microseconds since 1970. Each day has
 * 24 hours, so that a plan never jumps where summer time begins.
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
  /** From 1 on. */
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

/** Reads as much of the text as has the form; a zone behind it doesn't shift the time. */
export function parseIso(text: string): NaiveDateTime {
  const match = ISO.exec(text.trim());
  if (!match) throw new Error(`Invalid isoformat string: '${text}'`);
  const [year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0] = match
    .slice(1, 7)
    .map((digits) => Number(digits ?? 0));
  return ndt(year, month, day, hour, minute, second) + Number((match[7] ?? '').padEnd(6, '0'));
}

/** Without fractions of a second. */
export const parseIso19 = (value: unknown): NaiveDateTime => parseIso(String(value).slice(0, 19));

/** With six more digits when the time has fractions of a second. The times of a ride are told by its `rideClock`. */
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
  // In this order a full minute gives the very number that a typed time gives, down to the last bit.
  return Math.floor(seconds / 3600) + (Math.floor(seconds / 60) % 60) / 60 + (seconds % 60) / 3600;
}

const startOfDay = (time: NaiveDateTime) => Math.floor(time / DAY) * DAY;

/** The same day at another time. */
export const replaceHM = (time: NaiveDateTime, hour: number, minute: number): NaiveDateTime =>
  startOfDay(time) + hour * HOUR + minute * MINUTE;

/** The nearest one. */
export const wholeMinute = (time: NaiveDateTime): NaiveDateTime => Math.round(time / MINUTE) * MINUTE;

export const addSeconds = (time: NaiveDateTime, seconds: number): NaiveDateTime =>
  time + roundHalfEven(seconds * SECOND);

export const diffSeconds = (a: NaiveDateTime, b: NaiveDateTime): number => (a - b) / SECOND;

/** Into 0 to 24. Any other way to write it changes the last bit of most times of day. */
export function clockHour(hours: number): number {
  const rest = hours % 24;
  return rest < 0 ? rest + 24 : rest;
}

/** In short; Monday is 0, and was 1 January 2024. */
export const weekdayName = (weekday: number): string => weekdayOf(`2024-01-0${weekday + 1}`);

/** Minutes into the day of "7:30" or "07:30". */
export function minuteOfDay(text: string): number | null {
  const [, hour, minute] = /^(\d{1,2}):(\d\d)$/.exec(text.trim()) ?? [];
  return Number(hour) < 24 && Number(minute) < 60 ? Number(hour) * 60 + Number(minute) : null;
}
