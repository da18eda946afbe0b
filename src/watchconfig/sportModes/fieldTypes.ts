/*
 * Turns the numeric codes of screen fields and screen templates into names, and such names into
 * text for the user. One table feeds a list, a lookup from code to name and a lookup from name to
 * an English and French label. fieldTypeName takes the code; the name it returns is what
 * fieldTypeLabel and builtInScreenName work from. The lookups are built once on loading, while the
 * language is picked in each call. Unknown input doesn't throw: it comes out as hexadecimal,
 * unchanged or as an empty string.
 */
import type { Both } from '../../base/defineTexts.ts';
import { either } from '../../base/language.ts';

/**
 * The codes for what a field of a data screen shows, and for the template that a screen is drawn with. The order is the
 * same as in the picker.
 */
const ROWS: readonly (readonly [value: number, name: string, english?: string, french?: string])[] = [
  [0, 'FT_SHORTCUT', 'Shortcut', 'Raccourci'],
  [1, 'FT_TIME', 'Day time', 'Heure'],
  [2, 'FT_TIME_SEC', 'Time (with seconds)', 'Heure (avec secondes)'],
  [3, 'FT_DATE', 'Date', 'Date'],
  [4, 'FT_WEEKDAY', 'Weekday', 'Jour de la semaine'],
  [5, 'FT_TIMER', 'Chrono', 'Chrono'],
  [6, 'FT_ALTI', 'Altitude', 'Altitude'],
  [7, 'FT_BARO', 'Sea level air pressure', 'Pression au niveau de la mer'],
  [8, 'FT_COMPASS', 'Compass Heading', 'Cap boussole'],
  [9, 'FT_HEART_RATE_AVG', 'Avg heart rate', 'FC moyenne'],
  [10, 'FT_DISTANCE', 'Distance', 'Distance'],
  [11, 'FT_VELOCITY', 'Speed', 'Vitesse'],
  [12, 'FT_AVGSPEED', 'Average speed', 'Vitesse moyenne'],
  [13, 'FT_TEMPERATURE', 'Temperature', 'Température'],
  [14, 'FT_BARO_GRAPH', 'Barograph', 'Barographe'],
  [15, 'FT_ALTI_GRAPH', 'Altitude Graph', 'Graphique d’altitude'],
  [16, 'FT_COMPASSCARDINAL', 'Compass Direction', 'Direction boussole'],
  [17, 'FT_TOTAL_CALORIES', 'Calories', 'Calories'],
  [18, 'FT_REF_ALTI', 'Reference Altitude', 'Altitude de référence'],
  [19, 'FT_ENERGY_SYMBOL', 'Energy Level', 'Niveau d’énergie'],
  [20, 'FT_HEART_RATE_PEAK', 'Heart Rate (peak)', 'FC maximale'],
  [21, 'FT_HEART_RATE_CURR', 'Heart rate', 'Fréquence cardiaque'],
  [22, 'FT_HEART_RATE_GRAPH', 'Heart Rate Graph', 'Graphique FC'],
  [23, 'FT_CADENCE', 'Cadence', 'Cadence'],
  [24, 'FT_NAVI_ARROW', 'Navigation Arrow', 'Flèche de navigation'],
  [25, 'FT_NAVI_DISTANCE', 'Navigation Distance', 'Distance de navigation'],
  [26, 'FT_NAVI_DIRECTION', 'Navigation Direction', 'Direction de navigation'],
  [27, 'FT_DUAL_TIME', 'Dual time', 'Double fuseau'],
  [28, 'FT_PACE', 'Pace', 'Allure'],
  [29, 'FT_AVG_PACE', 'Average pace', 'Allure moyenne'],
  [30, 'FT_RECOVERY_TIME', 'Recovery Time', 'Temps de récupération'],
  [31, 'FT_TE', 'Peak Training Effect', 'Training Effect maximal'],
  [32, 'FT_EXERCISE_ALTI_GRAPH', 'Altitude Graph (exercise)', 'Graphique d’altitude (exercice)'],
  [51, 'FT_RULE_ENGINE_0', 'Suunto App Slot 1', 'Suunto App 1'],
  [52, 'FT_RULE_ENGINE_1', 'Suunto App Slot 2', 'Suunto App 2'],
  [53, 'FT_RULE_ENGINE_2', 'Suunto App Slot 3', 'Suunto App 3'],
  [54, 'FT_STOPWATCH_ABC', 'Stopwatch', 'Chronomètre'],
  [55, 'FT_SW_ABC_LAP_TIME', 'Stopwatch Lap Time', 'Chronomètre : temps du tour'],
  [56, 'FT_SW_ABC_LAP', 'Stopwatch Lap', 'Chronomètre : tour'],
  [57, 'FT_SW_TIME', 'Stopwatch Time', 'Chronomètre : temps'],
  [58, 'FT_DEVELOPER_TITLE', 'Developer Title', 'Titre développeur'],
  [59, 'FT_TEXT_ADJUST', 'Text Adjust', 'Réglage de texte'],
  [60, 'FT_CALIBRATED_DISTANCE', 'Distance (calibrated)', 'Distance (étalonnée)'],
  [61, 'FT_INTERVAL_VALUE', 'Interval Value', 'Valeur d’intervalle'],
  [62, 'FT_INTERVAL_TITLE', 'Interval Title', 'Titre d’intervalle'],
  [63, 'FT_SPLIT_LAP_DISTANCE', 'Split/Lap Distance', 'Distance intermédiaire / du tour'],
  [64, 'FT_SWIM_STYLE_TITLE', 'Swim Style Title', 'Titre du style de nage'],
  [66, 'FT_DRILL_TITLE', 'Drill Title', 'Titre d’exercice technique'],
  [68, 'FT_BATTERY_CHARGE', 'Battery charge', 'Charge de la batterie'],
  [70, 'FT_SPORT_LAP_STOPWATCH', 'Current activity duration', 'Durée de l’activité en cours'],
  [72, 'FT_SPORT_LAP_AVGSPEED', 'Current activity avg speed', 'Vitesse moy. de l’activité en cours'],
  [74, 'FT_BIKE_POWER_AVG', 'Average power', 'Puissance moyenne'],
  [76, 'FT_BIKE_POWER_10S', 'Power 10s', 'Puissance 10 s'],
  [78, 'FT_BIKE_POWER_LAP', 'Lap power', 'Puissance du tour'],
  [80, 'FT_BIKE_POWER_LAP_MAX', 'Lap maximum power', 'Puissance maximale du tour'],
  [82, 'FT_SWIM_STYLE', 'Previous pool length style', 'Style de la longueur précédente'],
  [84, 'FT_SWIM_STROKES', 'Swim Strokes', 'Mouvements de nage'],
  [86, 'FT_SWIM_PACE', 'Swim Pace', 'Allure de nage'],
  [88, 'FT_SWIM_AVG_PACE', 'Average swim pace', 'Allure de nage moyenne'],
  [90, 'FT_SWIM_LAP_DISTANCE', 'Lap distance', 'Distance du tour'],
  [92, 'FT_SWIM_LAP_RATE', 'Lap stroke rate', 'Fréquence de nage du tour'],
  [94, 'FT_SWIM_LAP_SWOLF', 'Lap avg SWOLF', 'SWOLF moyen du tour'],
  [96, 'FT_SWIM_POOL_STROKES', 'Pool Swim Strokes', 'Mouvements en piscine'],
  [98, 'FT_SWIM_POOL_PACE', 'Pool Swim Pace', 'Allure en piscine'],
  [100, 'FT_SWIM_INT_TIME', 'Interval duration', 'Durée de l’intervalle'],
  [102, 'FT_SWIM_INT_STROKES', 'Interval stroke count', 'Mouvements de l’intervalle'],
  [104, 'FT_SWIM_INT_PACE', 'Interval pace', 'Allure de l’intervalle'],
  [106, 'FT_SWIM_REST_TIME', 'Rest time', 'Temps de repos'],
  [256, 'PID_RUNNER_GPS_TEMPLATE_1'],
  [257, 'PID_RUNNER_GPS_TEMPLATE_1G_GRAPH'],
  [258, 'PID_RUNNER_GPS_TEMPLATE_2'],
  [259, 'PID_RUNNER_GPS_TEMPLATE_3'],
  [260, 'PID_RUNNER_GPS_TEMPLATE_4'],
  [261, 'PID_RUNNER_GPS_TEMPLATE_5'],
  [262, 'PID_RUNNER_GPS_TEMPLATE_6'],
  [263, 'PID_RUNNER_GPS_TEMPLATE_7_WAYPOINT'],
  [264, 'PID_RUNNER_GPS_TEMPLATE_8_LOCATION'],
  [265, 'PID_RUNNER_GPS_TEMPLATE_9_WAYPOINT_NAME'],
  [272, 'PID_RUNNER_GPS_TEMPLATE_10_INPUT'],
  [273, 'PID_RUNNER_GPS_TEMPLATE_11_COMPASS_NAVIGATE'],
  [274, 'PID_RUNNER_GPS_TEMPLATE_12_SETTINGS'],
  [275, 'PID_RUNNER_GPS_TEMPLATE_13_TWOWAY_CHOICE'],
  [276, 'PID_RUNNER_GPS_TEMPLATE_14_ONEWAY_CHOICE'],
  [277, 'PID_RUNNER_GPS_TEMPLATE_15_ADJUST'],
  [278, 'PID_RUNNER_GPS_TEMPLATE_16_LOADING'],
  [279, 'PID_RUNNER_GPS_TEMPLATE_17_POPUP'],
  [280, 'PID_RUNNER_GPS_TEMPLATE_18_MEMORY'],
  [281, 'PID_RUNNER_GPS_TEMPLATE_19_MODE_TITLE'],
  [288, 'PID_RUNNER_GPS_TEMPLATE_20_CALIBRATION'],
  [289, 'PID_RUNNER_GPS_TEMPLATE_21_UTMMGRS_LOCATION'],
  [290, 'PID_RUNNER_GPS_TEMPLATE_22_NAVIGATION'],
  [291, 'PID_RUNNER_GPS_TEMPLATE_11_MILS_COMPASS_NAVIGATE'],
  [336, 'PID_RUNNER_GPS_TEMPLATE_50_MAP_DRAW'],
  [512, 'PID_RUNNER_GPS_TEMPLATE_100_DEBUG'],
  [65534, 'MT_NONE'],
  [33, 'FT_ASCENT', 'Ascent', 'Dénivelé +'],
  [34, 'FT_DESCENT', 'Descent', 'Dénivelé −'],
  [44, 'FT_VERTICAL_SPEED', 'Vertical speed', 'Vitesse verticale'],
  [45, 'FT_LAP_NUMBER', 'Lap number', 'Numéro du tour'],
  [46, 'FT_LAP_TIME', 'Lap time', 'Temps du tour'],
  [47, 'FT_LAP_DISTANCE', 'Lap distance', 'Distance du tour'],
  [48, 'FT_LAP_AVG_PACE', 'Lap avg pace', 'Allure moyenne du tour'],
  [67, 'FT_BIKE_POWER', 'Power', 'Puissance'],
  [71, 'FT_SPORT_LAP_DISTANCE', 'Current activity distance', 'Distance de l’activité en cours'],
  [73, 'FT_SPORT_LAP_AVG_PACE', 'Current activity avg pace', 'Allure moy. de l’activité en cours'],
  [75, 'FT_BIKE_POWER_3S', 'Power 3s', 'Puissance 3 s'],
  [77, 'FT_BIKE_POWER_30S', 'Power 30s', 'Puissance 30 s'],
  [83, 'FT_SWIM_TOTAL_DISTANCE', 'Distance', 'Distance'],
  [87, 'FT_SWIM_AVG_STROKE_RATE', 'Average stroke rate', 'Fréquence de nage moyenne'],
  [89, 'FT_SWIM_AVG_SWOLF', 'Average SWOLF', 'SWOLF moyen'],
  [103, 'FT_SWIM_INT_STROKE_RATE', 'Interval stroke rate', 'Fréquence de nage de l’intervalle'],
  [105, 'FT_SWIM_INT_SWOLF', 'Interval avg SWOLF', 'SWOLF moyen de l’intervalle'],
  [107, 'FT_RULE_ENGINE_3', 'Suunto App Slot 4', 'Suunto App 4'],
  [108, 'FT_RULE_ENGINE_4', 'Suunto App Slot 5', 'Suunto App 5'],
  [110, 'FT_RULE_ENGINE_1_GRAPH', 'Suunto App Slot 2 (graph)', 'Suunto App 2 (graphique)'],
  [112, 'FT_RULE_ENGINE_3_GRAPH', 'Suunto App Slot 4 (graph)', 'Suunto App 4 (graphique)'],
  [173, 'FT_RUNNING_PERFORMANCE', 'Running performance', 'Performance de course'],
  [176, 'FT_RUNNING_PERFORMANCE_GRAPH', 'Running performance (graph)', 'Performance de course (graphique)'],
];

