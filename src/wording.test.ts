import { readdirSync, readFileSync } from 'node:fs';
import { join, sep } from 'node:path';
import { parseSync } from 'vite';
import { expect, test } from 'vitest';

/** A wording that no text may use, what to write instead, and where the old words are still right. */
type Row = [retired: RegExp, now: string, right?: RegExp];

/** One name for each thing. To retire a name, add a row. */
const ENGLISH: Row[] = [
  [/\boutings?\b|\b(watch|the|your|recorded) moves?\b/i, 'activity'],
  [/\bworkout (calendar|builder)\b/i, 'Training Program, Interval timer'],
  [/\bapp (zone|catalog(ue)?)\b/i, 'Suunto Apps'],
  // The watch's own name for a kind of POI.
  [/\bwaypoints?\b/i, 'POI', /^Waypoint$/g],
  [/\bcheckpoints?\b/i, 'control'],
  [/\bbike GPS\b|\bGPS settings\b/i, 'bike computer'],
  [/\bbelts?\b/i, 'heart-rate strap'],
  [/\bcatalogs?\b/i, 'catalogue'],
  [/\bcolors?\b/i, 'colour'],
  [/\bapplications?\b/i, 'app'],
  [/\bmoving time\b/i, 'duration'],
  [/\(s\)/, 'counted(…)'],
  [/(?<!there )\bis no (?!longer|more)/i, 'isn’t a'],
  [/\btells no\b/i, 'has no'],
  [/\breckon/i, 'work out'],
  [/\belevation (gain|loss)\b/i, 'ascent, descent', /^Elevation gain & loss$/g],
];
const FRENCH: Row[] = [
  // "Route" is right where it means a road.
  [
    /\broutes?\b/i,
    'itinéraire, or trace for what was recorded',
    /^Route$|\b(en|sur|de la|rend la) route\b|vélos? de route/g,
  ],
  [/\bparcours\b/i, 'itinéraire'],
  [/\bwaypoints?\b|\bpoints? de passage\b/i, 'POI', /^Point de passage$/g],
  [/\bcheckpoints?\b|\bpoints? de contrôle\b/i, 'contrôle'],
  [/\bceintures? (cardiaque|FC)\b/i, 'ceinture cardio'],
  [/\bGPS (de )?vélo\b/i, 'compteur'],
  [/\b(un|cet|les|vos|ces) entraînements?\b/i, 'séance, or activité for what was recorded'],
  // "Session" is right for a sign-in or a Bluetooth link.
  [/\bsessions?\b/i, 'activité, or séance for what is planned', /session (Strava|Bluetooth)/gi],
  [/\bapplis?\b|\bapplications?\b/i, 'app'],
  [/\bcatalogs?\b/i, 'catalogue'],
  [/\ben forme\b/i, 'Frais'],
  [/\bhors-ligne\b/i, 'hors ligne'],
  [/\btemps (en|de) mouvement\b/i, 'durée'],
  [/\(s\)/, 'counted(…)'],
  [/'/, '’'],
  // The watch writes its direction pins like this.
  [/\d\.\d/, 'a decimal comma', /« Left 1\.2 »/g],
  [/[^\s\u00a0]%/, 'a space before %'],
];

const src = import.meta.dirname;
const sources = readdirSync(src, { recursive: true, encoding: 'utf8' })
  .map((file) => file.replaceAll(sep, '/'))
  .filter((file) => /\.tsx?$/.test(file) && !/\.test\.|(^|\/)test\//.test(file))
  .map((file) => ({ file, code: readFileSync(join(src, file), 'utf8') }));

/**
 * Functions that take a text in both languages, recognised by the names of their parameters, with the position of the
 * English one.
 */
const TAKES_BOTH = new Map(
  sources.flatMap(({ code }) =>
    [...code.matchAll(/\b(?:const|function) (\w+)(?: = )?\(([^()]*)\benglish\b[^(),]*,\s*french\b/g)].map(
      ([, name, before = '']) => [name, before.split(',').length - 1] as const,
    ),
  ),
);

const texts = sources.map(({ file, code }) => ({ file, ...textsIn(file, code) }));

test('no text uses a retired name', () => {
  const faults = texts.flatMap(({ file, english, french }) =>
    [...against(ENGLISH, english), ...against(FRENCH, french)].map((fault) => `${file}: ${fault}`),
  );
  expect(faults).toEqual([]);
});

/** What surrounds the app is only in English. */
const ENGLISH_ONLY = /^(desk|sheet|virtual)\//;
/** Excludes names and units, which are the same in both languages, and styles, which contain braces. */
const SENTENCE = /^[^{]*\p{L}{2,} \p{Ll}{2,}[^{]*$/u;

test('no sentence on a screen is in one language only', () => {
  const faults = texts
    .filter(({ file }) => !ENGLISH_ONLY.test(file))
    .flatMap(({ file, alone }) =>
      alone.filter((text) => SENTENCE.test(text)).map((text) => `${file}: “${text.trim()}” → either(…)`),
    );
  expect(faults).toEqual([]);
});

test('no label on a screen lacks the space that French has before a colon', () => {
  const faults = texts
    .filter(({ file }) => !ENGLISH_ONLY.test(file))
    .flatMap(({ file, alone }) =>
      alone
        .filter((text) => /^[^{]*[\p{L}…]: …/u.test(text))
        .map((text) => `${file}: “${text}” → labelled(…)`),
    );
  expect(faults).toEqual([]);
});

const against = (rows: Row[], texts: string[]) =>
  texts.flatMap((text) =>
    rows
      .filter(([retired, , right]) => retired.test(right ? text.replace(right, '') : text))
      .map(([, now]) => `“${text}” → ${now}`),
  );

interface Syntax {
  type: string;
  [part: string]: unknown;
}

/** The texts that a file has in both languages, and those that its screens show without a translation. */
function textsIn(file: string, code: string) {
  const english: string[] = [];
  const french: string[] = [];
  const alone: string[] = [];
  const take = (both: unknown, start: number) => {
    english.push(...writtenIn((both as Syntax[])[start]));
    french.push(...writtenIn((both as Syntax[])[start + 1]));
  };
  const hasPairs = /\bdefineTexts\(|\bBoth\b/.test(code);
  const { program, errors } = parseSync(file, code);
  if (errors.length) throw new Error(`${file} can’t be read`);
  JSON.stringify(program, (_, node: Syntax | null) => {
    if (node?.type === 'CallExpression') {
      const start = TAKES_BOTH.get(String((node.callee as Syntax).name));
      if (start !== undefined) take(node.arguments, start);
    }
    if (hasPairs && node?.type === 'ArrayExpression') take(node.elements, 0);
    if (node?.type === 'JSXText') alone.push(String(node.value));
    if (node?.type === 'JSXAttribute') alone.push(...writtenIn(node.value as Syntax));
    if (node?.type === 'JSXExpressionContainer') alone.push(...writtenIn(node.expression as Syntax));
    return node;
  });
  return { english, french, alone };
}

/** The texts that an expression can produce, with "…" for each value. */
function writtenIn(node: Syntax | undefined): string[] {
  const all = (...nodes: unknown[]) => nodes.flatMap((one) => writtenIn(one as Syntax));
  switch (node?.type) {
    case 'Literal':
      return typeof node.value === 'string' ? [node.value] : [];
    case 'TemplateLiteral': {
      const parts = node.quasis as { value: { cooked: string } }[];
      return [parts.map(({ value }) => value.cooked).join('…'), ...all(...(node.expressions as Syntax[]))];
    }
    case 'ConditionalExpression':
      return all(node.consequent, node.alternate);
    case 'BinaryExpression':
    case 'LogicalExpression':
      return all(node.left, node.right);
    case 'ArrayExpression':
      return all(...(node.elements as Syntax[]));
    default:
      return [];
  }
}
