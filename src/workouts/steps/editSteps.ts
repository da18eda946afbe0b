import { wholeNumber } from '../../base/figures.ts';
import { isMarker, type WorkoutStepRow } from './stepRow.ts';
import { defaultStep } from './stepRows.ts';
import {
  LANGUAGES,
  lengthsFor,
  metresOf,
  retext,
  type SwimKind,
  stepText,
  WORDS,
  wordOf,
} from './swimWords.ts';

/** The edits of the step editor. Each one returns a new list of rows. */

type Rows = readonly WorkoutStepRow[];

const TYPES = ['warmup', 'interval', 'recovery', 'cooldown', 'repeatStart', 'repeatEnd'];

/** Returns the choice after the current one. For a value that isn't in the list, it returns the second choice. */
export const nextOf = <T>(list: readonly T[], current: T): T => {
  const next = list[(Math.max(0, list.indexOf(current)) + 1) % list.length];
  return next as T;
};

export const nextType = ({ stepType }: WorkoutStepRow): string => nextOf(TYPES, stepType);

export const nextLanguage = (language: string): string =>
  nextOf(
    LANGUAGES.map(({ id }) => id as string),
    language,
  );

/** In the water, a text written by the app changes with the step. */
export function changeRow(
  rows: Rows,
  index: number,
  changes: Partial<WorkoutStepRow>,
  swim: SwimKind,
  poolLength: number,
): Rows {
  const before = rows[index];
  if (!before) return rows;
  const after = { ...before, ...changes };
  if (swim && changes.stepText === undefined) after.stepText = retext(before, after, poolLength);
  return rows.with(index, after);
}

/** Inserts new rows before the cool-down. */
function withNew(rows: Rows, ...added: WorkoutStepRow[]): Rows {
  const end = rows.findLastIndex(({ stepType }) => stepType !== 'cooldown') + 1;
  return rows.toSpliced(end, 0, ...added);
}

export const addStep = (rows: Rows): Rows => withNew(rows, defaultStep('interval', 5));

export const addRepeat = (rows: Rows): Rows =>
  withNew(rows, defaultStep('repeatStart'), defaultStep('interval', 4), defaultStep('repeatEnd'));

/**
 * Adapts the steps to another pool length. Each step keeps its distance, in lengths if they fit and otherwise in
 * metres.
 */
export const forPool = (rows: Rows, before: number, after: number): Rows =>
  rows.map((row) => {
    if (row.durationKind !== 'lengths' || isMarker(row)) return row;
    // Three lengths of 33.33 m are 100 m.
    const metres = wholeNumber(metresOf(row, before) ?? 0);
    const lengths = lengthsFor(metres, after);
    const next = {
      ...row,
      durationKind: lengths === null ? 'distance_m' : 'lengths',
      durationValue: lengths ?? metres,
    };
    return { ...next, stepText: retext(row, next, before, after) };
  });

/** Returns the text with the next stroke. */
export function nextStroke(row: WorkoutStepRow, language: string, poolLength: number): string {
  const ids = WORDS.map(({ id }) => id as string);
  const current = wordOf(row.stepText, language)?.id;
  return stepText(current ? nextOf(ids, current) : ids[0]!, language, row, poolLength);
}

/** Returns for each row whether it is inside a repeat. The markers themselves aren't. */
export function inRepeat(rows: Rows): boolean[] {
  let open = 0;
  return rows.map(({ stepType }) => {
    const isInside = open > 0 && stepType !== 'repeatEnd';
    if (stepType === 'repeatStart') open++;
    if (stepType === 'repeatEnd') open--;
    return isInside;
  });
}