/**
 * Keeps the table's order, which isn't ascending: 65534 is followed by 33. A position in this list
 * is therefore no code: position 33, for example, holds 51 (FT_RULE_ENGINE_0).
 */
export const FIELD_TYPES = ROWS.map(([value, name]) => ({ value, name }));
/**
 * Each value may stand in the table only once: a Map keeps the last entry for a key, so a repeated
 * value would lose its earlier name here while FIELD_TYPES still listed both.
 */
const FIELD_TYPE_NAMES: ReadonlyMap<number, string> = new Map(ROWS.map(([value, name]) => [value, name]));
/**
 * Only rows with both texts get in, so the templates and MT_NONE have no entry. The pair is
 * English first, the order in which either takes its arguments. Labels aren't unique: FT_DISTANCE
 * and FT_SWIM_TOTAL_DISTANCE both read “Distance”, so a label can't be turned back into a name.
 */
const FIELD_TYPE_LABELS: ReadonlyMap<string, Both<string>> = new Map(
  ROWS.flatMap(([, name, english, french]) => (english && french ? [[name, [english, french]]] : [])),
);

/**
 * Has to match the start of the template names in the table, including the last underscore:
 * fieldTypeLabel cuts off exactly this many characters and takes what follows as the number.
 */
const TEMPLATE_PREFIX = 'PID_RUNNER_GPS_TEMPLATE_';

