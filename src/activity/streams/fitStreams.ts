/*
 * Turns the bytes of a FIT file into what the activity screen draws: thinned channels, summary,
 * laps, swim lengths and sets, histograms and workout steps. The records first become parallel
 * arrays with NaN for a missing value, where a shared index ties each value to its time in t. Gaps
 * are filled before anything else reads the arrays. Laps, histograms and swim heart rates then use
 * them at full length; only the points for drawing are thinned.
 */
import { longitudeUnwrapper } from '../../base/geodesy.ts';
import { extremes } from '../../base/lists.ts';
import { FIT_EPOCH_S } from '../../library/formats/fitBytes.ts';
import { type FitFile, readFitFile } from '../../library/formats/fitFile.ts';
import {
  altitudesOf,
  column,
  type FitMessages,
  latitudesOf,
  longitudesOf,
  type Records,
  speedsOf,
} from '../../library/formats/fitMessages.ts';
import { FitFault, isFit } from '../../library/formats/fitRecords.ts';
import { heartRateSummary } from '../../library/formats/heartRates.ts';
import {
  type ActivityStreams,
  CHANNEL_KEYS,
  type ChannelKey,
  type StreamsLap,
  type StreamsSummary,
  type StreamTable,
  type WorkoutStepStart,
} from './activityStreams.ts';
import { lapsKind } from './laps.ts';
import {
  bucketFirsts,
  bucketMeans,
  fillDistance,
  histogram,
  interp,
  normalizedPower,
  type Samples,
} from './samples.ts';
import { swimLengths, swimSets, wholeMean } from './swimLengths.ts';

const POSITION_GAP_S = 30;
const DEFAULT_POOL_M = 25;

const FOOT_SPORTS = [1, 11, 17];

/** Everything that the activity screen draws from a FIT file, with at most `maxPoints` points per channel. */
export function streamsFromFit(bytes: Uint8Array, maxPoints = 2000): ActivityStreams {
  const file = readFile(bytes);
  const { session, records, lengthMessages, start } = file;
  // Cadence is doubled for these sports, in the samples, the summary and the laps alike. Without a
  // sport, -1 matches none of them.
  const isFoot = FOOT_SPORTS.includes(session.sport ?? -1);
  const samples = samplesOf(records, start, isFoot);
  const { t } = samples;

  // Some bike computers write 0 W when there is no power meter.
  const isRecorded = (key: ChannelKey) => (value: number) =>
    key === 'pw' ? value > 0 : !Number.isNaN(value);
  const channels = CHANNEL_KEYS.filter((key) => samples[key].some(isRecorded(key)));
  // Records per drawn point: 4500 records with a limit of 2000 give ceil(2.25) = 3, so 1500
  // points. A limit of 0 falls back to 2000, and an empty recording still gets size 1.
  const size = Math.max(1, Math.ceil(t.length / Math.max(1, maxPoints || 2000)));
  // Each kept time is that of the first record in its bucket, so t has as many entries as each
  // channel.
  const streams: StreamTable = { t: [...t.filter((_, i) => i % size === 0)] };
  for (const key of channels) {
    const thin = key === 'lat' || key === 'lon' ? bucketFirsts : bucketMeans;
    streams[key] = thin(samples[key], size);
  }

  const summary = summaryOf(session, isFoot);
  if (channels.includes('pw')) summary.np_w = normalizedPower(t, samples.pw);
  const temperatures = extremes(samples.temp);
  if (temperatures) {
    summary.min_temp = temperatures[0];
    summary.max_temp ??= temperatures[1];
  }

  const laps = file.laps.map((lap) => {
    const own = lapOf(lap, start, isFoot);
    // An average of null or 0 is replaced, together with the maximum. Spreading null adds nothing,
    // so when heartRatesIn finds nothing the lap stays as it was.
    return own.avg_hr ? own : { ...own, ...heartRatesIn(own, t, samples.hr) };
  });
  const lengths = swimLengths(lengthMessages, start, (from, to) =>
    wholeMean([...between(t, samples.hr, from, to)]),
  );
  const sets = swimSets(lengths, summary.pool_length_m || DEFAULT_POOL_M);
  return {
    ok: true,
    workout_steps: workoutSteps(file, start),
    laps_kind: lapsKind(laps, lengths.length > 0),
    sport: { sport: session.sport ?? null, sub_sport: session.subSport ?? null },
    start_utc: start ? start + FIT_EPOCH_S : null,
    manufacturer: file.id?.manufacturer ?? null,
    product: file.id?.product ?? null,
    records: t.length,
    channels,
    streams,
    summary,
    hist: {
      ...(channels.includes('hr') && { hr: histogram(t, samples.hr) }),
      ...(channels.includes('pw') && { pw: histogram(t, samples.pw) }),
    },
    pauses: file.pauses,
    laps,
    lengths,
    sets,
    longest_nonstop_m: sets.length ? Math.max(...sets.map((set) => set.dist_m)) : null,
  };
}

