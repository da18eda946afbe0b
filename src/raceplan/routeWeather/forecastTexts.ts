import { either } from '../../base/language.ts';
import type { WindRelation } from '../engine/wind.ts';

/** The planner writes English; these are its sentences about a forecast in French. */
const SENTENCES: readonly [english: RegExp, french: string][] = [
  [/^Finish (\S+)\./, 'Arrivée à $1.'],
  [
    /^You'll finish (\S+) — about (\d+) min of daylight to spare\./,
    'Arrivée à $1, avec environ $2 min de jour en réserve.',
  ],
  [
    /^You'll finish ~(\d+) min after dark \((\S+)\) — bring a headlamp\./,
    'Arrivée à $2, environ $1 min après le coucher du soleil : prenez une lampe frontale.',
  ],
  [/^Sunset (\S+)\./, 'Coucher du soleil à $1.'],
  [/^Civil dusk (\S+)\./, 'Crépuscule civil à $1.'],
  [/^Daylight runs out around km (\S+)\./, 'La nuit tombe vers le km $1.'],
  [/^No sunset today at this latitude\./, 'Pas de coucher de soleil aujourd’hui à cette latitude.'],
  [/^The sun stays down today\./, 'Le soleil ne se lève pas aujourd’hui.'],
  [/^the start needs a time such as 09:00/, 'le départ demande une heure comme 09:00'],
  [/^the pace has to be above 0 km\/h/, 'l’allure doit dépasser 0 km/h'],
  [/^a route needs at least 2 points/, 'un parcours demande au moins 2 points'],
  [/^route has zero length/, 'le parcours a une longueur nulle'],
  [
    /^forecast fetch failed or returned wrong length/,
    'le service météo n’a pas donné de prévision pour ce parcours',
  ],
];
const MOONLIGHT = / A (\d+)% (.+) rises (\S+)\.$/;

const PHASES: Readonly<Record<string, string>> = {
  'new moon': 'nouvelle lune',
  'waxing crescent': 'premier croissant',
  'first quarter': 'premier quartier',
  'waxing gibbous': 'lune gibbeuse croissante',
  'full moon': 'pleine lune',
  'waning gibbous': 'lune gibbeuse décroissante',
  'last quarter': 'dernier quartier',
  'waning crescent': 'dernier croissant',
};

/** What the planner says, in the reader's language. */
export const plannerText = (text: string): string => either(text, inFrench(text));

export function inFrench(text: string): string {
  const found = SENTENCES.find(([english]) => english.test(text));
  return (found ? text.replace(...found) : text).replace(
    MOONLIGHT,
    (_, percent, phase, time) => ` Lune à ${percent} % (${PHASES[phase] ?? phase}), lever à ${time}.`,
  );
}

export const moonPhaseText = (phase: string): string => either(phase, PHASES[phase] ?? phase);

export const windText = (wind: WindRelation): string =>
  ({
    headwind: either('headwind', 'de face'),
    crosswind: either('crosswind', 'de côté'),
    tailwind: either('tailwind', 'dans le dos'),
  })[wind];
