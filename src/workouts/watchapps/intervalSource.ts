/*
 * Unrolls a workout's repeats into a flat list of numbered phases, then writes program text from
 * that list in up to three parts. The first part moves PHASE onwards, the second shows what is
 * left of the current phase, and the third, present only if a phase has a band, sounds the alarm.
 * The order matters: the later parts read the PHASE that the first has just set. Between runs, the
 * program's variables hold the phase, the counter and lap at its start, and whether the alarm has
 * sounded.
 */
import {
  type ByTarget,
  expandRepeats,
  type WorkoutSchema,
  type WorkoutStep,
} from '../../library/workouts/workoutSchema.ts';
import { capitalised, limitsOnWatch } from './watchSource.ts';

/**
 * Writes an interval timer in the watch's app language. The watch runs the program again and again, and the program
 * counts from one step to the next.
 */

interface Measure {
  counter: string;
  suffix: string;
}

const MEASURES: Record<string, Measure> = {
  time: { counter: 'SUUNTO_DURATION', suffix: 's' },
  distance: { counter: 'SUUNTO_DISTANCE', suffix: 'm' },
  ascent: { counter: 'SUUNTO_ASCENT', suffix: 'm+' },
};

const LABELS: Record<string, string> = {
  warmup: 'Warm',
  interval: 'Fast',
  recovery: 'Rec',
  cooldown: 'Cool',
};

/**
 * A null, like a target that isn't listed, leaves the step without a band: it is still timed, but
 * has no alarm.
 */
const LIVE_VALUES: ByTarget<string | null> = {
  hr: 'SUUNTO_HR',
  pace: 'SUUNTO_PACE',
  speed: 'SUUNTO_SPEED',
  vertical_speed: 'SUUNTO_VERTICAL_SPD',
  power: 'SUUNTO_BIKE_POWER',
  cadence: null,
};

/** One step of the timer, counted from 1. */
interface Phase {
  /**
   * Also the value of PHASE while the step runs. One more than the last number means that the
   * workout is done.
   */
  number: number;
  label: string;
  /** Null for a step that ends with the Lap button. */
  measure: Measure | null;
  value: number;
  /** The value to watch. The timer beeps outside its limits. */
  band: { live: string; min: number; max: number } | null;
  /**
   * Both concern the signal when this step begins. The alarm outside the band beeps whatever is
   * set here.
   */
  beeps: boolean;
  lights: boolean;
}

/**
 * Checks the marks before expanding them, because the flat list no longer shows how they were
 * nested. A repeat that is still open at the end is accepted.
 */
function expandSteps({ steps }: WorkoutSchema): WorkoutStep[] {
  let isOpen = false;
  for (const { typeName } of steps.map(({ type }) => type)) {
    if (typeName === 'repeatStart' && isOpen) throw new Error("nested repeat blocks aren't supported");
    if (typeName === 'repeatEnd' && !isOpen) throw new Error('repeatEnd without a matching repeatStart');
    isOpen = typeName === 'repeatStart' || (isOpen && typeName !== 'repeatEnd');
  }
  // A missing count is read as 0, and such a repeat adds no phases.
  return expandRepeats(steps, (count = 0) => count);
}

function toPhase({ type, duration, target, notify }: WorkoutStep, index: number): Phase {
  const { durationName = '', value = 0 } = duration ?? {};
  const measure = MEASURES[durationName] ?? null;
  // Only a lap step may go without a measure. Other unlisted durations, or none at all, would
  // leave the program with no condition to end the step.
  if (!measure && durationName !== 'lap')
    throw new Error(`an interval app can't count ${durationName} steps`);
  const live = LIVE_VALUES[target?.targetName ?? ''];
  return {
    number: index + 1,
    label: LABELS[type.typeName] ?? capitalised(type.typeName.slice(0, 4)),
    measure,
    value,
    band: live && target?.valueRange ? { live, ...limitsOnWatch(target.valueRange) } : null,
    beeps: notify?.beep !== false,
    lights: notify?.light !== false,
  };
}

/** Returns the program's text, and the variables that the request has to declare. */
export function generateSource(workout: WorkoutSchema): [source: string, variables: string[]] {
  const phases = expandSteps(workout).map(toPhase);
  if (!phases.length) throw new Error('workout has no real steps');
  const hasBands = phases.some(({ band }) => band);
  const lines = [
    ...phaseChanges(phases),
    '',
    ...display(phases),
    ...(hasBands ? ['', ...alarm(phases)] : []),
  ];
  return [
    `${lines.join('\n')}\n`,
    ['PHASE', 'START_COUNTER', 'CURRENT_LAP_NUMBER', ...(hasBands ? ['OUT_OF_RANGE'] : [])],
  ];
}