function readFile(bytes: Uint8Array): FitFile {
  if (bytes.length < 12) throw new Error('not a FIT file (too short)');
  if (!isFit(bytes)) throw new Error('not a FIT file (no .FIT signature)');
  try {
    return readFitFile(bytes);
  } catch (error) {
    if (!(error instanceof FitFault)) throw error;
    throw new Error(`data message for undefined local type ${error.localType}`);
  }
}

/** The records in the units of the streams, with their gaps filled. */
function samplesOf(records: Records, start: number, isFoot: boolean): Record<'t' | ChannelKey, Samples> {
  const t = column(records, 'time', 1, start);
  const dist = column(records, 'distance', 100_000);
  const lat = latitudesOf(records);
  // Between 179.9 and -179.9 a straight line would run through 0, so longitudes are unwrapped
  // before interp fills their gaps. Missing values bypass the unwrapper and stay NaN.
  const unwrapped = longitudeUnwrapper();
  const lon = longitudesOf(records).map((value) => (Number.isNaN(value) ? value : unwrapped(value)));
  // Distance gaps are bridged whatever their length, but positions only across 30 seconds, as a
  // longer straight line could leave the track.
  fillDistance(t, dist);
  interp(t, lat, POSITION_GAP_S);
  interp(t, lon, POSITION_GAP_S);
  const cad = column(records, 'cadence');
  if (isFoot) {
    const parts = column(records, 'cadencePart', 128);
    // A whole count of 85 with a part of 64/128 makes 85.5 strides, thus 171 steps a minute. A
    // missing part counts as 0, while a missing cadence stays NaN.
    for (let i = 0; i < cad.length; i++) cad[i] = (cad[i]! + (parts[i] || 0)) * 2;
  }
  return {
    t,
    dist,
    lat,
    lon,
    cad,
    hr: column(records, 'hr').map((hr) => hr || Number.NaN),
    pw: column(records, 'power'),
    v: speedsOf(records),
    alt: altitudesOf(records),
    temp: column(records, 'temperature').map(celsius),
  };
}

/**
 * Undoes the reading of a signed byte as unsigned: 250 becomes -6, 127 stays, and NaN passes
 * through because the comparison is false.
 */
const celsius = (value: number): number => (value > 127 ? value - 256 : value);

/**
 * The position in the list is the file's code, so the order matters: 0 is 'manual'. lapsKind
 * compares these names.
 */
const LAP_TRIGGERS = [
  'manual',
  'time',
  'distance',
  'position_start',
  'position_lap',
  'position_waypoint',
  'position_marked',
  'session_end',
  'fitness_equipment',
];

const scaled = (value: number | null | undefined, divisor: number): number | null =>
  value === null || value === undefined ? null : value / divisor;

/** The file counts the strides of one foot. */
const steps = (cadence: number | null | undefined, isFoot: boolean): number | null =>
  scaled(cadence, isFoot ? 0.5 : 1);

