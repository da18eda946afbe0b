/*
 * Writes a generated activity as a FIT file: identification and sport first, then the samples with
 * the timer events around pauses, then the summaries of lengths, laps and the session. Values pass
 * through small rows that pair a field number and type with a value already scaled to the unit FIT
 * stores. Null travels through the scaling untouched and marks a missing value. Totals are
 * computed from the activity for each lap and once more for the whole.
 */
import { extremes, mean } from '../../base/lists.ts';
import type { GeneratedActivity, Lap, PoolLength, Sample } from './activities.ts';
import { type FitField, startFitFile } from './fitFile.ts';
import { type Totals, totalsOf } from './totals.ts';

export interface FitMaker {
  manufacturer: number;
  product: number;
  serial: number;
}

const watch: FitMaker = { manufacturer: 23, product: 27, serial: 1234567 };

/**
 * FIT counts its seconds from the end of 1989 in UTC, not from 1970.
 */
const FIT_EPOCH_MS = Date.UTC(1989, 11, 31);
const seconds = (ms: number) => Math.round((ms - FIT_EPOCH_MS) / 1000);
/**
 * FIT stores angles as fractions of a half turn, which is 2^31: 90° becomes 1073741824.
 */
const semicircles = (degrees: number | null) => (degrees === null ? null : (degrees * 2 ** 31) / 180);
const times = (value: number | null, factor: number) => (value === null ? null : value * factor);

const [EVENT_TIMER, EVENT_SESSION, EVENT_LAP, EVENT_LENGTH] = [0, 8, 9, 28];
const [START, STOP, STOP_ALL] = [0, 1, 4];
const lapTriggers: Record<Lap['trigger'], number> = { manual: 0, distance: 2, end: 7 };
const strokes = { freestyle: 0, backstroke: 1, breaststroke: 2, butterfly: 3, drill: 4 };

/** A field of a message, with its value. */
type FitRow = readonly [...FitField, value: number | string | null];

/** Encodes the whole activity as a FIT file. */
export function toFit(activity: GeneratedActivity, maker: FitMaker = watch): Uint8Array {
  const file = startFitFile();
  const { codes, startMs, endMs } = activity;
  // Splits the rows into the field definitions and the values, which must keep the same order.
  const message = (global: number, ...rows: FitRow[]) =>
    file.message(
      global,
      rows.map(([number, type]) => [number, type]),
      rows.map(([, , value]) => value),
    );

  // The file_id message has to come first, since readers learn from it what kind of file follows.
  message(
    0,
    [0, 'enum', 4],
    [1, 'uint16', maker.manufacturer],
    [2, 'uint16', maker.product],
    [3, 'uint32z', maker.serial],
    [4, 'uint32', seconds(startMs)],
  );
  const event = (ms: number, type: number) =>
    message(21, [253, 'uint32', seconds(ms)], [0, 'enum', EVENT_TIMER], [1, 'enum', type]);
  message(12, [0, 'enum', codes.fitSport], [1, 'enum', codes.fitSubSport], [3, 'string', codes.name]);

  event(startMs, START);
  // Chosen once for the whole activity, so all records have the same fields, and a gap in a
  // channel is a null value in its field.
  const fields = recordFields(activity);
  let pause = 0;
  for (const sample of activity.samples) {
    // Writes the stop and start of each pause that has ended by this sample, ahead of the sample
    // itself, to keep the messages in order of time. The index never goes back, so pauses and
    // samples must both be sorted. The loop covers several pauses between two samples.
    while (activity.pauses[pause] && activity.pauses[pause]!.toMs <= sample.timeMs) {
      event(activity.pauses[pause]!.fromMs, STOP);
      event(activity.pauses[pause]!.toMs, START);
      pause++;
    }
    file.message(
      20,
      fields.map(({ field }) => field),
      fields.map(({ read }) => read(sample)),
    );
  }
  event(endMs, STOP_ALL);

  activity.lengths.forEach((length, index) => {
    message(101, ...lengthRows(activity, length, index));
  });
  // Lap figures begin at field 15 and lap speeds at 110, so heart rate to descent take fields 15
  // to 22. The session below uses 16 to 23 for the same figures and 124 for the speeds.
  activity.laps.forEach((lap, index) => {
    const totals = totalsOf(activity, lap.fromMs, lap.toMs);
    message(19, ...spanRows(index, lap.fromMs, lap.toMs, EVENT_LAP, totals), ...figureRows(totals, 15, 110), [
      24,
      'enum',
      lapTriggers[lap.trigger],
    ]);
  });
  const totals = totalsOf(activity);
  // A rest at the wall has no stroke and isn't counted as a length swum.
  const active = activity.lengths.filter(({ stroke }) => stroke).length;
  const temperatures = activity.samples.map(({ temperatureC }) => temperatureC);
  message(
    18,
    ...spanRows(0, startMs, endMs, EVENT_SESSION, totals),
    ...figureRows(totals, 16, 124),
    [5, 'enum', codes.fitSport],
    [6, 'enum', codes.fitSubSport],
    [26, 'uint16', activity.laps.length],
    [44, 'uint16', times(activity.poolLengthM, 100)],
    [47, 'uint16', activity.poolLengthM === null ? null : active],
    [57, 'sint8', mean(temperatures)],
    [58, 'sint8', extremes(temperatures)?.[1] ?? null],
  );
  message(
    34,
    [253, 'uint32', seconds(endMs)],
    [0, 'uint32', totals.timerS * 1000],
    [1, 'uint16', 1],
    [2, 'enum', 0],
    [3, 'enum', 26],
    [4, 'enum', STOP],
  );
  return file.finish();
}

