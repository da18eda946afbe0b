import { either } from '../../base/language.ts';
import type { WorkoutSchema, WorkoutStep } from '../../library/workouts/workoutSchema.ts';
import { addLights, guidanceSites, type LightChoices } from './lights.ts';
import { CALL_LOAD_STEP, callSites } from './program.ts';
import { withRuleId } from './ruleIds.ts';

/** A workout on its way to the program that guides through it on the watch. */

/** Plain letters: the watch shows no others in a step's text. */
export const PHASE_WORD: Record<string, string> = {
  warmup: either('Warm up', 'Echauffement'),
  interval: either('Interval', 'Intervalle'),
  recovery: either('Recovery', 'Recuperation'),
  rest: either('Rest', 'Repos'),
  cooldown: either('Cool down', 'Retour au calme'),
};

export const capitalised = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);

/** The steps as the program runs them, with every repeat written out; one that never ends is left out. */
export function stepSequence({ steps = [] }: WorkoutSchema): WorkoutStep[] {
  const whole: WorkoutStep[] = [];
  let block: { times: number; steps: WorkoutStep[] } | null = null;
  for (const step of steps) {
    const { typeName, value = 1 } = step.type;
    if (typeName === 'repeatStart') block = { times: Number(value), steps: [] };
    else if (typeName === 'repeatEnd') {
      for (let time = 1; block && time <= block.times; time++) whole.push(...block.steps);
      block = null;
    } else (block?.steps ?? whole).push(step);
  }
  return whole;
}

export function lightChoices(workout: WorkoutSchema): LightChoices {
  const steps = stepSequence(workout);
  const indicesOf = (isChosen: (step: WorkoutStep) => boolean) =>
    steps.flatMap((step, i) => (isChosen(step) ? [i] : []));
  const onStepStart = indicesOf(({ notify }) => notify?.light !== false);
  return {
    onStepStart,
    onLimits: indicesOf(
      ({ notify, target }) => notify?.limitLight === true && (target?.targetName ?? 'none') !== 'none',
    ),
    onFinish: onStepStart.length > 0,
    expectedTotal: steps.length,
  };
}

/** The program with the workout's lights, or as it came when it can't have them. */
export function withLights(
  program: Uint8Array,
  workout: WorkoutSchema,
): [program: Uint8Array, added: number] {
  try {
    return addLights(program, lightChoices(workout));
  } catch {
    return [program, 0];
  }
}

/** Why the watch can't be guided by the program; none for one that leads through the workout. */
export function programProblem(program: Uint8Array, workout?: WorkoutSchema): string | null {
  if (!isGuided(program)) {
    return either(
      'This is not the program of a guided workout. Compile the workout itself, and bring what comes of it.',
      'Ce n’est pas le programme d’une séance guidée. Compilez la séance elle-même et rapportez le résultat.',
    );
  }
  const [led, planned] = [stepsLed(program), workout && stepSequence(workout).length];
  if (led === null || planned === undefined || led === planned) return null;
  return either(
    `This program leads through ${led} steps, but the workout has ${planned}. Compile the workout again.`,
    `Ce programme guide sur ${led} étapes, mais la séance en a ${planned}. Compilez à nouveau la séance.`,
  );
}

/** It has a place for its id, and loads steps; code that can't be read to its end may do so, too. */
function isGuided(program: Uint8Array): boolean {
  try {
    withRuleId(program, 1);
  } catch {
    return false;
  }
  try {
    return callSites(program, CALL_LOAD_STEP).length > 0;
  } catch {
    return true;
  }
}

function stepsLed(program: Uint8Array): number | null {
  try {
    return guidanceSites(program).total;
  } catch {
    return null;
  }
}

/** Every step says something on the watch. */
export const withDefaultLabels = (workout: WorkoutSchema): WorkoutSchema => ({
  ...workout,
  steps: workout.steps.map((step) => {
    const { typeName = '' } = step.type;
    if (step.text?.trim() || typeName === 'repeatStart' || typeName === 'repeatEnd') return step;
    const { notify, ...rest } = step;
    const text = PHASE_WORD[typeName] ?? (capitalised(typeName) || 'Step');
    return { ...rest, text, ...(notify && { notify }) };
  }),
});

const PER_MINUTE = 1 / 60;

/** From the editor's units to those of the compiler site: beats, turns and metres a second, seconds a metre. */
const SI_FACTOR: Record<string, number> = {
  hr: PER_MINUTE,
  cadence: PER_MINUTE,
  speed: 1 / 3.6,
  pace: 0.06,
};

/** Joules, and beats a second. */
const SI_DURATION_FACTOR: Record<string, number> = {
  energy: 4184,
  hr_above: PER_MINUTE,
  hr_below: PER_MINUTE,
};

export const withSiUnits = (workout: WorkoutSchema): WorkoutSchema => ({
  ...workout,
  steps: workout.steps.map(({ ...step }) => {
    const { target, duration } = step;
    const targetFactor = SI_FACTOR[target?.targetName ?? ''];
    if (target?.valueRange && targetFactor) {
      const { min, max } = target.valueRange;
      step.target = { ...target, valueRange: { min: min * targetFactor, max: max * targetFactor } };
    }
    const durationFactor = SI_DURATION_FACTOR[duration?.durationName ?? ''];
    if (duration && durationFactor) step.duration = { ...duration, value: duration.value * durationFactor };
    return step;
  }),
});
