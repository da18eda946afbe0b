import { fitSportName, joinedSportName } from '../sports/fitSports.ts';
import { canonicalSportName } from '../sports/sportNames.ts';
import type { FitMessageReader, FitMessageReaders } from './fitDefinitions.ts';
import { FitFault, walkFit } from './fitRecords.ts';

type Fields = Record<string, number>;
export type Message<F extends Fields> = Record<keyof F, number | null>;

/** Reads messages as objects, with the names that `fields` gives to the field numbers. */
function named<F extends Fields>(
  fields: F,
  onMessage: (message: Message<F>, text: (field: number) => string) => void,
): FitMessageReader {
  const names = Object.keys(fields);
  return {
    fields: Object.values(fields),
    read(values, { text }) {
      const entries = names.map((name, i) => [name, Number.isNaN(values[i]) ? null : values[i]]);
      onMessage(Object.fromEntries(entries) as Message<F>, text);
    },
  };
}

/** Starts in FIT seconds, durations in milliseconds, distances in centimetres, speeds in millimetres a second. */
const SESSION_FIELDS = {
  start: 2,
  sport: 5,
  subSport: 6,
  elapsed: 7,
  timer: 8,
  distance: 9,
  calories: 11,
  speed: 14,
  topSpeed: 15,
  hr: 16,
  topHr: 17,
  cadence: 18,
  topCadence: 19,
  power: 20,
  topPower: 21,
  ascent: 22,
  descent: 23,
  poolLength: 44,
  temperature: 57,
  topTemperature: 58,
  fineSpeed: 124,
  fineTopSpeed: 125,
};

const LAP_FIELDS = {
  start: 2,
  elapsed: 7,
  timer: 8,
  distance: 9,
  speed: 13,
  hr: 15,
  topHr: 16,
  cadence: 17,
  power: 19,
  trigger: 24,
  sport: 25,
  subSport: 39,
  fineSpeed: 110,
};

const ID_FIELDS = { type: 0, manufacturer: 1, product: 2 };

const SPORT_FIELDS = { sport: 0, subSport: 1 };

const LENGTH_FIELDS = { start: 2, elapsed: 3, timer: 4, strokes: 5, stroke: 7, type: 12 };
const STEP_FIELDS = { index: 254, ends: 1, length: 2, intensity: 7 };
const EVENT_FIELDS = { time: 253, event: 0, type: 1, data: 3 };

const RECORD_FIELDS = {
  time: 253,
  lat: 0,
  lon: 1,
  altitude: 2,
  hr: 3,
  cadence: 4,
  distance: 5,
  speed: 6,
  power: 7,
  temperature: 13,
  cadencePart: 53,
  fineSpeed: 73,
  fineAltitude: 78,
};
const RECORD_NAMES = Object.keys(RECORD_FIELDS) as (keyof typeof RECORD_FIELDS)[];

/** Weeks without a pause. Many more would fill up the phone's memory. */
const MOST_RECORDS = 2_000_000;

export type Session = Message<typeof SESSION_FIELDS>;
export type Lap = Message<typeof LAP_FIELDS>;
export type LengthMessage = Message<typeof LENGTH_FIELDS>;

/** What a FIT file contains of a recording, errors included. */
export interface FitMessages {
  /** False for a truncated file. What comes before the break is here. */
  isWhole: boolean;
  id: Message<typeof ID_FIELDS> | null;
  /** Where in the file the recording's messages begin and end. */
  parts: [from: number, to: number][];
  /** The library's name for the sport, or "". */
  sport: string;
  sessions: Session[];
  laps: Lap[];
  lengthMessages: LengthMessage[];
  steps: Map<number | null, Message<typeof STEP_FIELDS>>;
  events: Message<typeof EVENT_FIELDS>[];
  records: Records;
}

/** All record messages with a time, as one list per field. */
export interface Records {
  count: number;
  columns: Float64Array[];
}

type RecordField = keyof typeof RECORD_FIELDS;

/** A field's values as they are in the file, NaN for a missing one. Writing to this list changes the records. */
export const rawColumn = ({ count, columns }: Records, name: RecordField): Float64Array =>
  columns[RECORD_NAMES.indexOf(name)]!.subarray(0, count);

/** A copy of the values, converted by `raw / divisor - offset`. */
export function column(records: Records, name: RecordField, divisor = 1, offset = 0): Float64Array {
  const samples = rawColumn(records, name).slice();
  for (let i = 0; i < samples.length; i++) samples[i] = samples[i]! / divisor - offset;
  return samples;
}

const DEGREES = 180 / 2 ** 31;

export const latitudesOf = (records: Records): Float64Array =>
  rawColumn(records, 'lat').map((semicircles) => semicircles * DEGREES);

