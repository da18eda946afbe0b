import type { PinWord } from './pins/pinWords.ts';

/** Reads turns as route planners write them: in English, French and German, or as codes. */

const SLIGHTLY = 'slight(?:ly)?|bear|keep|légèrement|serre[rz]|tene[rz]|leicht|halb';
const BEFORE = `turn|sharp|hard|continue[rz]?|tourne[rz]|prendre|prenez|à|scharf|${SLIGHTLY}`;
const AFTER = 'turn|fork|on(?:to)?|at|in(?:to)?|to(?:wards?)?|sur|dans|vers|en|abbiegen|halten|auf';
/** "Left Bank" is a place. */
const sentence = (way: string) =>
  new RegExp(`^(?:(?:${BEFORE})[\\s_-]+)*(?:${way})(?:$|[.,;]|\\s+(?:${AFTER})(?:\\s|$))`, 'i');

const TURNS: readonly [RegExp, PinWord][] = [
  [/^(?:(?:make a )?u[- ]?turn|turn back|(?:faire )?demi-tour|wenden)\b/i, 'Turn back'],
  [sentence('left|gauche|links'), 'Left'],
  [sentence('right|droite|rechts'), 'Right'],
  [sentence('straight(?: on| ahead)?|tout droit|geradeaus'), 'Straight'],
];
const SLIGHT = new RegExp(`^(?:turn\\s+)?(?:${SLIGHTLY})`, 'i');

function turnIn(text: string): PinWord | undefined {
  const word = TURNS.find(([way]) => way.test(text))?.[1];
  if (!SLIGHT.test(text)) return word;
  return word === 'Left' ? 'Slight left' : word === 'Right' ? 'Slight right' : word;
}

const CODES: Readonly<Record<string, PinWord>> = {
  TL: 'Left',
  TSHL: 'Left',
  TSLL: 'Slight left',
  KL: 'Slight left',
  TR: 'Right',
  TSHR: 'Right',
  TSLR: 'Slight right',
  KR: 'Slight right',
  TU: 'Turn back',
  TRU: 'Turn back',
};

const element = (names: string) =>
  new RegExp(`<(?:[\\w.-]+:)?(${names})(?:\\s[^<>]*)?>\\s*([^<]*[^<\\s])`, 'g');
const TURN_ELEMENTS = { rtept: element('turn|name|cmt|desc'), wpt: element('type|sym|name') };
const PLACE = /<(?:[\w.-]+:)?type>\s*waypoint\s*</i;

/** The turn that a route point or a waypoint describes; undefined when it describes something else. */
export function readTurn(point: string, kind: keyof typeof TURN_ELEMENTS): PinWord | undefined {
  for (const [, name, text] of point.matchAll(TURN_ELEMENTS[kind])) {
    const word = name === 'turn' ? CODES[text!] : turnIn(text!);
    if (word) return PLACE.test(point) ? undefined : word;
  }
  return undefined;
}
