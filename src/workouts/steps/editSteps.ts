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

/** What the step editor does with its rows: each edit gives a new list. */

type Rows = readonly WorkoutStepRow[];

const TYPES = ['warmup', 'interval', 'recovery', 'cooldown', 'repeatStart', 'repeatEnd'];

/** The one after the current choice; from outside the list, the second. */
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

/** In the water, a text that the app wrote follows the step. */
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

/** What is new stands before the cool-down. */
function withNew(rows: Rows, ...added: WorkoutStepRow[]): Rows {
  const end = rows.findLastIndex(({ stepType }) => stepType !== 'cooldown') + 1;
  return rows.toSpliced(end, 0, ...added);
}

export const addStep = (rows: Rows): Rows => withNew(rows, defaultStep('interval', 5));

export const addRepeat = (rows: Rows): Rows =>
  withNew(rows, defaultStep('repeatStart'), defaultStep('interval', 4), defaultStep('repeatEnd'));

/** In another pool a step is as far as before: in as many lengths as that takes, or in metres. */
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

/** The stroke after the one that the text begins with. */
export function nextStroke(row: WorkoutStepRow, language: string, poolLength: number): string {
  const ids = WORDS.map(({ id }) => id as string);
  const current = wordOf(row.stepText, language)?.id;
  return stepText(current ? nextOf(ids, current) : ids[0]!, language, row, poolLength);
}

/** Whether each row stands in a repeat; its markers don't. */
export function inRepeat(rows: Rows): boolean[] {
  let open = 0;
  return rows.map(({ stepType }) => {
    const isInside = open > 0 && stepType !== 'repeatEnd';
    if (stepType === 'repeatStart') open++;
    if (stepType === 'repeatEnd') open--;
    return isInside;
  });
}
