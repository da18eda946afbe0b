/** What of a text fits into the short fields of devices. */

/** As much as goes into so many bytes of UTF-8, never half a letter. */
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

/** As many as that of UTF-16, in which a picture is two. */
export const firstLetters = (text: string, most: number): string =>
  text.slice(0, most).replace(/[\ud800-\udbff]$/, '');

const utf8Length = (code: number): number => (code < 0x80 ? 1 : code < 0x800 ? 2 : code < 0x10000 ? 3 : 4);

/** What of a text a device keeps in so many letters or bytes. */
export type CutText = (text: string, most: number) => string;

/** A last word that counts, such as the number of a stage. In other scripts it may take all the room: then it goes. */
const NUMBER = /\s\S*\d\S*$/;
const LONGEST_NUMBER = 9;

const byteLength = (text: string): number => new TextEncoder().encode(text).length;

/** A name that is too long gives up its middle: its end may tell it from its neighbours. */
export function shortName(name: string, most: number, cut: CutText, ending = ''): string {
  if (cut(name + ending, most) === name + ending) return name + ending;
  const [last = ''] = NUMBER.exec(name) ?? [];
  const number = byteLength(last) > LONGEST_NUMBER ? '' : last;
  const end = (number && ` ${number.trim()}`) + ending;
  const start = cut(name.slice(0, name.length - number.length), most - byteLength(end));
  return end ? start.trimEnd() + end : start;
}

/** Letters and signs that don't come apart into a plain one and an accent. */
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

/** Greek and Cyrillic letters, each before how it is written in Latin ones. */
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
 * In Latin-1, which old devices keep at one byte a letter: letters beyond it become their nearest neighbours, those of
 * scripts further off "?", and pictures go.
 */
export const plainLatin = (text: string): string =>
  Array.from(text.normalize('NFC'), plainLetter).join('').replace(/ {2,}/g, ' ').trim();

/** Without the accents that can be taken off. */
export const unaccented = (text: string): string => text.normalize('NFD').replace(/\p{M}/gu, '');

function plainLetter(letter: string): string {
  if (/[ -~\u00a0-\u00ff]/.test(letter)) return letter;
  const plain = PLAIN[letter] ?? roman(letter) ?? unaccented(letter);
  if (/^[ -~\u00a0-\u00ff]*$/.test(plain)) return plain;
  if (/\p{Pd}/u.test(letter)) return '-';
  if (/\s/.test(letter)) return ' ';
  return /[\p{L}\p{N}]/u.test(letter) ? '?' : '';
}