/** Includes only the channels that the activity has. */
function recordFields({ samples }: GeneratedActivity) {
  // A channel counts as present when at least one sample has a value, so a few gaps don't remove
  // it.
  const has = (key: keyof Sample) => samples.some((sample) => sample[key] !== null);
  const field = (number: number, type: FitField[1], read: (sample: Sample) => number | null) => ({
    field: [number, type] as FitField,
    read,
  });
  // Scales follow FIT: distance in centimetres, speed in millimetres a second, and altitude in
  // fifths of a metre above -500 m, so 100 m becomes 3000. A cadence of 85.5 is split into 85 and
  // 64, the half in 128ths. Latitude decides for longitude as well.
  return [
    field(253, 'uint32', ({ timeMs }) => seconds(timeMs)),
    ...(has('latitude')
      ? [
          field(0, 'sint32', ({ latitude }) => semicircles(latitude)),
          field(1, 'sint32', ({ longitude }) => semicircles(longitude)),
        ]
      : []),
    field(5, 'uint32', ({ distanceM }) => distanceM * 100),
    field(73, 'uint32', ({ speedMs }) => speedMs * 1000),
    ...(has('altitudeM')
      ? [field(78, 'uint32', ({ altitudeM }) => (altitudeM === null ? null : (altitudeM + 500) * 5))]
      : []),
    field(3, 'uint8', ({ heartRate }) => heartRate),
    ...(has('cadence')
      ? [
          field(4, 'uint8', ({ cadence }) => (cadence === null ? null : Math.floor(cadence))),
          field(53, 'uint8', ({ cadence }) => (cadence === null ? null : (cadence % 1) * 128)),
        ]
      : []),
    ...(has('powerW') ? [field(7, 'uint16', ({ powerW }) => powerW)] : []),
    field(13, 'sint8', ({ temperatureC }) => temperatureC),
  ];
}

/**
 * A rest has a null stroke, which `&&` passes on as the missing value for strokes, speed and
 * style, and its last field is 0. Freestyle keeps its code 0, because the test is on the stroke's
 * name. Speed is in millimetres a second: 25 m in 20000 ms gives 25 × 1e6 / 20000 = 1250.
 */
function lengthRows({ poolLengthM }: GeneratedActivity, length: PoolLength, index: number): FitRow[] {
  const { fromMs, toMs, stroke } = length;
  return [
    [254, 'uint16', index],
    [253, 'uint32', seconds(toMs)],
    [0, 'enum', EVENT_LENGTH],
    [1, 'enum', STOP],
    [2, 'uint32', seconds(fromMs)],
    [3, 'uint32', toMs - fromMs],
    [4, 'uint32', toMs - fromMs],
    [5, 'uint16', stroke && length.strokes],
    [6, 'uint16', stroke && ((poolLengthM ?? 0) * 1e6) / (toMs - fromMs)],
    [7, 'enum', stroke && strokes[stroke]],
    [12, 'enum', stroke ? 1 : 0],
  ];
}

/**
 * Holds the fields whose numbers are the same in laps and sessions. Durations are stored in
 * milliseconds and distance in centimetres, so 30.5 s becomes 30500. The timestamp is the end of
 * the span, and field 2 is its start.
 */
const spanRows = (index: number, fromMs: number, toMs: number, event: number, totals: Totals): FitRow[] => [
  [254, 'uint16', index],
  [253, 'uint32', seconds(toMs)],
  [0, 'enum', event],
  [1, 'enum', STOP],
  [2, 'uint32', seconds(fromMs)],
  [7, 'uint32', totals.elapsedS * 1000],
  [8, 'uint32', totals.timerS * 1000],
  [9, 'uint32', totals.distanceM * 100],
  [11, 'uint16', totals.energyKcal],
];

/** Laps and sessions use different field numbers: the figures start at `first`, the speeds at `firstSpeed`. */
const figureRows = (totals: Totals, first: number, firstSpeed: number): FitRow[] => [
  [first, 'uint8', totals.avgHr],
  [first + 1, 'uint8', totals.maxHr],
  [first + 2, 'uint8', totals.avgCadence],
  [first + 3, 'uint8', totals.maxCadence],
  [first + 4, 'uint16', totals.avgPower],
  [first + 5, 'uint16', totals.maxPower],
  [first + 6, 'uint16', totals.maxAltitudeM === null ? null : totals.ascentM],
  [first + 7, 'uint16', totals.maxAltitudeM === null ? null : totals.descentM],
  [firstSpeed, 'uint32', totals.avgSpeedMs * 1000],
  [firstSpeed + 1, 'uint32', totals.maxSpeedMs * 1000],
];
