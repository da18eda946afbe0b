import { concat, le16, le32 } from '../../../base/bytes.ts';
import { roundTo, wholeNumber } from '../../../base/figures.ts';
import { plainLatin } from '../../../base/letters.ts';
import { FIT_EPOCH_S, sealFit } from '../../../library/formats/fitBytes.ts';
import { isFit, walkFit } from '../../../library/formats/fitRecords.ts';
import { phone } from '../../../phone/phone.ts';
import { INTENSITIES, type Intensity } from '../workoutSteps.ts';

/** "ftp", "mhr" and "lthr" are percentages of the rider's limits, "speed" is in km/h, and "cadence" in rpm. */
export type BrytonUnit = 'ftp' | 'mhr' | 'lthr' | 'speed' | 'cadence';

export interface BrytonStep {
  /** Absent for an unknown code. */
  intensity?: Intensity;
  /** Seconds or metres. */
  duration: number;
  low: number;
  /** The same as `low` if absent. */
  high?: number;
}

/** A workout for the Aero 60. All steps share one kind of target and one kind of duration. */
export interface BrytonWorkout {
  name: string;
  unit: BrytonUnit;
  /** "range" if any step has a real range. The file doesn't store this: it follows from the bounds. */
  basedOn: 'range' | 'target';
  intervalMode: 'time' | 'distance';
  /** Seconds since the FIT epoch; now if absent. */
  timeCreated?: number;
  steps: BrytonStep[];
}

const PROFILE_VERSION = 2167;
const [FILE_ID, WORKOUT, WORKOUT_STEP] = [0, 26, 27];
const [ENUM, STRING, UINT16, UINT32] = [0, 7, 132, 134];
const [WORKOUT_FILE, DEVELOPMENT, CYCLING] = [5, 255, 2];
const NAME_SIZE = 16;
export const LONGEST_SHOWN_NAME = NAME_SIZE - 1;
const STEP_NAME = [...new TextEncoder().encode('Step Name'), 0];

const TARGET_TYPES: Record<BrytonUnit, number> = { speed: 0, cadence: 3, ftp: 245, lthr: 248, mhr: 249 };

/** Added to percentages, so that they can be distinguished from absolute values. */
const PERCENT = 100_000;

const unitFault = (unit: unknown) => new Error(`unknown unit ${unit}`);

/** Converts a target to the device's own form. */
export function targetToRaw(unit: BrytonUnit, value: number): number {
  if (!Object.hasOwn(TARGET_TYPES, unit)) throw unitFault(unit);
  // Millimetres per second, without decimals.
  if (unit === 'speed') return Math.trunc((value / 3.6) * 1000);
  return wholeNumber(value) + (unit === 'cadence' ? 0 : PERCENT);
}

export function rawToTarget(unit: BrytonUnit, raw: number): number {
  if (!Object.hasOwn(TARGET_TYPES, unit)) throw unitFault(unit);
  if (unit === 'speed') return roundTo((raw * 3.6) / 1000, 1);
  return unit === 'cadence' ? raw : raw - PERCENT;
}

type FieldForm = readonly [number: number, size: number, type: number];

const definition = (local: number, message: number, fields: readonly FieldForm[]) => [
  ...[0x40 | local, 0, 0],
  ...le16(message),
  fields.length,
  ...fields.flat(),
];

/** The part of a name that the device keeps. */
export const shownName = (name: string): string =>
  (plainLatin(name) || 'Workout').slice(0, LONGEST_SHOWN_NAME);

/** The records have the same order as in the device's own files. */
export function encodeBrytonWorkout({
  name,
  unit,
  intervalMode,
  timeCreated,
  steps,
}: BrytonWorkout): Uint8Array {
  const isByTime = intervalMode === 'time';
  const created = timeCreated ?? Math.floor(phone().clock.now() / 1000) - FIT_EPOCH_S;
  const letters = shownName(name);
  const nameField = Array.from({ length: NAME_SIZE }, (_, i) => letters.charCodeAt(i));
  const records = [
    definition(0, FILE_ID, [
      [0, 1, ENUM],
      [1, 2, UINT16],
      [4, 4, UINT32],
    ]),
    [0, WORKOUT_FILE, ...le16(DEVELOPMENT), ...le32(created)],
    definition(0, WORKOUT, [
      [8, NAME_SIZE, STRING],
      [6, 2, UINT16],
      [4, 1, ENUM],
    ]),
    definition(2, WORKOUT_STEP, [
      [0, STEP_NAME.length, STRING],
      [2, 4, UINT32],
      [4, 4, UINT32],
      [5, 4, UINT32],
      [6, 4, UINT32],
      [254, 2, UINT16],
      [1, 1, ENUM],
      [3, 1, ENUM],
      [7, 1, ENUM],
    ]),
    [0, ...nameField, ...le16(steps.length), CYCLING],
    ...steps.map(({ intensity = 'work', duration, low, high = low }, index) => [
      2,
      ...STEP_NAME,
      ...le32(wholeNumber(duration * (isByTime ? 1000 : 100))),
      ...le32(0),
      ...le32(targetToRaw(unit, low)),
      ...le32(targetToRaw(unit, high)),
      ...le16(index),
      isByTime ? 0 : 1,
      TARGET_TYPES[unit],
      INTENSITIES.indexOf(intensity),
    ]),
  ];
  return sealFit(concat(new Uint8Array(14), ...records, [0, 0]), PROFILE_VERSION);
}

export function decodeBrytonWorkout(bytes: Uint8Array): BrytonWorkout {
  if (!isFit(bytes)) throw new Error('not a FIT file');
  let name = '';
  let timeCreated: number | undefined;
  const raw: {
    index: number;
    durationType: number;
    duration: number;
    targetType: number;
    values: number[];
  }[] = [];
  const isWhole = walkFit(bytes, {
    [FILE_ID]: {
      fields: [4],
      read([created]) {
        timeCreated = created;
      },
    },
    [WORKOUT]: {
      fields: [],
      read(_, message) {
        name = message.text(8);
      },
    },
    [WORKOUT_STEP]: {
      fields: [254, 1, 2, 3, 5, 6, 7],
      read([index = 0, durationType = 0, duration = 0, targetType = 0, ...values]) {
        raw.push({ index, durationType, duration, targetType, values });
      },
    },
  });
  if (!isWhole) throw new Error('truncated message');
  const [first] = raw.sort((one, other) => one.index - other.index);
  if (!first) throw new Error('no steps');
  const unit = Object.entries(TARGET_TYPES).find(([, type]) => type === first.targetType)?.[0] as BrytonUnit;
  if (!unit) throw unitFault(first.targetType);
  const isByTime = first.durationType === 0;
  const steps = raw.map(({ duration, values: [low = 0, high = 0, intensity = 0] }) => ({
    intensity: INTENSITIES[intensity],
    duration: duration / (isByTime ? 1000 : 100),
    low: rawToTarget(unit, low),
    high: rawToTarget(unit, high),
  }));
  return {
    name,
    unit,
    basedOn: steps.some(({ low, high }) => low !== high) ? 'range' : 'target',
    intervalMode: isByTime ? 'time' : 'distance',
    timeCreated,
    steps,
  };
}
