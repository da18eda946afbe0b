import { wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { numberOr0 } from '../../phone/answers.ts';
import { type DeviceCaps, isMarker, type WorkoutStepRow } from './stepRow.ts';

/** In the water, a step has no target, may end after a number of pool lengths, and names its stroke: "Crawl 50m". */

/** In a pool, in open water, or not a swim at all. */
export type SwimKind = 'pool' | 'open' | '';

const SWIMS: Record<number, SwimKind> = { 6: 'pool', 83: 'open' };

/** Returns the kind of swim for the activity id of a watch's sport mode. */
export const swimKind = (activityId?: number | null): SwimKind => SWIMS[activityId ?? 0] ?? '';

const SWIM_CAPS: Record<string, DeviceCaps> = {
  pool: { durations: ['distance_m', 'lengths', 'time_s', 'time_min', 'lap'], targets: ['none'] },
  open: { durations: ['distance_m', 'distance_km', 'time_min', 'time_s', 'lap'], targets: ['none'] },
};

export const swimCaps = (kind: SwimKind): DeviceCaps | undefined => SWIM_CAPS[kind];

export const LANGUAGES = [
  { id: 'en', label: 'English' },
  { id: 'pt', label: 'Português' },
  { id: 'fr', label: 'Français' },
] as const;

export type WordsLanguage = (typeof LANGUAGES)[number]['id'];

/** Only the labels may have accents: the watch shows plain letters in a step's text. */
export const WORDS = [
  { id: 'free', label: either('Freestyle', 'Crawl'), en: 'Freestyle', pt: 'Crawl', fr: 'Crawl' },
  { id: 'breast', label: either('Breaststroke', 'Brasse'), en: 'Breaststroke', pt: 'Brucos', fr: 'Brasse' },
  { id: 'back', label: either('Backstroke', 'Dos'), en: 'Backstroke', pt: 'Costas', fr: 'Dos' },
  { id: 'fly', label: either('Butterfly', 'Papillon'), en: 'Butterfly', pt: 'Mariposa', fr: 'Papillon' },
  { id: 'kick', label: either('Kick', 'Jambes'), en: 'Kick', pt: 'Pernas', fr: 'Jambes' },
  { id: 'drill', label: either('Drill', 'Éducatif'), en: 'Drill', pt: 'Tecnica', fr: 'Educatif' },
  { id: 'rest', label: either('Rest', 'Repos'), en: 'Rest', pt: 'Descanso', fr: 'Repos' },
] as const;

type StepLength = Pick<WorkoutStepRow, 'durationKind' | 'durationValue'>;

/** Returns null for a step that doesn't end by distance. */
export function metresOf({ durationKind, durationValue }: StepLength, poolLength: number): number | null {
  const value = numberOr0(durationValue);
  if (durationKind === 'distance_m') return value;
  if (durationKind === 'distance_km') return value * 1000;
  return durationKind === 'lengths' ? value * numberOr0(poolLength) : null;
}

/** Returns null for a distance that isn't a whole number of lengths. */
export function lengthsFor(metres: number, poolLength: number): number | null {
  if (!(poolLength > 0 && metres > 0)) return null;
  const lengths = metres / poolLength;
  const whole = Math.round(lengths);
  return Math.abs(lengths - whole) < 1e-6 ? whole : null;
}

/** Returns "Crawl 50m", "Repos 30s", or only the word. */
export function stepText(wordId: string, language: string, row: StepLength, poolLength: number): string {
  const entry = WORDS.find(({ id }) => id === wordId);
  if (!entry) return '';
  const word = entry[LANGUAGES.find(({ id }) => id === language)?.id ?? 'en'];
  const with2Decimals = (value: number, unit: string) => `${word} ${wholeNumber(value * 100) / 100}${unit}`;
  const metres = metresOf(row, poolLength);
  if (metres !== null && metres > 0) return with2Decimals(metres, 'm');
  const value = numberOr0(row.durationValue);
  if (row.durationKind === 'time_s' && value > 0) return with2Decimals(value, 's');
  return row.durationKind === 'time_min' && value > 0 ? with2Decimals(value, 'min') : word;
}

/** Returns the stroke with which a text begins. Looks in the given language first. */
export function wordOf(text: string, language = 'en'): { id: string; lang: WordsLanguage } | null {
  const first = text.trim().split(/\s/)[0]!.toLowerCase();
  const languages = LANGUAGES.map(({ id }) => id);
  for (const lang of [...languages.filter((id) => id === language), ...languages]) {
    const word = WORDS.find((entry) => entry[lang].toLowerCase() === first);
    if (word) return { id: word.id, lang };
  }
  return null;
}

/** Returns the stroke of a text that this app wrote for the row, or null if the user typed the text. */
function ownWord(row: WorkoutStepRow, poolLength: number) {
  const word = wordOf(row.stepText);
  return word && stepText(word.id, word.lang, row, poolLength) === row.stepText ? word : null;
}

/** Returns the text after a change of the row. A text written by the app is updated, and the user's own text stays. */
export function retext(
  before: WorkoutStepRow,
  after: WorkoutStepRow,
  poolBefore: number,
  poolAfter = poolBefore,
): string {
  const word = ownWord(before, poolBefore);
  return word ? stepText(word.id, word.lang, after, poolAfter) : after.stepText || before.stepText;
}

/**
 * Adapts the row to the device as far as possible. A bike computer doesn't accept "lap" either, and then the editor
 * says so.
 */
export function fitRow(row: WorkoutStepRow, caps: DeviceCaps, poolLength: number): WorkoutStepRow {
  if (isMarker(row)) return row;
  const fitted = { ...row };
  if (!caps.targets.includes(row.targetKind)) {
    Object.assign(fitted, { targetKind: 'none', targetMin: 0, targetMax: 0, lightLimits: false });
    delete fitted.also;
  }
  if (!caps.durations.includes(row.durationKind)) {
    const metres = metresOf(row, poolLength);
    const takesMetres = metres !== null && caps.durations.includes('distance_m');
    fitted.durationKind = takesMetres ? 'distance_m' : 'lap';
    fitted.durationValue = takesMetres ? metres : 0;
  }
  const word = ownWord(row, poolLength);
  if (word) fitted.stepText = stepText(word.id, word.lang, fitted, poolLength);
  return fitted;
}
