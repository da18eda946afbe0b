import { base64ToBytes, sameBytes } from '../../base/bytes.ts';
import type { WorkoutSchema } from '../../library/workouts/workoutSchema.ts';
import { type Answer, firstRecord } from '../../phone/answers.ts';
import { MAGIC } from './appsRegion.ts';
import { buildCompileRequest, generateSource } from './intervalSource.ts';

/** A watch app from the compiler site. */
export interface CompiledApp {
  binary: Uint8Array;
  /** The watch's id of the sport that it is made for. */
  activityId: number;
  name: string;
}

/** Returns the compiler site's input for an interval timer. Throws for a workout that no timer can count. */
export const buildWorkoutRequest = (workout: WorkoutSchema): string =>
  buildCompileRequest(...generateSource(workout));

function resultIn(text: string): (Answer & { binary: unknown[] }) | null {
  try {
    const { binary, ...rest } = firstRecord(JSON.parse(text));
    return Array.isArray(binary) ? { ...rest, binary } : null;
  } catch {
    return null;
  }
}

const textOf = (file: Uint8Array) => new TextDecoder().decode(file).trim();

const toApp = ({ binary, activityId, name }: Answer & { binary: unknown[] }, fallbackName: string) => ({
  binary: Uint8Array.from(binary, Number),
  activityId: Number(activityId ?? 0) & 0xff,
  name: String(name ?? fallbackName),
});

/** Reads a picked file, which holds either the site's result or the program itself. */
export function parseCompiledApp(base64: string, fallbackName: string): CompiledApp {
  const file = base64ToBytes(base64);
  const result = resultIn(textOf(file));
  return result ? toApp(result, fallbackName) : { binary: file, activityId: 0, name: fallbackName };
}

/**
 * Whether a picked file is an app at all. Without this check, any other file would be written to the watch as a
 * program.
 */
export function isCompiledFile(base64: string): boolean {
  const file = base64ToBytes(base64);
  return sameBytes(file.subarray(0, MAGIC.length), MAGIC) || resultIn(textOf(file)) !== null;
}

const isByte = (value: unknown) =>
  Number.isInteger(value) && (value as number) >= 0 && (value as number) <= 255;

/** Reads a pasted text. Returns null unless it is a complete result. */
export function parseCompiledText(text: string, fallbackName: string): CompiledApp | null {
  const result = resultIn(text.trim());
  return result?.binary.length && result.binary.every(isByte) ? toApp(result, fallbackName) : null;
}
