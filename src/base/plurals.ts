import type { Both } from './defineTexts.ts';
import { roundTo, written } from './figures.ts';
import { isFrench } from './language.ts';

/**
 * Writes numbers with their words, in the plural where needed: "1 entry", "2 entries". A plural that takes more than an
 * "s" at the end follows a bar: "entry|entries", "activité récente|activités récentes".
 */

function wordsFor(words: string, isSingular: boolean): string {
  const [one = '', many = `${one}s`] = words.split('|');
  return isSingular ? one : many;
}

/** In English, only exactly one is singular: "1.0 marathons". */
const inEnglish = (count: number, words: string, decimals: number): string =>
  wordsFor(words, written(count, decimals) === '1');

/** In French, the plural starts at two: "0 activité", "1,5 marathon". */
const inFrench = (count: number, words: string, decimals: number): string =>
  wordsFor(words, Math.abs(roundTo(count, decimals)) < 2);

/** For tables of texts, which hold both languages. */
export const countedBoth = (count: number, english: string, french: string, decimals = 0): Both<string> => [
  `${written(count, decimals)} ${inEnglish(count, english, decimals)}`,
  `${written(count, decimals)} ${inFrench(count, french, decimals)}`,
];

export const activities = (count: number): Both<string> =>
  countedBoth(count, 'activity|activities', 'activité');

/** In the reader's language. */
export const counted = (count: number, english: string, french: string, decimals = 0): string =>
  countedBoth(count, english, french, decimals)[isFrench ? 1 : 0];

/** Only the words, for a number that is shown separately. */
export const countedWords = (count: number, english: string, french: string): string =>
  isFrench ? inFrench(count, french, 0) : inEnglish(count, english, 0);
