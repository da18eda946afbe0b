/** Shortens texts so that they fit into the fields of devices. */

/** The start of a text that fits into this many bytes of UTF-8. Never ends in half a letter. */
export function firstBytes(text: string, most: number): string {
  let bytes = 0;
  let end = 0;
  for (const letter of text) {
    bytes += utf8Length(letter.codePointAt(0)!);
    if (bytes > most) break;
    end += letter.length;
  }
  return text.slice(0, end);
}

/** The same in units of UTF-16, where an emoji takes two. */
export const firstLetters = (text: string, most: number): string =>
  text.slice(0, most).replace(/[\ud800-\udbff]$/, '');

const utf8Length = (code: number): number => (code < 0x80 ? 1 : code < 0x800 ? 2 : code < 0x10000 ? 3 : 4);

/** Returns the start of a text that a device keeps in this many letters or bytes. */
export type CutText = (text: string, most: number) => string;

/**
 * A last word with a digit, such as the number of a stage. A shortened name keeps it unless it is long: in some scripts
 * it would take up all the room.
 */
const NUMBER = /\s\S*\d\S*$/;
const LONGEST_NUMBER = 9;

const byteLength = (text: string): number => new TextEncoder().encode(text).length;

/** Shortens a long name in its middle, because its end may be what distinguishes it from similar names. */
export function shortName(name: string, most: number, cut: CutText, ending = ''): string {
  if (cut(name + ending, most) === name + ending) return name + ending;
  const [last = ''] = NUMBER.exec(name) ?? [];
  const number = byteLength(last) > LONGEST_NUMBER ? '' : last;
  const end = (number && ` ${number.trim()}`) + ending;
  const start = cut(name.slice(0, name.length - number.length), most - byteLength(end));
  return end ? start.trimEnd() + end : start;
}

/** Letters and signs that don't decompose into a plain one and an accent. */
const PLAIN: Record<string, string> = {
  Ł: 'L',
  ł: 'l',
  Đ: 'D',
  đ: 'd',
  Ħ: 'H',
  ħ: 'h',
  ı: 'i',
  Œ: 'OE',
  œ: 'oe',
  ẞ: 'SS',
  '‘': "'",
  '’': "'",
  '′': "'",
  '“': '"',
  '”': '"',
  '„': '"',
  '″': '"',
  '…': '...',
  '→': '>',
  '€': 'EUR',
};

/** Greek and Cyrillic letters, each followed by its Latin spelling. */
const ROMAN: Record<string, string> = Object.fromEntries(
  (
    'αa βv γg δd εe ζz ηi θth ιi κk λl μm νn ξx οo πp ρr σs ςs τt υy φf χch ψps ωo ' +
    'аa бb вv гg дd еe жzh зz иi йy кk лl мm нn оo пp рr сs тt уu фf хkh цts чch шsh щshch ъ ыy ь эe юyu яya іi єye ґg'
  )
    .split(' ')
    .map((pair) => [pair.charAt(0), pair.slice(1)]),
);

function roman(letter: string): string | undefined {
  const small = letter.toLowerCase();
  const plain = ROMAN[small] ?? ROMAN[small.normalize('NFD').charAt(0)];
  return small === letter ? plain : plain && plain.charAt(0).toUpperCase() + plain.slice(1);
}

/**
 * Converts a text to Latin-1, which old devices store with one byte a letter. Other letters become their nearest
 * equivalents, letters of more distant scripts become "?", and emoji are removed.
 */
export const plainLatin = (text: string): string =>
  Array.from(text.normalize('NFC'), plainLetter).join('').replace(/ {2,}/g, ' ').trim();

/** Removes the accents that can be separated from their letters. */
export const unaccented = (text: string): string => text.normalize('NFD').replace(/\p{M}/gu, '');

function plainLetter(letter: string): string {
  if (/[ -~\u00a0-\u00ff]/.test(letter)) return letter;
  const plain = PLAIN[letter] ?? roman(letter) ?? unaccented(letter);
  if (/^[ -~\u00a0-\u00ff]*$/.test(plain)) return plain;
  if (/\p{Pd}/u.test(letter)) return '-';
  if (/\s/.test(letter)) return ' ';
  return /[\p{L}\p{N}]/u.test(letter) ? '?' : '';
}
