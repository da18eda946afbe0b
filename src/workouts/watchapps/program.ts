import { concat, le16, sameBytes, u16, u32 } from '../../base/bytes.ts';
import { bodyOf, MAGIC } from './appsRegion.ts';

/**
 * A compiled watch program: tables that don't matter here, then the length of its code, then the code up to the last
 * byte. Jumps only go forward, by a number of bytes.
 */

export interface CodeLayout {
  /** The position of the code's length. */
  codeLenPos: number;
  code: number;
  codeLen: number;
}

export interface CodeInstruction {
  /** The offset from the start of the code. */
  pc: number;
  op: number;
  raw: Uint8Array;
}

export const READ_SLOT = 20;
export const WRITE_SLOT = 21;
export const JUMP_IF_NOT = 22;
const CALL = 33;
export const PUSH = 144;
export const ADD = 1;
export const EQUAL = 9;
export const EITHER = 12;
/** Makes the length of the code even. */
const FILLER = 0;
const END = 31;
const JUMPS = [13, 18, JUMP_IF_NOT];

const OPCODES_BY_LENGTH: Record<number, number[]> = {
  1: [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 14, 19, 24, 25, 31],
  2: [16],
  3: [13, 18, 20, 21, 22, 28, 80, 84, 85, 89],
  5: [27, 144],
  7: [33],
};
const LENGTHS = new Map(
  Object.entries(OPCODES_BY_LENGTH).flatMap(([length, ops]) => ops.map((op) => [op, Number(length)])),
);

const fail = (message: string): never => {
  throw new Error(message);
};

export function layout(program: Uint8Array): CodeLayout {
  if (!sameBytes(program.subarray(0, MAGIC.length), MAGIC)) fail('not an IAMRULE binary');
  const recordsAt = u32(program, 24);
  const blockAt = recordsAt + 6 + 12 * u16(program, recordsAt + 4);
  const codeLenPos = blockAt + 4 + u16(program, blockAt + 2);
  const [code, codeLen] = [codeLenPos + 2, u16(program, codeLenPos)];
  if (code + codeLen !== program.length) {
    fail(`code section (${code}+${codeLen}) does not end at EOF (${program.length})`);
  }
  return { codeLenPos, code, codeLen };
}

/** Whether a watch could run the program, as far as its tables show. It may come with or without its magic. */
export function isProgram(program: Uint8Array): boolean {
  try {
    return layout(concat(MAGIC, bodyOf(program))).codeLen > 0;
  } catch {
    return false;
  }
}

export function instructions(program: Uint8Array): CodeInstruction[] {
  const code = program.subarray(layout(program).code);
  const found: CodeInstruction[] = [];
  for (let pc = 0; pc < code.length; ) {
    const op = code[pc]!;
    const end = pc + (LENGTHS.get(op) ?? Number.POSITIVE_INFINITY);
    if (end > code.length) fail(`unknown/truncated opcode 0x${op.toString(16)} at code+${pc}`);
    found.push({ pc, op, raw: code.subarray(pc, end) });
    pc = end;
  }
  return found;
}

const isJump = ({ op }: CodeInstruction) => JUMPS.includes(op);
const jumpTarget = ({ pc, raw }: CodeInstruction): number => pc + u16(raw, 1);
export const jumpTargets = (code: readonly CodeInstruction[]): Set<number> =>
  new Set(code.filter(isJump).map(jumpTarget));

/** Returns the instructions of well-formed code, and throws for any other code. */
export function validate(program: Uint8Array): CodeInstruction[] {
  const code = instructions(program);
  const starts = new Set(code.map(({ pc }) => pc));
  const astray = code.find((step) => isJump(step) && !starts.has(jumpTarget(step)));
  if (astray) fail(`jump at code+${astray.pc} -> ${jumpTarget(astray)} is not an instruction start`);
  if (code.findLast(({ op }) => op !== FILLER)?.op !== END) fail('code does not end with `end`');
  return code;
}

/** Replaces bytes of the code at this instruction. Jumps across the change keep their targets. */
export function splice(
  program: Uint8Array,
  at: number,
  deleteCount = 0,
  inserted: ArrayLike<number> = [],
): Uint8Array {
  const { codeLenPos, code: codeAt, codeLen } = layout(program);
  const steps = validate(program);
  const isFilled = codeLen >= 2 && program.at(-1) === FILLER && program.at(-2) === END;
  const code = program.slice(codeAt, isFilled ? -1 : undefined);
  if (at >= code.length || !steps.some(({ pc }) => pc === at)) {
    fail(`code+${at} is not an instruction start`);
  }
  const end = at + deleteCount;
  for (const jump of steps.filter(isJump)) {
    const { pc } = jump;
    const target = jumpTarget(jump);
    if (pc >= at && pc < end) {
      if (target > end) fail(`jump at code+${pc} leaves the deleted range`);
    } else if (target > at && target < end) {
      fail(`jump at code+${pc} lands inside the deleted range`);
    } else if (pc < at && target > at) {
      const offset = target + inserted.length - deleteCount - pc;
      if (offset < 1 || offset > 0xffff) fail('jump offset out of range');
      code.set(le16(offset), pc + 1);
    }
  }
  const changed = concat(code.subarray(0, at), inserted, code.subarray(end));
  const even = changed.length % 2 ? concat(changed, [FILLER]) : changed;
  const result = concat(program.subarray(0, codeLenPos), le16(even.length), even);
  validate(result);
  return result;
}

// Calls of watch functions

/** In a guided workout, this is the alarm outside the target. */
export const CALL_BEEP = 27;
export const CALL_LIGHT = 28;
export const CALL_GUIDANCE_DISPLAY = 39;
export const CALL_LOAD_STEP = 41;

export const callBytes = (id: number, operand = 0): number[] => [CALL, ...le16(id), 0, 0, ...le16(operand)];

export const isCall = ({ op, raw }: CodeInstruction, id: number): boolean =>
  op === CALL && u16(raw, 1) === id;

export const callSites = (program: Uint8Array, id: number): number[] =>
  instructions(program)
    .filter((step) => isCall(step, id))
    .map(({ pc }) => pc);
