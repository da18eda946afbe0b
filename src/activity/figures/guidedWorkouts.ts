/*
 * Reads structured workouts in two ways. workoutBlocks flattens a planned workout, with its nested
 * repeats, into stretches of power along a clock that starts at 0; workoutLines sums up the steps
 * that a recording ran through in one line of text for each workout. Planned steps whose target
 * can't be turned into watts give no block but still take up their time.
 */
import { fmtClock, wholeNumber, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { ActivityStreams, WorkoutStepStart } from '../streams/activityStreams.ts';

/** A part of a planned workout: its start and end in seconds, and the power to hold at each. */
export interface PowerBlock {
  t0: number;
  t1: number;
  /**
   * lo belongs to t0 and hi to t1, so in a falling ramp lo is the larger.
   */
  lo: number;
  hi: number;
}

/** A workout as the training-log service describes it. */
export interface WorkoutDoc {
  steps?: WorkoutDocStep[] | null;
}

interface WorkoutDocStep {
  reps?: number | null;
  steps?: WorkoutDocStep[] | null;
  /** Seconds. */
  duration?: number | null;
  /**
   * Whether the power changes from the target's start to its end. Otherwise these two are the limits of a steady
   * effort.
   */
  ramp?: boolean | null;
  power?: PowerTarget | null;
  /** The target converted to watts by the service, which knows the athlete's zones. */
  _power?: PowerTarget | null;
}

interface PowerTarget {
  value?: number | null;
  start?: number | null;
  end?: number | null;
  units?: string | null;
}

export function workoutBlocks(doc: WorkoutDoc, ftp: number | null): PowerBlock[] {
  const blocks: PowerBlock[] = [];
  let clock = 0;
  const walk = (steps: WorkoutDocStep[]) => {
    for (const step of steps) {
      // Each round calls walk again and so moves the shared clock on; repeats may hold further
      // repeats.
      if (step.reps && step.steps) {
        for (let round = 0; round < step.reps; round++) walk(step.steps);
        continue;
      }
      const duration = step.duration ?? 0;
      if (!(duration > 0)) continue;
      // The service's own figures go first. They are already in watts, whatever units they carry.
      const { value, start, end, units } = step._power ? { ...step._power, units: 'w' } : (step.power ?? {});
      const first = watts(start ?? value, units, ftp);
      const last = watts(end ?? value, units, ftp);
      // If only one end is known, it serves for both.
      const lo = first ?? last;
      const hi = last ?? lo;
      if (lo !== null && hi !== null) {
        // A steady step without a value of its own holds the middle: 90 to 100% of 200 W gives 190
        // W.
        const steady = watts(value, units, ftp) ?? (lo + hi) / 2;
        const power = step.ramp ? { lo, hi } : { lo: steady, hi: steady };
        blocks.push({ t0: clock, t1: clock + duration, ...power });
      }
      clock += duration;
    }
  };
  walk(doc.steps ?? []);
  return blocks;
}

function watts(
  value: number | null | undefined,
  units: string | null | undefined,
  ftp: number | null,
): number | null {
  if (value === null || value === undefined) return null;
  if (units === 'w' || units === 'W' || units === 'watts') return value;
  // Without units the number is a percentage of FTP: 120 at an FTP of 200 gives 240 W. Other units
  // give null.
  return (units ?? '%ftp') === '%ftp' && ftp ? (ftp * value) / 100 : null;
}

export interface GuidedWorkoutLine {
  start_s: number;
  text: string;
}

/** One line for each guided workout. */
export function workoutLines(streams: ActivityStreams | null): GuidedWorkoutLine[] {
  const workouts: WorkoutStepStart[][] = [];
  for (const step of streams?.workout_steps ?? []) {
    const current = workouts.at(-1);
    // Only neighbouring steps are joined, so the steps of a workout must follow one another.
    if (current?.[0]?.workout === step.workout) current.push(step);
    else workouts.push([step]);
  }
  return workouts.map((steps) => {
    const { start_s } = steps[0]!;
    return {
      start_s,
      text: either(
        `Guided workout at ${fmtClock(start_s)}: ${steps.map(stepText).join(', ')}`,
        `Séance guidée à ${fmtClock(start_s)} : ${steps.map(stepText).join(', ')}`,
      ),
    };
  });
}

const PREFIXES: Record<string, string> = {
  rest: either('rest ', 'repos '),
  warmup: either('warm up ', 'échauffement '),
  cooldown: either('cool down ', 'retour au calme '),
};

const stepText = (step: WorkoutStepStart): string =>
  (PREFIXES[step.intensity ?? ''] ?? '') + lengthText(step);

function lengthText({ ends_on, value }: WorkoutStepStart): string {
  if (ends_on === 'distance' && value) return `${written(value)} m`;
  // 30 gives "30 s", 600 gives "10:00".
  if (ends_on === 'time' && value) return value < 60 ? `${wholeNumber(value)} s` : fmtClock(value);
  return ends_on === 'lap' ? either('until Lap', 'jusqu’à la touche Lap') : either('step', 'étape');
}
