import { either } from '../../base/language.ts';
import { storedClockDay } from './planFigures.ts';

/** The engine writes English, and so does the roadbook. Here stands what the screen shows to others; {} is what varies. */
const FRENCH: readonly (readonly [english: string, french: string])[] = [
  [
    'No refill (water/café/shop) found on this route.',
    'Aucun ravitaillement (eau, café, magasin) trouvé sur ce parcours.',
  ],
  ['No food found on this route.', 'Rien à manger trouvé sur ce parcours.'],
  [
    'Longest stretch with no refill: {} km (after km {})',
    'Plus longue distance sans ravitaillement : {} km (après le km {})',
  ],
  [
    'Longest stretch with no food: {} km (after km {})',
    'Plus longue distance sans rien à manger : {} km (après le km {})',
  ],
  ['Cemeteries (likely water): {}', "Cimetières (sans doute de l'eau) : {}"],
  ['Bike shop/repair: {}', 'Magasins et réparation de vélos : {}'],
  ['Accommodation: {}', 'Hébergements : {}'],
  ['Services: {}', 'Services : {}'],
  ['Also on the route: {} · +{} more types', 'Aussi sur le parcours : {} · +{} autres sortes'],
  ['Also on the route: {}', 'Aussi sur le parcours : {}'],
  [
    'At your planned times: longest stretch with no CONFIRMED-open refill {} km (after km {}, ~{}); if places with unknown hours are open, {} km. Of {} refill points: {} open, {} closed, {} unknown hours.',
    'À vos heures de passage : plus longue distance sans ravitaillement ouvert À COUP SÛR, {} km (après le km {}, ~{}) ; {} km si les lieux aux horaires inconnus sont ouverts. Sur {} points de ravitaillement : {} ouverts, {} fermés, {} aux horaires inconnus.',
  ],
  [
    'Food: {} km with none confirmed open (after km {}, ~{}); {} km if unknown-hours places are open.',
    'Nourriture : {} km sans lieu ouvert à coup sûr (après le km {}, ~{}) ; {} km si les lieux aux horaires inconnus sont ouverts.',
  ],
  [
    "Opening hours are OpenStreetMap's, where published (none are guessed); public holidays are not considered.",
    "Les horaires sont ceux d'OpenStreetMap, là où ils sont publiés (aucun n'est deviné) ; les jours fériés ne sont pas pris en compte.",
  ],
  ['Steep climb from km {}: +{} m at {}%', 'Montée raide dès le km {} : +{} m à {}\u00a0%'],
  ['Big climb from km {}: +{} m at {}%', 'Longue montée dès le km {} : +{} m à {}\u00a0%'],
  ['Climb from km {}: +{} m at {}%', 'Montée dès le km {} : +{} m à {}\u00a0%'],
  ['{}: OVER cutoff by {}', '{} : HORS DÉLAI de {}'],
  ['{}: tight cutoff — only {} margin', '{} : délai serré, seulement {} de marge'],
  ["{}: arrive {} before it opens — you'd wait", "{} : arrivée {} avant l'ouverture, il faudrait attendre"],
  ['{}: reached after dark', '{} : atteint de nuit'],
  [
    'No drinking water found on route — carry/plan resupply',
    "Pas d'eau potable trouvée sur le parcours : à emporter ou à prévoir",
  ],
  [
    '{} km without water after km {} — needs ~{} L (> {} carried)',
    '{} km sans eau après le km {} : il faut ~{} L (plus que les {} emportés)',
  ],
  ['{} km without water after km {}', '{} km sans eau après le km {}'],
  ['No food for {} km after km {}', 'Rien à manger pendant {} km après le km {}'],
  [
    'Night {}: rest {} ({} h) at km {} - an equal-distance split would end this day at km {} ({} km).',
    'Nuit {} : repos {} ({} h) au km {}. Des étapes égales finiraient cette journée au km {} ({} km).',
  ],
  [
    'No accommodation within {} km of km {} - plan a bivouac or move the rest.',
    'Aucun hébergement à moins de {} km du km {} : prévoyez un bivouac ou déplacez le repos.',
  ],
  [
    'Nearest bed: {} at km {} ({} km); {} within {} km.',
    'Lit le plus proche : {} au km {} ({} km) ; {} à moins de {} km.',
  ],
  [
    'Your rest is shorter than the ~{} h a night that a ride this long usually needs ({} night{}).',
    "Vous dormez moins que les ~{} h par nuit qu'il faut d'habitude sur un tel parcours ({} nuit{}).",
  ],
  [
    'Sleep-science model (sleep pressure + body clock shifted to your usual {}), not fitted to your rides; treat alertness as relative.',
    "Modèle issu de la recherche sur le sommeil (besoin de sommeil et horloge du corps, calée sur vos heures habituelles {}), non ajusté à vos sorties : l'éveil est à prendre comme relatif.",
  ],
  ['circadian low', "creux de l'horloge du corps"],
  ['dark', 'nuit'],
  ['bright moon', 'clair de lune'],
  ['half moon', 'demi-lune'],
  ['cold ({})', 'froid ({})'],
  ['Finish', 'Arrivée'],
  ['route has no distance (no GPX or points)', 'ce fichier ne contient pas de parcours'],
  ['no roadbook text or readable PDF provided', 'aucun texte'],
  [
    "no control rows found (expected lines like 'C1 - PLACE ... 112,5 ... 12:30')",
    'aucune ligne de contrôle trouvée (par exemple « C1 - LIEU ... 112,5 ... 12:30 »)',
  ],
  ['could not read distance/moving-time from that FIT', 'ce FIT ne dit ni distance ni durée'],
  [
    'ride too short/steep to place you on the curve',
    'sortie trop courte ou trop raide pour en tirer une vitesse',
  ],
  ['could not read that FIT', 'ce FIT est illisible'],
  ['not a FIT file ({})', "ce n'est pas un fichier FIT"],
  ['Control {}', 'Contrôle {}'],
];

const phrases = FRENCH.map(([english, french]) => {
  const plain = english.replace(/[.+*?^$()[\]\\|]/g, '\\$&');
  return { form: new RegExp(`^${plain.replaceAll('{}', '(.*?)')}$`), french };
});

/** An unknown text stays as it is. */
export function frenchOf(text: string): string {
  for (const { form, french } of phrases) {
    const values = form.exec(text)?.slice(1);
    if (values) return french.replaceAll('{}', () => inFrench(values.shift() ?? ''));
  }
  return text;
}

const inFrench = (value: string) =>
  /^[A-Z][a-z]{2} \d\d:\d\d$/.test(value) ? storedClockDay(value, (_, french) => french) : frenchOf(value);

/** One of the engine's lines, in the reader's language. */
export const told = (text: string): string => either(text, frenchOf(text));
