/*
 * Holds the words that the step editor shows for types, durations, targets and lights, and formats
 * a target's limits as text. The tables are keyed by the same strings that the rows store, so a
 * new kind of step needs an entry here as well. Their texts are chosen once, when the module
 * loads, while lightOnLimits picks its language at each call.
 */
import { cadenceUnit, fmtClock, plainNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { ByTarget, WorkoutTarget } from '../../library/workouts/workoutSchema.ts';

/** The texts of the step editor. */

export const TYPE_LABELS: Record<string, string> = {
  warmup: either('Warm up', 'Échauffement'),
  interval: either('Interval', 'Intervalle'),
  recovery: either('Recovery', 'Récupération'),
  cooldown: either('Cool down', 'Retour au calme'),
  repeatStart: either('Repeat ×', 'Répéter ×'),
  repeatEnd: either('Repeat end', 'Fin de répétition'),
};

/**
 * The keys are the durationKind values. ascent_m is in none of the device lists, but an imported
 * step can bring it in.
 */
export const DURATION_LABELS: Record<string, string> = {
  time_min: 'min',
  time_s: 's',
  distance_km: 'km',
  distance_m: 'm',
  ascent_m: 'm+',
  lap: either('lap', 'touche Lap'),
  lengths: either('lengths', 'longueurs'),
  energy_kcal: 'kcal',
  hr_above: either('until HR above (bpm)', 'jusqu’à FC au-dessus (bpm)'),
  hr_below: either('until HR below (bpm)', 'jusqu’à FC au-dessous (bpm)'),
};

export const TARGET_LABELS: ByTarget<string> = {
  none: either('No target', 'Sans cible'),
  hr: either('HR bpm', 'FC bpm'),
  pace: either('Pace min/km', 'Allure min/km'),
  speed: either('Speed km/h', 'Vitesse km/h'),
  vertical_speed: either('Vertical speed', 'Vitesse verticale'),
  power: either('Power W', 'Puissance W'),
  cadence: 'Cadence',
};

/**
 * Each unit includes its own leading space, since targetText appends it directly: "357 W", but no
 * space before "/km". A target without an entry gets no unit.
 */
const UNITS: ByTarget<string> = {
  hr: ' bpm',
  pace: '/km',
  speed: ' km/h',
  power: ' W',
  cadence: ` ${cadenceUnit(false)}`,
};

/** "50–60 rpm", "> 357 W". Swimming paces are per 100 m. */
export function targetText({ targetName, valueRange }: WorkoutTarget, isSwim = false): string {
  // A missing limit becomes 0, which stands for no limit on that side.
  const { min = 0, max = 0 } = valueRange ?? {};
  const isPace = targetName === 'pace';
  // Paces are stored in minutes per km, so 60 turns them into seconds per km. 100 m take a tenth
  // of that, hence 6: a pace of 20 gives 1200 s per km or 120 s per 100 m.
  const figure = (value: number) => (isPace ? fmtClock(value * (isSwim ? 6 : 60)) : plainNumber(value));
  // The set drops a repeated figure, so equal limits, or limits that read the same once formatted,
  // show one number instead of a range. With one limit, the sign tells which side it is on.
  const figures =
    min && max ? [...new Set([min, max].map(figure))].join('–') : `${min ? '>' : '<'} ${figure(min || max)}`;
  return figures + (isPace && isSwim ? '/100m' : (UNITS[targetName] ?? ''));
}

/**
 * The French entries bring their own "de" or "d’", because the form depends on the word that
 * follows "limites".
 */
const LIMITS: ByTarget<string> = {
  hr: either('HR', 'de FC'),
  pace: either('pace', 'd’allure'),
  speed: either('speed', 'de vitesse'),
  power: either('power', 'de puissance'),
  cadence: either('cadence', 'de cadence'),
};

export const lightOnLimits = (targetKind: string): string =>
  either(
    `Light On for ${LIMITS[targetKind] ?? ''} limits`,
    `Lumière aux limites ${LIMITS[targetKind] ?? ''}`,
  );

/**
 * "step" explains the light at the start of a step, and "limit" the one that goes with the beeps
 * outside its target.
 */
export type StepInfo = 'step' | 'limit';

export const INFO_TEXTS: Record<StepInfo, string> = {
  step: either(
    "The backlight flashes when this step begins, together with the watch's step melody: handy with headphones on. The workout-finished screen flashes too if any step has this ticked.",
    'Le rétroéclairage s’allume au début de cette étape, avec la mélodie de la montre : pratique avec des écouteurs. L’écran de fin de séance s’allume aussi si cette case est cochée pour une étape.',
  ),
  limit: either(
    "The backlight flashes together with the two quick beeps the watch gives once you've been outside this step's target for 5 s, then every 15 s while you stay outside.",
    'Le rétroéclairage s’allume avec les deux bips courts que la montre émet lorsque vous êtes hors de la cible de cette étape depuis 5 s, puis toutes les 15 s tant que vous y restez.',
  ),
};
