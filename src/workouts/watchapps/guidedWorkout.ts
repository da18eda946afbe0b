import { either } from '../../base/language.ts';
import { expandRepeats, type WorkoutSchema, type WorkoutStep } from '../../library/workouts/workoutSchema.ts';
import { addLights, guidanceSites, type LightChoices } from './lights.ts';
import { CALL_LOAD_STEP, callSites } from './program.ts';
import { withRuleId } from './ruleIds.ts';

/** The program that guides through a workout on the watch. */

/** Returns the steps in the order in which the program runs them. */
export const stepSequence = ({ steps = [] }: WorkoutSchema): WorkoutStep[] => expandRepeats(steps);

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

/** Returns the program with the workout's lights, or unchanged when it can't have them. */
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

/**
 * Returns why the program can't guide through the workout, or null when it can. `planned` is the number of steps that
 * it should have.
 */
export function programProblem(program: Uint8Array, planned?: number): string | null {
  if (!isGuided(program)) {
    return either(
      'This is not the program of a guided workout. Compile the workout itself, and bring back the result.',
      'Ce n’est pas le programme d’une séance guidée. Compilez la séance elle-même et rapportez le résultat.',
    );
  }
  const led = stepsLed(program);
  if (led === null || planned === undefined || led === planned) return null;
  return either(
    `This program has ${led} steps, but the workout has ${planned}. Compile the workout again.`,
    `Ce programme a ${led} étapes, mais la séance en a ${planned}. Compilez à nouveau la séance.`,
  );
}

/** A guided program has a place for its id, and loads steps. If the code can't be read to its end, it may do so too. */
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
