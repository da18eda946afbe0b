import { concat, le32, sameBytes, u32 } from '../../base/bytes.ts';
import { type AppsEntry, appsBlock, bodyOf, entryChecksum, nameFieldOf } from './appsRegion.ts';

/**
 * The id by which the watch distinguishes guided workouts. It is in the program's header, and as a digit in the rule's
 * name.
 */

/** The offset in a program without its magic. */
const RULE_ID_OFFSET = 12;
const HIGHEST_ID = 9;

/** The type of a guided workout among the watch's apps. */
export const GUIDANCE_ENTRY_TYPE = 1;
/** Guided workouts run in any sport mode. */
export const ANY_MODE_ACTIVITY = 1;

/** Returns 0 when there is none. */
export function ruleIdOf(program: Uint8Array): number {
  const body = bodyOf(program);
  return body.length < RULE_ID_OFFSET + 4 ? 0 : u32(body, RULE_ID_OFFSET);
}

const RULE = new TextEncoder().encode('rule');
const ZERO_DIGIT = 48;

/** Returns the positions of the digits in such names: "rule", one digit, a zero byte. */
function ruleDigits(body: Uint8Array): number[] {
  const found: number[] = [];
  for (let at = body.indexOf(RULE[0]!); at >= 0; at = body.indexOf(RULE[0]!, at + 1)) {
    const digitAt = at + RULE.length;
    const digit = (body[digitAt] ?? 0) - ZERO_DIGIT;
    const isName = sameBytes(body.subarray(at, digitAt), RULE) && body[digitAt + 1] === 0;
    if (isName && digit >= 0 && digit <= 9) found.push(digitAt);
  }
  return found;
}

/** Returns the program with another id and without its magic. Throws when it has no place for one. */
export function withRuleId(program: Uint8Array, id: number): Uint8Array {
  if (!(Number.isInteger(id) && id >= 1 && id <= HIGHEST_ID)) {
    throw new Error(`rule id ${id} must be 1..9 (the symbol is patched in place)`);
  }
  const body = Uint8Array.from(bodyOf(program));
  const [digitAt, ...others] = ruleDigits(body);
  if (digitAt === undefined || others.length) {
    throw new Error('binary has no single one-digit rule<N> symbol - not patched');
  }
  body.set(le32(id), RULE_ID_OFFSET);
  body[digitAt] = ZERO_DIGIT + id;
  return body;
}

/** Returns the lowest free id, or undefined. */
export function freeRuleId(used: readonly number[]): number | undefined {
  for (let id = 1; id <= HIGHEST_ID; id++) if (!used.includes(id)) return id;
  return undefined;
}

const stamped = (program: Uint8Array, id: number): Uint8Array | null => {
  try {
    return withRuleId(program, id);
  } catch {
    return null;
  }
};

/** Returns a key that is equal for programs that differ only in their id. */
export const programKey = (program: Uint8Array): Uint8Array => stamped(program, 1) ?? bodyOf(program);

/** Returns the same entries, with a unique id for each guided workout as long as there are free ids. */
export function restampRuleIds(entries: readonly AppsEntry[]): AppsEntry[] {
  const ids = entries.map(({ binary }) => ruleIdOf(binary));
  const claimed = new Set<number>();
  return entries.map((entry, i) => {
    let kept = entry;
    if (entry.rawBlock[0] === GUIDANCE_ENTRY_TYPE) {
      kept = forAnyMode(kept);
      const free = !ids[i] || claimed.has(ids[i]) ? freeRuleId(ids) : undefined;
      const binary = free && stamped(entry.binary, free);
      if (binary) {
        kept = withProgram(kept, binary);
        ids[i] = free;
      }
    }
    if (ids[i]) claimed.add(ids[i]);
    return kept;
  });
}

const forAnyMode = (entry: AppsEntry): AppsEntry =>
  entry.activityId === ANY_MODE_ACTIVITY
    ? entry
    : {
        ...entry,
        activityId: ANY_MODE_ACTIVITY,
        rawBlock: concat([GUIDANCE_ENTRY_TYPE, ANY_MODE_ACTIVITY], entry.rawBlock.subarray(2)),
      };

const withProgram = (entry: AppsEntry, binary: Uint8Array): AppsEntry => ({
  ...entry,
  binary,
  marker: entryChecksum(binary),
  rawBlock: appsBlock(GUIDANCE_ENTRY_TYPE, ANY_MODE_ACTIVITY, nameFieldOf(entry), binary),
});
