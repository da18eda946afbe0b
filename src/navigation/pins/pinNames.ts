/** "Back, left 2.4": the way to go, and the kilometre; the ends of a route have none. */
export const pinName = (words: readonly string[], alongM: number | null): string =>
  spelled(words) + km(alongM);

/** The watch's names are this long at most, in bytes of UTF-8. */
const LONGEST_NAME = 15;

/** Too long a name loses its kilometre; one that is still too long becomes "L,B,R 12.3". */
export function watchPinName(words: readonly string[], alongM: number | null): string {
  const fitting = [pinName(words, alongM), spelled(words)].find(({ length }) => length <= LONGEST_NAME);
  return fitting ?? (words.map(abbreviated).join(',') + km(alongM)).slice(0, LONGEST_NAME);
}

const km = (alongM: number | null): string => (alongM === null ? '' : ` ${(alongM / 1000).toFixed(1)}`);

const spelled = (words: readonly string[]): string =>
  words.length === 1
    ? words[0]!
    : words
        .map((word) => (word === 'Turn back' ? 'Back' : word))
        .map((word, at) => (at ? word.toLowerCase() : word))
        .join(', ');

const PIN_WORD_ABBREV: Readonly<Record<string, string>> = {
  Left: 'L',
  Right: 'R',
  Straight: 'S',
  'Turn back': 'B',
  'Slight left': 'SL',
  'Slight right': 'SR',
};

const abbreviated = (word: string): string => PIN_WORD_ABBREV[word] ?? word;
