/*
 * Holds what the app knows about the device's screens: the fields that can be chosen, with their
 * codes and their names in two languages, and the arrangement of the cells. The picker offers
 * `GRID_GROUPS`, and `FIELD_NAME` is built from the same groups, so a field is added in one place.
 * `GRID_TABLE` knows nothing of codes: it is looked up by the number of fields, and its first cell
 * belongs to the first field shown, the second to the second, and so on.
 */
import { fieldGroup, fieldNames } from '../fieldGroups.ts';

/**
 * An entry is a code, the English name and, after `=`, the French one, as in `18 Grade = Pente`;
 * `24 Cadence` has one name for both. Entries are separated by a comma and a space, so a string
 * that is continued on the next line has to end with them. The code is the number written to the
 * device's file, which makes it the part that must not change, while a name is just for display.
 */
export const GRID_GROUPS = [
  fieldGroup(
    'Time',
    'Temps',
    '7 Time = Heure, 8 Ride Time = Temps roulé, 9 Trip Time = Temps total, 51 Lap Time = Temps tour, ' +
      '60 Lap Count = Nombre de tours, 52 Last Lap Time = Temps dernier tour, 10 Sunrise = Lever du soleil, ' +
      '11 Sunset = Coucher du soleil',
  ),
  fieldGroup(
    'Speed',
    'Vitesse',
    '2 Speed = Vitesse, 3 Avg Speed = Vitesse moy., 4 Max Speed = Vitesse max, ' +
      '46 Lap Avg Speed = Vitesse moy. tour, 48 Last Lap Avg Speed = Vitesse moy. dernier tour, ' +
      '47 Lap Max Speed = Vitesse max tour',
  ),
  fieldGroup(
    'Distance',
    'Distance',
    '5 Distance, 49 Lap Distance = Distance tour, 59 ODO = Distance totale, ' +
      '50 Last Lap Distance = Distance dernier tour, 64 Trip1 = Distance partielle 1, 65 Trip2 = Distance partielle 2',
  ),
  fieldGroup(
    'Altitude',
    'Altitude',
    '14 Altitude, 18 Grade = Pente, 16 Alt. Gain = Dénivelé +, 17 Alt. Loss = Dénivelé −, ' +
      '19 Uphill Dist. = Distance montée, 20 Downhill Dist. = Distance descente, 15 Max Alt. = Altitude max',
  ),
  fieldGroup('Energy', 'Énergie', '81 Power Kilojoules = Énergie (kJ), 0 Calories'),
  fieldGroup('Temperature', 'Température', '1 Temp. = Température'),
  fieldGroup(
    'HR',
    'FC',
    '21 Heart Rate = Fréq. cardiaque, 22 Avg Heart Rate = FC moy., 23 Max Heart Rate = FC max, ' +
      '43 Max Heart Rate % = % FC max, 44 LTHR% = % FC seuil, 80 Heart Rate Zone = Zone FC, ' +
      '42 LTHR Zone = Zone FC seuil, 53 Lap Avg HR = FC moy. tour, 56 Lap LTHR% = % FC seuil tour, ' +
      '55 Lap MHR % = % FC max tour, 57 Last Lap  Avg HR = FC moy. dernier tour',
  ),
  fieldGroup(
    'Cadence',
    'Cadence',
    '24 Cadence, 25 Avg Cadence = Cadence moy., 26 Max Cadence = Cadence max, ' +
      '61 Lap Avg Cadence = Cadence moy. tour, 58 Last Lap  Avg Cadence = Cadence moy. dernier tour',
  ),
  fieldGroup(
    'Power',
    'Puissance',
    '29 Power Now = Puissance, 31 Avg Power = Puissance moy., 30 Max Power = Puissance max, ' +
      '38 Lap Avg  Power = Puissance moy. tour, 39 Lap Max  Power = Puissance max tour, ' +
      '28 3s Power = Puissance 3 s, 79 10s Power = Puissance 10 s, 27 30s Power = Puissance 30 s, ' +
      '69 Normalized Power = Puissance normalisée, ' +
      '70 Training Stress Score = Charge d’entraînement, 68 Intensity Factor = Facteur d’intensité, ' +
      '66 Specific Power = Puissance par kg, 32 FTP Zone = Zone FTP, 36 FTP% = % FTP, 33 MAP Zone = Zone PMA, ' +
      '37 MAP% = % PMA, 89 Lap  Normalized Power = Puissance normalisée tour, ' +
      '40 Last Lap Avg Power = Puissance moy. dernier tour, ' +
      '41 Last Lap  Max Power = Puissance max dernier tour, 91 Left Power = Puissance gauche, ' +
      '92 Right Power = Puissance droite',
  ),
  fieldGroup(
    'Pedal Analysis',
    'Analyse du pédalage',
    '71 Current PB L-R = Équilibre G-D, 72 Avg PB L-R = Équilibre moy. G-D, ' +
      '76 Current PS L-R = Fluidité G-D, 77 Avg PS L-R = Fluidité moy. G-D, 78 Max PS L-R = Fluidité max G-D, ' +
      '73 Current TE L-R = Efficacité G-D, 74 Avg TE L-R = Efficacité moy. G-D, ' +
      '75 Max TE L-R = Efficacité max G-D',
  ),
  fieldGroup('Heading', 'Cap', '82 Heading = Cap'),
  fieldGroup(
    'Di2 / E-Shifting',
    'Di2 / dérailleur électronique',
    '83 Di2 battery level = Batterie Di2, 84 Front Gear = Plateau, 85 Rear Gear = Pignon, ' +
      '86 Gears = Vitesses, 87 Gear Combo = Plateau et pignon, 88 Gear Ratio = Rapport de transmission, ' +
      '90 ESS battery level = Batterie dérailleur',
  ),
];

/**
 * `patchGrid` refuses a code that isn't in here, so a field has to be listed above before it can
 * be written. A code read from the device may still be absent, and the preview then shows its
 * number.
 */
export const FIELD_NAME = fieldNames(GRID_GROUPS);

/**
 * Both numbers are percentages of the whole screen. The rows of a layout may not exceed 100 in
 * height, because the preview clips what runs over: six fields give 33 + 33 + 34 = 100, seven give
 * 33 + 33 + 16 + 17 = 99.
 */
type Cell = readonly [widthPercent: number, heightPercent: number];
/**
 * A cell with a row to itself. Three fields, `[whole(75), ...pair(25)]`, become [100, 75], [50,
 * 25] and [50, 25]: a large one above two small ones.
 */
const whole = (height: number): Cell => [100, height];
/** Two cells side by side. */
const pair = (height: number): Cell[] => [
  [50, height],
  [50, height],
];

/** How the device lays out the cells of a screen, by the number of cells. */
export const GRID_TABLE: Readonly<Record<number, readonly Cell[]>> = {
  2: [whole(75), whole(25)],
  3: [whole(75), ...pair(25)],
  4: [whole(33), whole(33), ...pair(34)],
  5: [whole(50), ...pair(25), ...pair(25)],
  6: [...pair(33), ...pair(33), ...pair(34)],
  7: [...pair(33), ...pair(33), whole(16), ...pair(17)],
  8: [...pair(33), ...pair(33), ...pair(16), ...pair(17)],
  9: [...pair(33), whole(16), ...pair(16), ...pair(17), ...pair(17)],
  10: [...pair(33), ...pair(16), ...pair(16), ...pair(17), ...pair(17)],
};