/** A value that isn't in the table is named by its hexadecimal form. */
export const fieldTypeName = (value: number): string =>
  FIELD_TYPE_NAMES.get(value) ?? `0x${value.toString(16).padStart(4, '0')}`;

/**
 * Tries the label table first, then builds a text from the parts of a template name, and otherwise
 * returns the name as it is. So MT_NONE stays MT_NONE, and code 40, which has no row and is named
 * 0x0028, is shown as 0x0028.
 */
export function fieldTypeLabel(name: string): string {
  const label = FIELD_TYPE_LABELS.get(name);
  if (label) return either(...label);
  if (!name.startsWith(TEMPLATE_PREFIX)) return name;
  // The head stays text because it may hold a letter: 1G_GRAPH gives the head 1G and the word
  // GRAPH, while a bare 1 gives no words.
  const [head, ...words] = name.slice(TEMPLATE_PREFIX.length).split('_');
  // Empty pieces, which two underscores in a row would leave, have to go first: word[0] would be
  // undefined for them and toUpperCase would throw.
  const text = words
    .filter(Boolean)
    .map((word) => word[0]!.toUpperCase() + word.slice(1).toLowerCase())
    .join(' ');
  // The dash appears only if there are words: template 256 gives “Screen 1”, and 272 gives “Screen
  // 10 - Input”. The words come from the name, so they stay English in French too.
  return `${either('Screen', 'Écran')} ${head}${text && ` - ${text}`}`;
}

/** What one of the watch's own screens shows; "" if unknown. */
export function builtInScreenName(templateName: string): string {
  if (templateName.includes('MAP_DRAW')) return either('Map', 'Carte');
  if (templateName.includes('COMPASS_NAVIGATE')) {
    const name = either('Compass / Navigate', 'Boussole / Navigation');
    // Templates 273 and 291 both get this far. Only the name of 291 contains MILS, and the
    // addition keeps the two compass screens apart.
    return templateName.includes('MILS') ? `${name} (mils)` : name;
  }
  // Doesn't catch the compass screens, whose names have NAVIGATE and not NAVIGATION. The word is
  // the same in both languages, so it needs no either.
  if (templateName.includes('NAVIGATION')) return 'Navigation';
  // Among the table's templates only 257 has GRAPH in its name. The rest, and hexadecimal names
  // such as 0x0127, give the empty string.
  return templateName.includes('GRAPH') ? either('Graph', 'Graphique') : '';
}
