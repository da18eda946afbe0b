import { concat, le16, le32, u16, viewOf } from '../../base/bytes.ts';
import { f32, textBytes, textZ } from './byteParts.ts';

/** Builds and reads programs that a watch runs as apps, in the form that a compiler produces. */

const TABLE_AT = 28;
const NAMES_AT = 50;

/** The rule's ID is in the header, and again in its name, the first text of the program. */
export function ruleProgram(
  code: readonly number[],
  ruleId: number,
  texts: readonly string[] = [],
): Uint8Array {
  const names = concat(...[`rule${ruleId}`, ...texts].map(textZ));
  const even = code.length % 2 ? [...code, 0] : code;
  return concat(
    textZ('IAMRULE'),
    new Uint8Array(12),
    le32(ruleId),
    le32(TABLE_AT),
    le32(0),
    le16(1),
    new Uint8Array(12).fill(0x11),
    le16(0xffee),
    le16(names.length),
    names,
    le16(even.length),
    even,
  );
}

const call = (id: number) => [33, ...le16(id), 0, 0, 0, 0];
const read = (slot: number) => [20, ...le16(slot)];
const push = (value: number) => [144, ...f32(value)];

const SLOT = 5;
const [BEEP, DISPLAY, LOAD_STEP] = [27, 39, 41];

/** A program that leads through this many steps, shows what to do in each, and beeps when a target is missed. */
export function guidedProgram(steps: number, ruleId: number, stepTexts: readonly string[] = []): Uint8Array {
  const body = [
    ...read(SLOT),
    ...push(steps),
    ...call(LOAD_STEP),
    ...call(DISPLAY),
    ...read(SLOT),
    ...push(1),
    1,
    ...[21, ...le16(SLOT)],
    ...[22, ...le16(10)],
    ...call(BEEP),
    ...read(SLOT),
  ];
  const code = [...read(SLOT), 22, ...le16(3 + body.length), ...body, ...call(DISPLAY), 31];
  return ruleProgram(code, ruleId, stepTexts);
}

/** The texts that a guided workout shows in its steps. */
export function stepTextsIn(program: Uint8Array): string[] {
  const end = NAMES_AT + u16(program, NAMES_AT - 2);
  const [, ...stepTexts] = new TextDecoder().decode(program.subarray(NAMES_AT, end)).split('\0');
  return stepTexts.slice(0, -1);
}

export interface RuleFacts {
  ruleId: number;
  /** Null in an app that isn't a guided workout. */
  steps: number | null;
}

/** Reads a program as the watch does. Null if the watch can't run it. */
export function readRule(program: Uint8Array): RuleFacts | null {
  const view = viewOf(program);
  const spelled = textBytes('IAMRULE');
  if (program.length < TABLE_AT || !spelled.every((byte, i) => program[i] === byte)) return null;
  // The step's number and the count of steps are pushed before the call that loads the step.
  const load = call(LOAD_STEP);
  for (let at = TABLE_AT; at + load.length <= program.length; at++) {
    if (!load.every((byte, i) => program[at + i] === byte)) continue;
    return { ruleId: view.getUint32(20, true), steps: view.getFloat32(at - 4, true) };
  }
  return { ruleId: view.getUint32(20, true), steps: null };
}