export const longitudesOf = (records: Records): Float64Array =>
  rawColumn(records, 'lon').map((semicircles) => semicircles * DEGREES);

/** Prefers the wider field that newer devices have for some values. */
const finest = (fine: Float64Array, other: Float64Array): Float64Array =>
  fine.map((value, i) => (Number.isNaN(value) ? other[i]! : value));

/** Metres per second. */
export const speedsOf = (records: Records): Float64Array =>
  finest(column(records, 'fineSpeed', 1000), column(records, 'speed', 1000));

/** Metres. */
export const altitudesOf = (records: Records): Float64Array =>
  finest(column(records, 'fineAltitude', 5, 500), column(records, 'altitude', 5, 500));

/** Keeps only these records, in this order. */
export function keepRecords(records: Records, kept: readonly number[]): void {
  if (kept.length === records.count && kept.every((from, to) => from === to)) return;
  records.count = kept.length;
  records.columns = records.columns.map((values) => Float64Array.from(kept, (i) => values[i]!));
}

/** Throws if nothing in the file can be read. */
export function readFitMessages(bytes: Uint8Array): FitMessages {
  const file: FitMessages = {
    isWhole: true,
    id: null,
    parts: [],
    sport: '',
    sessions: [],
    laps: [],
    lengthMessages: [],
    steps: new Map(),
    events: [],
    // Few records are shorter than 16 bytes.
    records: { count: 0, columns: RECORD_NAMES.map(() => new Float64Array(Math.ceil(bytes.length / 16))) },
  };
  const { records, parts } = file;
  /** Sports by the kind of message that names them. A truncated file has no session. */
  const sports: Record<'session' | 'own' | 'lap', string[]> = { session: [], own: [], lap: [] };
  /** How many sports had been named at the last record. */
  let begun = 0;
  const readers: FitMessageReaders = {
    0: named(ID_FIELDS, (id) => {
      file.id ??= id;
    }),
    12: named(SPORT_FIELDS, (sport, text) => sports.own.push(nameOf(sport, text(3)))),
    18: named(SESSION_FIELDS, (session, text) => {
      file.sessions.push(session);
      sports.session.push(nameOf(session, text(110)));
    }),
    19: named(LAP_FIELDS, (lap) => {
      file.laps.push(lap);
      sports.lap.push(nameOf(lap));
    }),
    20: {
      fields: Object.values(RECORD_FIELDS),
      read(values) {
        addRecord(records, values);
        begun = sports.own.length;
      },
    },
    21: named(EVENT_FIELDS, (event) => file.events.push(event)),
    27: named(STEP_FIELDS, (step) => file.steps.set(step.index, step)),
    101: named(LENGTH_FIELDS, (length) => file.lengthMessages.push(length)),
  };
  try {
    file.isWhole = walkFit(bytes, readers, (from, to) => {
      const last = parts.at(-1);
      if (last?.[1] === from) last[1] = to;
      else {
        dropLastValues(records);
        parts.push([from, to]);
      }
    });
  } catch (error) {
    if (!(error instanceof FitFault) || !records.count) throw error;
    file.isWhole = false;
  }
  if (!file.isWhole) {
    dropLastValues(records);
    // Where a file breaks off, other bytes may look like the next sport.
    sports.own.length = begun;
  }
  file.sport = [sports.session, sports.own, sports.lap].map(joinedSportName).find(Boolean) ?? '';
  return file;
}

/** The sport by its numbers, or else by the device's own word for it. */
const nameOf = ({ sport, subSport }: Message<typeof SPORT_FIELDS>, word = ''): string =>
  fitSportName(sport ?? -1, subSport ?? -1) || canonicalSportName(word);

function addRecord(records: Records, values: Float64Array): void {
  if (Number.isNaN(values[0]!)) return;
  if (records.count === MOST_RECORDS) throw new Error('too many records');
  const at = records.count++;
  if (at === records.columns[0]!.length) records.columns = records.columns.map(twiceAsLong);
  for (let i = 0; i < values.length; i++) records.columns[i]![at] = values[i]!;
}

const KEPT_FIELDS: readonly RecordField[] = ['time', 'lat', 'lon', 'distance'];

/**
 * Removes the last record's sensor values. If the next messages are missing, other bytes may have filled up this
 * record.
 */
function dropLastValues({ count, columns }: Records): void {
  for (const [at, name] of RECORD_NAMES.entries())
    if (!KEPT_FIELDS.includes(name)) columns[at]!.fill(Number.NaN, Math.max(0, count - 1), count);
}

function twiceAsLong(values: Float64Array): Float64Array {
  const longer = new Float64Array(values.length * 2);
  longer.set(values);
  return longer;
}