const indented = (lines: readonly string[], tabs = 1) => lines.map((line) => '\t'.repeat(tabs) + line);
const when = (isSo: unknown, ...lines: string[]) => (isSo ? lines : []);

const counted = ({ counter }: Measure) => `(${counter} - START_COUNTER)`;

/**
 * The first run finds PHASE at 0 and only sets up phase 1. Later runs go through a single else-if
 * chain, so one run moves on by one phase at most. As numbers start at 1 and indices at 0,
 * `phases[phase.number]` is the following phase, or undefined after the last. If the first step
 * ends with the Lap button, its START_COUNTER isn't used.
 */
function phaseChanges(phases: readonly Phase[]): string[] {
  return [
    'if (PHASE <= 0) {',
    ...indented([
      'PHASE = 1;',
      `START_COUNTER = ${phases[0]?.measure?.counter ?? 'SUUNTO_DURATION'};`,
      'CURRENT_LAP_NUMBER = SUUNTO_LAP_NUMBER;',
    ]),
    '} else {',
    ...indented([...phases.flatMap((phase) => phaseEnd(phase, phases[phase.number])), '}']),
    '}',
  ];
}

/**
 * Writes one link of the chain, whose last brace `phaseChanges` adds. A second step of 400 m gives
 * `} else if (PHASE == 2 && (SUUNTO_DISTANCE - START_COUNTER) >= 400) {`. START_COUNTER is then
 * taken from the next step's counter, which may be a different one. With no next step, the beep
 * and light still mark the finish.
 */
function phaseEnd({ number, measure, value }: Phase, next: Phase | undefined): string[] {
  const isOver = measure ? `${counted(measure)} >= ${value}` : 'SUUNTO_LAP_NUMBER > CURRENT_LAP_NUMBER';
  return [
    `${number > 1 ? '} else ' : ''}if (PHASE == ${number} && ${isOver}) {`,
    ...indented([
      `PHASE = ${number + 1};`,
      ...when(next?.measure, `START_COUNTER = ${next?.measure?.counter};`),
      'CURRENT_LAP_NUMBER = SUUNTO_LAP_NUMBER;',
      ...when(next?.beeps !== false, 'Suunto.alarmBeep();'),
      ...when(next?.lights !== false, 'Suunto.light();'),
    ]),
  ];
}

/** Writes a part of the program that differs for each phase, and before and after them. */
const byPhase = (
  phases: readonly Phase[],
  before: readonly string[],
  during: (phase: Phase) => readonly string[],
  after: readonly string[],
): string[] => [
  'if (PHASE < 1) {',
  ...indented(before),
  ...phases.flatMap((phase) => [`} else if (PHASE == ${phase.number}) {`, ...indented(during(phase))]),
  '} else {',
  ...indented(after),
  '}',
];

/**
 * Counts down: 150 m into a step of 400 m, RESULT is 400 - 150 = 250, with the suffix "m". A lap
 * step has nothing to count down and shows the laps since its start.
 */
const display = (phases: readonly Phase[]) =>
  byPhase(
    phases,
    ['prefix = "";', 'RESULT = 0;'],
    ({ label, measure, value }) => [
      `prefix = "${label}";`,
      `postfix = "${measure?.suffix ?? ''}";`,
      `RESULT = ${measure ? `${value} - ${counted(measure)}` : 'SUUNTO_LAP_NUMBER - CURRENT_LAP_NUMBER'};`,
    ],
    ['prefix = "Done";', 'postfix = "";', 'RESULT = 0;'],
  );

const IN_RANGE = 'OUT_OF_RANGE = 0;';

/**
 * Beeps once each time the value leaves the band, not on every run. With limits of 120 and 140,
 * readings of 145, 150, 130 and 145 beep at the first and the last, because 130 clears
 * OUT_OF_RANGE. Readings equal to a limit count as inside.
 */
const alarm = (phases: readonly Phase[]) =>
  byPhase(
    phases,
    [IN_RANGE],
    ({ band }) =>
      band
        ? [
            `if (${band.live} < ${band.min} || ${band.live} > ${band.max}) {`,
            ...indented([
              'if (OUT_OF_RANGE == 0) {',
              ...indented(['Suunto.alarmBeep();', 'OUT_OF_RANGE = 1;']),
              '}',
            ]),
            '} else {',
            ...indented([IN_RANGE]),
            '}',
          ]
        : [IN_RANGE],
    [IN_RANGE],
  );

/** Returns the text that the compiler site accepts. */
export const buildCompileRequest = (source: string, variables: readonly string[]): string =>
  `/***HEADER***/\n${variables.map((name) => `${name} = 0`).join('\n')}\n/***ENDHEADER***/\n${source}`;