function summaryOf(session: FitFile['session'], isFoot: boolean): StreamsSummary {
  const temperature = (value: number | null | undefined) => (value == null ? null : celsius(value));
  return {
    elapsed_s: scaled(session.elapsed, 1000),
    timer_s: scaled(session.timer, 1000),
    dist_m: scaled(session.distance, 100),
    kcal: session.calories ?? null,
    avg_hr: session.hr ?? null,
    max_hr: session.topHr ?? null,
    avg_cad: steps(session.cadence, isFoot),
    max_cad: steps(session.topCadence, isFoot),
    avg_pw: session.power ?? null,
    max_pw: session.topPower ?? null,
    ascent_m: session.ascent ?? null,
    descent_m: session.descent ?? null,
    avg_speed: scaled(session.fineSpeed ?? session.speed, 1000),
    max_speed: scaled(session.fineTopSpeed ?? session.topSpeed, 1000),
    pool_length_m: scaled(session.poolLength, 100),
    avg_temp: temperature(session.temperature),
    max_temp: temperature(session.topTemperature),
  };
}

/**
 * Distance is in hundredths of a metre and the timer in milliseconds, hence the factor 10: 100,000
 * × 10 / 300,000 is 3.33 m/s for 1 km in five minutes. If either is 0 or null, the device's speed
 * is used.
 */
const lapOf = (lap: FitMessages['laps'][number], start: number, isFoot: boolean): StreamsLap => ({
  start_s: lap.start === null ? null : lap.start - start,
  timer_s: scaled(lap.timer, 1000),
  elapsed_s: scaled(lap.elapsed, 1000),
  dist_m: scaled(lap.distance, 100),
  avg_hr: lap.hr,
  max_hr: lap.topHr,
  // Calculated from the distance and the time shown next to it, so that the three match.
  avg_speed:
    lap.distance && lap.timer ? (lap.distance * 10) / lap.timer : scaled(lap.fineSpeed ?? lap.speed, 1000),
  avg_cad: steps(lap.cadence, isFoot),
  avg_pw: lap.power,
  trigger: LAP_TRIGGERS[lap.trigger ?? -1] ?? null,
});

/**
 * The end is excluded, so a sample on the border of two laps counts only for the later one.
 */
const between = (t: Samples, values: Samples, from: number, to: number): Samples =>
  values.filter((value, i) => t[i]! >= from && t[i]! < to && !Number.isNaN(value));

/** For a lap without heart rates from the device. */
function heartRatesIn({ start_s, elapsed_s }: StreamsLap, t: Samples, rates: Samples) {
  if (start_s === null || !elapsed_s) return null;
  const found = heartRateSummary(between(t, rates, start_s, start_s + elapsed_s));
  return found && { avg_hr: found.avg, max_hr: found.max };
}

const WORKOUT = 3;
const WORKOUT_STEP = 4;
const START = 0;
const STOP = 1;

const INTENSITIES = ['active', 'rest', 'warmup', 'cooldown'];
const STEP_ENDS: Record<number, { kind: string; divisor?: number }> = {
  0: { kind: 'time', divisor: 1000 },
  1: { kind: 'distance', divisor: 100 },
  5: { kind: 'lap' },
};

/** The steps of guided workouts, in the order in which the device started them. */
function workoutSteps({ events, steps }: FitFile, start: number): WorkoutStepStart[] {
  const begun: WorkoutStepStart[] = [];
  let workout = 1;
  for (const { event, type, time, data } of events) {
    // Counts on from the latest begun step, so two stops in a row still lead from workout 1 to 2,
    // and a stop before the first step changes nothing.
    if (event === WORKOUT && type === STOP && begun.length) workout = begun.at(-1)!.workout + 1;
    if (event !== WORKOUT_STEP || type !== START || time === null) continue;
    // The event's data is the key of the step. If it isn't found, the entry keeps its start with
    // null for the rest.
    const step = steps.get(data);
    const end = STEP_ENDS[step?.ends ?? -1];
    // A time step of 300,000 is 300 s, and a distance step of 40,000 is 400 m.
    begun.push({
      workout,
      start_s: time - start,
      intensity: INTENSITIES[step?.intensity ?? -1] ?? null,
      ends_on: end?.kind ?? null,
      value: end?.divisor ? scaled(step?.length, end.divisor) : null,
    });
  }
  return begun;
}
