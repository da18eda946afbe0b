import type { GeneratedActivity, Lap, PoolLength, Sample } from './activities.ts';
import { type FitField, startFitFile } from './fitFile.ts';
import { type Totals, totalsOf } from './totals.ts';

export interface FitMaker {
  manufacturer: number;
  product: number;
  serial: number;
}

const watch: FitMaker = { manufacturer: 23, product: 27, serial: 1234567 };

const FIT_EPOCH_MS = Date.UTC(1989, 11, 31);
const seconds = (ms: number) => Math.round((ms - FIT_EPOCH_MS) / 1000);
const semicircles = (degrees: number | null) => (degrees === null ? null : (degrees * 2 ** 31) / 180);
const times = (value: number | null, factor: number) => (value === null ? null : value * factor);

const [EVENT_TIMER, EVENT_SESSION, EVENT_LAP, EVENT_LENGTH] = [0, 8, 9, 28];
const [START, STOP, STOP_ALL] = [0, 1, 4];
const lapTriggers: Record<Lap['trigger'], number> = { manual: 0, distance: 2, end: 7 };
const strokes = { freestyle: 0, backstroke: 1, breaststroke: 2, butterfly: 3, drill: 4 };

/** The whole session as a FIT activity file. */
export function toFit(activity: GeneratedActivity, maker: FitMaker = watch): Uint8Array {
  const file = startFitFile();
  const { codes, startMs, endMs } = activity;

  file.message(
    0,
    [
      [0, 'enum'],
      [1, 'uint16'],
      [2, 'uint16'],
      [3, 'uint32z'],
      [4, 'uint32'],
    ],
    [4, maker.manufacturer, maker.product, maker.serial, seconds(startMs)],
  );
  const event = (ms: number, type: number) =>
    file.message(
      21,
      [
        [253, 'uint32'],
        [0, 'enum'],
        [1, 'enum'],
      ],
      [seconds(ms), EVENT_TIMER, type],
    );
  file.message(
    12,
    [
      [0, 'enum'],
      [1, 'enum'],
      [3, 'string'],
    ],
    [codes.fitSport, codes.fitSubSport, codes.name],
  );

  event(startMs, START);
  const fields = recordFields(activity);
  let pause = 0;
  for (const sample of activity.samples) {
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
    file.message(101, lengthFields, lengthValues(activity, length, index));
  });
  activity.laps.forEach((lap, index) => {
    const totals = totalsOf(activity, lap.fromMs, lap.toMs);
    file.message(
      19,
      [...spanFields, ...lapFields],
      [
        ...spanValues(index, lap.fromMs, lap.toMs, EVENT_LAP, totals),
        ...figures(totals),
        lapTriggers[lap.trigger],
      ],
    );
  });
  const totals = totalsOf(activity);
  const active = activity.lengths.filter(({ stroke }) => stroke).length;
  file.message(
    18,
    [...spanFields, ...sessionFields],
    [
      ...spanValues(0, startMs, endMs, EVENT_SESSION, totals),
      ...figures(totals),
      codes.fitSport,
      codes.fitSubSport,
      activity.laps.length,
      times(activity.poolLengthM, 100),
      activity.poolLengthM === null ? null : active,
      activity.samples.reduce((sum, { temperatureC }) => sum + temperatureC, 0) / activity.samples.length,
      activity.samples.reduce((best, { temperatureC }) => Math.max(best, temperatureC), -50),
    ],
  );
  file.message(
    34,
    [
      [253, 'uint32'],
      [0, 'uint32'],
      [1, 'uint16'],
      [2, 'enum'],
      [3, 'enum'],
      [4, 'enum'],
    ],
    [seconds(endMs), totals.timerS * 1000, 1, 0, 26, STOP],
  );
  return file.finish();
}

/** Only the channels that this activity has. */
function recordFields({ samples }: GeneratedActivity) {
  const has = (key: keyof Sample) => samples.some((sample) => sample[key] !== null);
  const field = (number: number, type: FitField[1], read: (sample: Sample) => number | null) => ({
    field: [number, type] as FitField,
    read,
  });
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

const lengthFields: readonly FitField[] = [
  [254, 'uint16'],
  [253, 'uint32'],
  [0, 'enum'],
  [1, 'enum'],
  [2, 'uint32'],
  [3, 'uint32'],
  [4, 'uint32'],
  [5, 'uint16'],
  [6, 'uint16'],
  [7, 'enum'],
  [12, 'enum'],
];

function lengthValues({ poolLengthM }: GeneratedActivity, length: PoolLength, index: number) {
  const { fromMs, toMs, stroke } = length;
  return [
    index,
    seconds(toMs),
    EVENT_LENGTH,
    STOP,
    seconds(fromMs),
    toMs - fromMs,
    toMs - fromMs,
    stroke && length.strokes,
    stroke && ((poolLengthM ?? 0) * 1e6) / (toMs - fromMs),
    stroke && strokes[stroke],
    stroke ? 1 : 0,
  ];
}

const spanFields: readonly FitField[] = [
  [254, 'uint16'],
  [253, 'uint32'],
  [0, 'enum'],
  [1, 'enum'],
  [2, 'uint32'],
  [7, 'uint32'],
  [8, 'uint32'],
  [9, 'uint32'],
  [11, 'uint16'],
];

function spanValues(index: number, fromMs: number, toMs: number, event: number, totals: Totals) {
  return [
    index,
    seconds(toMs),
    event,
    STOP,
    seconds(fromMs),
    totals.elapsedS * 1000,
    totals.timerS * 1000,
    totals.distanceM * 100,
    totals.energyKcal,
  ];
}

/** Heart, cadence, power, climb and speed: laps and sessions number them differently. */
const figures = (totals: Totals) => [
  totals.avgHr,
  totals.maxHr,
  totals.avgCadence,
  totals.maxCadence,
  totals.avgPower,
  totals.maxPower,
  totals.maxAltitudeM === null ? null : totals.ascentM,
  totals.maxAltitudeM === null ? null : totals.descentM,
  totals.avgSpeedMs * 1000,
  totals.maxSpeedMs * 1000,
];

const lapFields: readonly FitField[] = [
  [15, 'uint8'],
  [16, 'uint8'],
  [17, 'uint8'],
  [18, 'uint8'],
  [19, 'uint16'],
  [20, 'uint16'],
  [21, 'uint16'],
  [22, 'uint16'],
  [110, 'uint32'],
  [111, 'uint32'],
  [24, 'enum'],
];

const sessionFields: readonly FitField[] = [
  [16, 'uint8'],
  [17, 'uint8'],
  [18, 'uint8'],
  [19, 'uint8'],
  [20, 'uint16'],
  [21, 'uint16'],
  [22, 'uint16'],
  [23, 'uint16'],
  [124, 'uint32'],
  [125, 'uint32'],
  [5, 'enum'],
  [6, 'enum'],
  [26, 'uint16'],
  [44, 'uint16'],
  [47, 'uint16'],
  [57, 'sint8'],
  [58, 'sint8'],
];
