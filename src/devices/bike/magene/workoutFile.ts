import { concat, le16, le32 } from '../../../base/bytes.ts';
import { wholeNumber } from '../../../base/figures.ts';
import { either } from '../../../base/language.ts';
import { fitCrc } from '../../../library/formats/fitBytes.ts';
import { targetsOf, type WorkoutSchema, type WorkoutStep } from '../../../library/workouts/workoutSchema.ts';
import { flatSteps, INTENSITIES, intensityOf, stepEndingBy } from '../workoutSteps.ts';
import { withMagene } from './device.ts';
import { type MageneTransferResult, packets, sendFile, stamp } from './fileTransfer.ts';
import { pbInt32, pbMsg, pbSint32 } from './protobuf.ts';
import { readProfile } from './riderProfile.ts';

export interface MageneInterval {
  seconds: number;
  /** 0 work, 1 recovery, 2 warm-up, 3 cool-down */
  intensity: number;
  /** Watts; 0 for none. */
  power: number;
  /** Revolutions per minute; 0 for none. */
  cadence: number;
}

/**
 * Converts a planned workout. On the C406, a step always ends by time, and its
 * targets are a single power and cadence.
 */
export function toIntervals(schema: WorkoutSchema): MageneInterval[] {
  const intervals = flatSteps(schema).map(toInterval);
  if (!intervals.length)
    throw new Error(either('this workout has no steps', 'cette séance n’a aucune étape'));
  return intervals;
}

function toInterval(step: WorkoutStep): MageneInterval {
  const { durationName = 'time', value = 0 } = step.duration ?? {};
  if (durationName !== 'time') {
    throw new Error(
      either(
        `the C406 takes time-based steps only; this workout has ${stepEndingBy(durationName)}`,
        `le C406 ne prend que des étapes au temps ; cette séance a ${stepEndingBy(durationName)}`,
      ),
    );
  }
  const seconds = wholeNumber(value);
  if (!(seconds > 0)) throw new Error(either('a step has no duration', 'une étape n’a pas de durée'));
  return {
    seconds,
    intensity: INTENSITIES.indexOf(intensityOf(step)),
    power: targetValue(step, 'power'),
    cadence: targetValue(step, 'cadence'),
  };
}

/** The middle of the target, or the only limit of an open one. */
function targetValue(step: WorkoutStep, name: (typeof SUPPORTED)[number]): number {
  const { min, max } = targetsOf(step).find(({ targetName }) => targetName === name)?.valueRange ?? {
    min: 0,
  };
  return wholeNumber(min && max ? (min + max) / 2 : min || max || 0);
}

const SUPPORTED = ['power', 'cadence'] as const;

/** Whether some of the steps' targets can't be sent to the device. */
export const losesTargetsOnMagene = ({ steps }: WorkoutSchema): boolean =>
  steps.flatMap(targetsOf).some(({ targetName }) => !SUPPORTED.some((name) => name === targetName));

const WATTS = 1;
const [CADENCE, POWER] = [3, 4];
const LONG_STEP_S = 60;

const targetMsg = (kind: number, unit: number, value: number) =>
  pbMsg(2, [...pbInt32(1, kind), ...pbInt32(2, unit), ...pbSint32(3, value)]);

export function encodeWorkout(intervals: readonly MageneInterval[]): Uint8Array {
  const seconds = intervals.map((interval) => interval.seconds);
  const highest = (key: 'power' | 'cadence') => Math.max(...intervals.map((interval) => interval[key]));
  const header = [
    ...pbInt32(1, intervals.length),
    ...pbInt32(2, 1),
    ...pbInt32(3, Math.min(...seconds)),
    ...pbInt32(4, Math.max(...seconds)),
    ...[0, highest('power'), 0, highest('cadence'), 0, 0].flatMap((value, i) => pbSint32(5 + i, value)),
  ];
  const steps = intervals.map((interval) => {
    const isLong = Number(interval.seconds >= LONG_STEP_S);
    return pbMsg(2, [
      ...pbMsg(1, [...pbInt32(1, 1), ...pbInt32(2, interval.seconds), ...pbInt32(3, isLong)]),
      ...targetMsg(POWER, WATTS, interval.power),
      ...targetMsg(CADENCE, 0, interval.cadence),
      ...pbInt32(3, interval.intensity),
    ]);
  });
  return concat(pbMsg(1, header), ...steps);
}

const WINDOW_S = 30;

/** Estimates the training stress from the power over each half minute, compared with the rider's FTP. */
export function tss(intervals: readonly MageneInterval[], ftpWatts: number): number {
  const ftp = Math.trunc(ftpWatts);
  const watts = intervals.flatMap(({ seconds, power }) => new Array<number>(seconds).fill(power));
  // The device leaves out the first window.
  const windows = watts.length - WINDOW_S;
  if (!(ftp > 0) || windows <= 0) return 0;
  let inWindow = watts.slice(0, WINDOW_S).reduce((sum, power) => sum + power, 0);
  let sum = 0;
  for (let end = WINDOW_S; end < watts.length; end++) {
    inWindow += watts[end]! - watts[end - WINDOW_S]!;
    sum += (inWindow / WINDOW_S) ** 4;
  }
  const normalized = wholeNumber((sum / windows) ** 0.25 * 1e4) / 1e4;
  return (watts.length * normalized * (normalized / ftp)) / ftp / 36;
}

/** In bytes. */
export const LONGEST_NAME = 255;

/** The header that announces the workout. A name that is too long loses whole characters at its end. */
function workoutInfo(stress: number, totalSeconds: number, crc: number, name: string): Uint8Array {
  const room = new Uint8Array(LONGEST_NAME);
  const { written } = new TextEncoder().encodeInto(name, room);
  return concat(
    [0x40, 0x88],
    stamp(),
    le16(Math.ceil(stress * 10)),
    le32(totalSeconds),
    le16(crc),
    [written],
    room.subarray(0, written),
  );
}

/** Sends the workout to the C406. If the device can't follow it, this fails before anything is sent. */
export async function sendWorkout(
  address: string,
  schema: WorkoutSchema,
  name?: string,
): Promise<MageneTransferResult> {
  const intervals = toIntervals(schema);
  const file = encodeWorkout(intervals);
  const totalSeconds = intervals.reduce((sum, { seconds }) => sum + seconds, 0);
  return withMagene(address, async (mtu) => {
    const stress = tss(intervals, (await readProfile())?.ftp ?? 0);
    const header = workoutInfo(stress, totalSeconds, fitCrc(file), name || schema.name || 'Workout');
    return sendFile(header, packets(file, mtu));
  });
}
