import { FitFault, type FitMessageReader, isFit, walkFit } from '../../library/formats/fitRecords.ts';
import { steadyClock } from '../../library/formats/steadyClock.ts';
import type { Samples } from './samples.ts';
import { LENGTH_FIELDS, type LengthMessage } from './swimLengths.ts';

/** Smaller timestamps count from the moment the device was switched on. */
export const FIRST_ABSOLUTE_S = 0x10000000;

type Fields = Record<string, number>;
export type Message<F extends Fields> = Record<keyof F, number | null>;

/** A message as a record, by the names that `fields` gives to its numbers. */
function named<F extends Fields>(fields: F, take: (message: Message<F>) => void): FitMessageReader {
  const names = Object.keys(fields);
  return {
    fields: Object.values(fields),
    read(values) {
      const entries = names.map((name, i) => [name, Number.isNaN(values[i]) ? null : values[i]]);
      take(Object.fromEntries(entries) as Message<F>);
    },
  };
}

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

export const LAP_FIELDS = {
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
  fineSpeed: 110,
};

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
const RECORD_WIDTH = RECORD_NAMES.length;

/** Hands the wanted messages of a FIT file to their readers. */
export function decodeFit(bytes: Uint8Array, readers: Record<number, FitMessageReader>): void {
  if (bytes.length < 12) throw new Error('not a FIT file (too short)');
  if (!isFit(bytes)) throw new Error('not a FIT file (no .FIT signature)');
  try {
    walkFit(bytes, readers);
  } catch (error) {
    if (!(error instanceof FitFault) || error.kind !== 'undefined message') throw error;
    throw new Error(`data message for undefined local type ${error.localType}`);
  }
}

type Session = Message<typeof SESSION_FIELDS>;

export interface FitFile {
  id: Message<{ manufacturer: number; product: number }> | null;
  /** Of the whole recording, whatever sports it went through. */
  session: Session | null;
  laps: Message<typeof LAP_FIELDS>[];
  lengthMessages: LengthMessage[];
  steps: Map<number | null, Message<typeof STEP_FIELDS>>;
  events: Message<typeof EVENT_FIELDS>[];
  records: Records;
}

/** The raw values of all timed record messages, one after the other. */
export interface Records {
  count: number;
  values: Float64Array;
}

/** One field of all records, as `raw / divisor - offset`; NaN where it is missing. */
export function column(
  { count, values }: Records,
  name: keyof typeof RECORD_FIELDS,
  divisor = 1,
  offset = 0,
): Samples {
  const samples = new Float64Array(count);
  let at = RECORD_NAMES.indexOf(name);
  for (let i = 0; i < count; i++, at += RECORD_WIDTH) samples[i] = values[at]! / divisor - offset;
  return samples;
}

export function readFitFile(bytes: Uint8Array): FitFile {
  const file: FitFile = {
    id: null,
    session: null,
    laps: [],
    lengthMessages: [],
    steps: new Map(),
    events: [],
    // Few records are shorter than 16 bytes.
    records: { count: 0, values: new Float64Array(RECORD_WIDTH * Math.ceil(bytes.length / 16)) },
  };
  const { records } = file;
  const sessions: Session[] = [];
  decodeFit(bytes, {
    0: named({ manufacturer: 1, product: 2 }, (id) => {
      file.id ??= id;
    }),
    18: named(SESSION_FIELDS, (session) => sessions.push(session)),
    19: named(LAP_FIELDS, (lap) => file.laps.push(lap)),
    20: {
      fields: Object.values(RECORD_FIELDS),
      read(values) {
        if (Number.isNaN(values[0]!)) return;
        const at = records.count++ * RECORD_WIDTH;
        let all = records.values;
        if (at === all.length) {
          all = new Float64Array(all.length * 2);
          all.set(records.values);
          records.values = all;
        }
        all.set(values, at);
      },
    },
    21: named(EVENT_FIELDS, (event) => file.events.push(event)),
    27: named(STEP_FIELDS, (step) => file.steps.set(step.index, step)),
    101: named(LENGTH_FIELDS, (length) => file.lengthMessages.push(length)),
  });
  file.session = joinSessions(sessions);
  setClock(records);
  return file;
}

/** Leaves out records with a wrong time, and moves those from before the device knew it to where they belong. */
function setClock(records: Records): void {
  const { values, count } = records;
  const { kept, times } = steadyClock(count, (i) => values[i * RECORD_WIDTH]! * 1000);
  records.count = kept.length;
  for (const [at, from] of kept.entries()) {
    if (from !== at) values.copyWithin(at * RECORD_WIDTH, from * RECORD_WIDTH, (from + 1) * RECORD_WIDTH);
    values[at * RECORD_WIDTH] = times[at]! / 1000;
  }
}

const MULTISPORT = 18;

/** A triathlon is several sessions: their figures become those of one. */
function joinSessions(sessions: readonly Session[]): Session | null {
  const [first] = sessions;
  if (!first || sessions.length === 1) return first ?? null;
  const known = (name: keyof Session) => sessions.filter((session) => session[name] !== null);
  const sum = (name: keyof Session) =>
    known(name).length ? known(name).reduce((total, session) => total + session[name]!, 0) : null;
  const highest = (name: keyof Session) =>
    known(name).length ? Math.max(...known(name).map((session) => session[name]!)) : null;
  /** Each part counts by how long it took. */
  const mean = (name: keyof Session) => {
    const weight = known(name).reduce((total, { timer }) => total + (timer ?? 0), 0);
    const total = known(name).reduce((all, session) => all + session[name]! * (session.timer ?? 0), 0);
    return weight ? Math.round(total / weight) : null;
  };
  const isOneSport = sessions.every(({ sport }) => sport === first.sport);
  const [timer, distance] = [sum('timer'), sum('distance')];
  return {
    ...first,
    sport: isOneSport ? first.sport : MULTISPORT,
    subSport: isOneSport ? first.subSport : null,
    elapsed: sum('elapsed'),
    timer,
    distance,
    calories: sum('calories'),
    ascent: sum('ascent'),
    descent: sum('descent'),
    // Centimetres in milliseconds give the unit of the field, mm/s, times 10⁴.
    fineSpeed: timer && distance ? Math.round((distance / timer) * 10_000) : null,
    speed: null,
    topSpeed: highest('topSpeed'),
    fineTopSpeed: highest('fineTopSpeed'),
    hr: mean('hr'),
    topHr: highest('topHr'),
    // Steps and turns of the pedals don't mix.
    cadence: isOneSport ? mean('cadence') : null,
    topCadence: isOneSport ? highest('topCadence') : null,
    power: mean('power'),
    topPower: highest('topPower'),
    temperature: mean('temperature'),
    topTemperature: highest('topTemperature'),
  };
}
