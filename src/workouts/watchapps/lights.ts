import { concat, le16, sameBytes, u16, viewOf } from '../../base/bytes.ts';
import {
  ADD,
  CALL_BEEP,
  CALL_GUIDANCE_DISPLAY,
  CALL_LIGHT,
  CALL_LOAD_STEP,
  type CodeInstruction,
  callBytes,
  callSites,
  EITHER,
  EQUAL,
  instructions,
  isCall,
  JUMP_IF_NOT,
  jumpTargets,
  PUSH,
  READ_SLOT,
  splice,
  WRITE_SLOT,
} from './program.ts';

/** Adds backlight flashes to the compiled programs of guided workouts. */

/** Steps are counted from 0, in the order in which they run. */
export interface LightChoices {
  onStepStart: readonly number[];
  /** Steps in which the alarm outside the target also flashes the light. */
  onLimits: readonly number[];
  onFinish: boolean;
  expectedTotal?: number;
}

export interface GuidanceSites {
  /** The slot in which the program counts its steps. */
  slot: number;
  total: number;
  stepStart: number;
  finish: number;
  /** Null in a program without an alarm. */
  limits: number | null;
  jumpTargets: ReadonlySet<number>;
}

function float32(value: number): Uint8Array {
  const bytes = new Uint8Array(4);
  new DataView(bytes.buffer).setFloat32(0, value, true);
  return bytes;
}

const readFloat32 = (bytes: Uint8Array, at: number) => viewOf(bytes).getFloat32(at, true);

/** Returns code that turns on the light during the given steps. `total` is the number of all steps. */
export function lightIfStep(slot: number, steps: readonly number[], total: number): Uint8Array {
  const chosen = [...new Set(steps)].sort((a, b) => a - b);
  const light = callBytes(CALL_LIGHT);
  if (!chosen.length) return new Uint8Array();
  if (chosen.length === total && chosen.every((step, i) => step === i)) return Uint8Array.from(light);
  const tests = chosen.map((step, i) =>
    concat([READ_SLOT, ...le16(slot), PUSH], float32(step), [EQUAL], i ? [EITHER] : []),
  );
  const skip = [JUMP_IF_NOT, ...le16(3 + light.length)];
  return concat(...tests, skip, light);
}

const unknownTemplate = () => new Error('not the guided-workout template this code knows');

/**
 * Finds the places where code can be added to a program. Throws unless it is made from the compiler's template for
 * guided workouts.
 */
export function guidanceSites(program: Uint8Array): GuidanceSites {
  const code = instructions(program);
  const loads = code.flatMap((step, i) => {
    const [counter, count] = [code[i - 2], code[i - 1]];
    const isLoad = isCall(step, CALL_LOAD_STEP) && counter?.op === READ_SLOT && count?.op === PUSH;
    return isLoad ? [{ pc: step.pc, slot: u16(counter.raw, 1), total: readFloat32(count.raw, 1) }] : [];
  });
  const displays = code.filter((step) => isCall(step, CALL_GUIDANCE_DISPLAY));
  const beeps = code.filter((step) => isCall(step, CALL_BEEP));
  const [load] = loads;
  if (!load || loads.length > 1 || displays.length !== 2 || beeps.length > 1) throw unknownTemplate();

  const { slot, total } = load;
  if (!countsStepsIn(slot, code)) throw new Error('step counter slot not recognised');
  const atStart = displays.find(({ pc }) => pc > load.pc);
  const atFinish = displays.find((display) => display !== atStart);
  if (!atStart || !atFinish || !Number.isInteger(total)) {
    throw new Error('guidance display calls not where expected');
  }
  return {
    slot,
    total,
    stepStart: atStart.pc + atStart.raw.length,
    finish: atFinish.pc + atFinish.raw.length,
    limits: beeps[0]?.pc ?? null,
    jumpTargets: jumpTargets(code),
  };
}

/** Whether the program adds 1 to the slot somewhere. */
function countsStepsIn(slot: number, code: readonly CodeInstruction[]): boolean {
  const counting = concat([READ_SLOT, ...le16(slot), PUSH], float32(1), [ADD, WRITE_SLOT, ...le16(slot)]);
  return code.some((_, i) => sameBytes(concat(...code.slice(i, i + 4).map(({ raw }) => raw)), counting));
}

/** Returns the program with lights, and in how many places one was added: 0 when it already had lights. */
export function addLights(program: Uint8Array, choices: LightChoices): [program: Uint8Array, added: number] {
  if (callSites(program, CALL_LIGHT).length) return [program, 0];
  const { onStepStart, onLimits, onFinish, expectedTotal } = choices;
  const sites = guidanceSites(program);
  const { slot, total, limits } = sites;
  if (expectedTotal !== undefined && expectedTotal !== total) {
    throw new Error(`workout has ${expectedTotal} steps, binary runs ${total}`);
  }
  if (onLimits.length && limits === null) throw new Error('no out-of-limits alarm in this binary');

  const insertions = [
    { at: sites.stepStart, bytes: lightIfStep(slot, onStepStart, total) },
    { at: sites.finish, bytes: onFinish ? Uint8Array.from(callBytes(CALL_LIGHT)) : new Uint8Array() },
    { at: limits ?? 0, bytes: lightIfStep(slot, onLimits, total) },
  ].filter(({ bytes }) => bytes.length > 0);
  const astray = insertions.find(({ at }) => sites.jumpTargets.has(at));
  if (astray) throw new Error(`insertion point code+${astray.at} is a jump target`);
  // Insert from the end backwards, so that earlier positions stay valid.
  const lit = insertions
    .sort((a, b) => b.at - a.at)
    .reduce((soFar, { at, bytes }) => splice(soFar, at, 0, bytes), program);
  return [lit, insertions.length];
}
