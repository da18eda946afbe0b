/** "Back, left 2.4": the directions and the kilometre. Pins at the ends of a route have no kilometre. */
export const pinName = (words: readonly string[], alongM: number | null): string =>
  spelled(words) + km(alongM);

/** The longest name on the watch, in bytes of UTF-8. */
const LONGEST_NAME = 15;

/** A name that is too long loses its kilometre. If it is still too long, it becomes "L,B,R 12.3". */
export function watchPinName(words: readonly string[], alongM: number | null): string {
  const fitting = [pinName(words, alongM), spelled(words)].find(({ length }) => length <= LONGEST_NAME);
  return fitting ?? (words.map(abbreviated).join(',') + km(alongM)).slice(0, LONGEST_NAME);
}

/** Shorter names always keep their kilometre. */
const SHORTEST_WITHOUT_KM = LONGEST_NAME - ' 9999.9'.length + 1;

const km = (alongM: number | null): string => (alongM === null ? '' : ` ${(alongM / 1000).toFixed(1)}`);

const spelled = (words: readonly string[]): string =>
  words.length === 1
    ? words[0]!
    : words.map((word, at) => (at ? inList(word).toLowerCase() : inList(word))).join(', ');

const inList = (word: string): string => (word === 'Turn back' ? 'Back' : word);

const PIN_WORD_ABBREV: Readonly<Record<string, string>> = {
  Left: 'L',
  Right: 'R',
  Straight: 'S',
  'Turn back': 'B',
  'Slight left': 'SL',
  'Slight right': 'SR',
};

const abbreviated = (word: string): string => PIN_WORD_ABBREV[word] ?? word;

const WORDS = [...Object.keys(PIN_WORD_ABBREV), 'OK', 'Start', 'End'];

/** The words of the pin with this name on a watch; null if the name isn't a pin's. */
export function pinWordsIn(name: string): string[] | null {
  const [text = '', km] = name.split(/ (?=\d+\.\d$)/);
  const parts = text.toLowerCase().split(/, ?/);
  const writing = /,\S/.test(text) ? abbreviated : parts.length > 1 ? inList : String;
  const words = parts.flatMap((part) => WORDS.find((word) => writing(word).toLowerCase() === part) ?? []);
  const isEnd = words.includes('Start') || words.includes('End');
  const isWhole = km || isEnd || text.length >= SHORTEST_WITHOUT_KM;
  return isWhole && words.length === parts.length ? words : null;
}
