import { twoDigits } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { type Outcome, refusal } from './outcome.ts';
import { roundHalfEven } from './rounding.ts';

/** One control of a brevet's roadbook. */
export interface RoadbookControl {
  /** "C1". */
  label: string;
  name: string;
  km: number;
  /** "HH:MM"; null when the row tells only one time. */
  open: string | null;
  close: string;
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: texts of PDF files break their lines with them.
const LINE_BREAK = /\r\n|[\n\r\v\f\x1c-\x1e\x85\u2028\u2029]/;
const CONTROL_LINE = /^\s*(?:C|CP|CONTROL|CONTRÔLE|CTRL)\s*(\d+)\s*[-:–—]\s*(.+)$/i;
const TIME = /\b(\d{1,2})[:hH](\d\d)\b/g;
const NUMBER = /\b\d{1,4}(?:[.,]\d+)?\b/g;

export function importRoadbook({
  text,
}: {
  text?: string;
}): Outcome<{ controls: RoadbookControl[]; count: number }> {
  if (!text) return refusal(either('no roadbook text or readable PDF provided', 'aucun texte'));
  const controls = parseRoadbook(text);
  if (controls.length) return { ok: true, controls, count: controls.length };
  return refusal(
    either(
      "no control rows found (expected lines like 'C1 - PLACE ... 112,5 ... 12:30')",
      'aucune ligne de contrôle trouvée (par exemple « C1 - LIEU ... 112,5 ... 12:30 »)',
    ),
  );
}

/** Finds the control lines in a whole page of text. */
export function parseRoadbook(text: string): RoadbookControl[] {
  const lines = text.replaceAll('\u2212', '-').split(LINE_BREAK);
  const controls: RoadbookControl[] = [];
  lines.forEach((line, i) => {
    const [, number, row] = CONTROL_LINE.exec(line) ?? [];
    if (number === undefined || row === undefined) return;
    const control = controlOf(number, withNextLine(row, lines[i + 1]));
    const isKnown = controls.some(({ label, km }) => label === control?.label && km === control.km);
    if (control && !isKnown) controls.push(control);
  });
  return controls.sort((a, b) => a.km - b.km);
}

/** A long name pushes the figures of its row into the next line. */
function withNextLine(row: string, next: string | undefined): string {
  if (row.search(TIME) >= 0 || next === undefined || CONTROL_LINE.test(next)) return row;
  const start = row.trimEnd();
  return `${start}${start.endsWith('-') ? '' : ' '}${next.trim()}`;
}

function controlOf(number: string, row: string): RoadbookControl | null {
  const times = [...row.matchAll(TIME)];
  const [close, open] = [times.at(-1), times.at(-2)];
  if (!close) return null;
  // The distance stands before the opening time.
  const before = row.slice(0, row.indexOf((open ?? close)[0])) || row;
  const numbers = before.match(NUMBER) ?? [];
  const km = numbers.findLast((text) => /[.,]/.test(text)) ?? numbers.at(-1);
  if (km === undefined) return null;
  return {
    label: `C${Number(number)}`,
    name: nameOf(row.trim()),
    km: roundHalfEven(Number(km.replace(',', '.')), 1),
    open: open ? clockOf(open) : null,
    close: clockOf(close),
  };
}

const clockOf = ([, hour, minute]: RegExpExecArray) => `${twoDigits(Number(hour))}:${minute}`;

/** The first column, as far as it holds no figures. */
const nameOf = (row: string) =>
  row
    .split(/\s{2,}/)[0]!
    .split(/\s(?=\d)/)[0]!
    .trim() || row.split(/\s/)[0]!;
