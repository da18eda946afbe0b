/*
 * Lists the fields that a data screen can show, in groups with an English and a French title, and
 * derives from them the table of names by code. The groups are the only place where a field is
 * defined: the table follows from them, and the check in encodePages follows from the table. EMPTY
 * is a code like the others, so a blank cell takes up a place in its screen and counts towards the
 * limits on fields.
 */
import { fieldGroup, fieldNames } from '../fieldGroups.ts';

/** A cell that shows nothing. */
export const EMPTY = 255;

/**
 * Each entry is the decimal code, the English name and, after the equals sign, the French one; a
 * few such as "170 VAM" have a single name. Entries are separated by a comma and a space. Where a
 * list runs over several strings, each string but the last has to end with that separator, or two
 * entries would run into one. The codes aren't in numerical order within a group. A code has to be
 * unique across all groups and at most 255, because a screen stores it in one byte.
 */
export const FIELD_GROUPS = [
  fieldGroup(
    'Speed',
    'Vitesse',
    '16 Speed = Vitesse, 17 Avg Speed = Vitesse moy., 18 Max Speed = Vitesse max, ' +
      '19 [lap] Avg Speed = Vitesse moy. tour, 20 [lap] Max Speed = Vitesse max tour, ' +
      '27 PRE Avg SPD = Vitesse moy. tour préc., 28 PRE Max SPD = Vitesse max tour préc., ' +
      '26 BEST SPD = Meilleure vitesse',
  ),
  fieldGroup(
    'Cadence',
    'Cadence',
    '32 Current CAD = Cadence, 33 Avg CAD = Cadence moy., 34 Max CAD = Cadence max, ' +
      '35 [lap] Avg CAD = Cadence moy. tour, 36 [lap] Max CAD = Cadence max tour, ' +
      '43 PRE Avg CAD = Cadence moy. tour préc., 44 PRE Max CAD = Cadence max tour préc.',
  ),
  fieldGroup(
    'Heart rate',
    'Fréquence cardiaque',
    '48 Current HR = Fréq. cardiaque, 49 Avg HR = FC moy., 50 Max HR = FC max, ' +
      '51 [lap] Avg HR = FC moy. tour, 52 [lap] Max HR = FC max tour, 59 PRE AVG HR = FC moy. tour préc., ' +
      '61 Heart Rate Zones = Zones FC, 60 LTHR% = % FC seuil, 58 MHR% = % FC max',
  ),
  fieldGroup(
    'Power',
    'Puissance',
    '64 Current Power = Puissance, 65 Avg Power = Puissance moy., 66 Max Power = Puissance max, ' +
      '67 [lap] Avg Power = Puissance moy. tour, 68 [lap] Max Power = Puissance max tour, ' +
      '69 Avg Power (last lap) = Puissance moy. dernier tour, ' +
      '70 Max Power (last lap) = Puissance max dernier tour, 71 Estimated power = Puissance estimée, ' +
      '80 3S POWER = Puissance 3 s, 81 5S POWER = Puissance 5 s, 82 10S POWER = Puissance 10 s, ' +
      '83 15S POWER = Puissance 15 s, 84 3S AP MAX = Puissance max 3 s, 85 5S AP MAX = Puissance max 5 s, ' +
      '86 10S AP MAX = Puissance max 10 s, 87 15S AP MAX = Puissance max 15 s, 96 Normalized Power® = Puissance normalisée, ' +
      '97 Training Stress® = Charge d’entraînement, 98 Intensity Factor® = Facteur d’intensité, 99 Variability Index = Indice de variabilité, ' +
      '106 FTP% = % FTP, 90 Power kJ = Énergie (kJ), 100 BALANCE = Équilibre, ' +
      '91 Avg Left/Right Balance = Équilibre G/D moy., 92 3s Left/Right Balance = Équilibre G/D 3 s, ' +
      '93 5s Left/Right Balance = Équilibre G/D 5 s, 94 15s Left/Right Balance = Équilibre G/D 15 s, ' +
      '101 Torque effectiveness = Efficacité du couple, 102 Pedal Smoothness = Fluidité du pédalage, ' +
      '107 POWER ZONE = Zone de puissance, 108 W/KG, 111 3s Power-to-Weight Ratio = W/kg 3 s, ' +
      '109 LAP W/KG = W/kg tour, 110 PRE W/KG = W/kg tour préc.',
  ),
  fieldGroup(
    'Distance',
    'Distance',
    '113 Total Distance = Distance totale, 114 [lap] Total Distance = Distance tour, ' +
      '115 PRE DIST = Distance tour préc.',
  ),
  fieldGroup(
    'Slope',
    'Pente',
    '128 Current Slope = Pente, 129 Avg Slope = Pente moy., 130 Max Slope = Pente max, ' +
      '131 [lap] Avg Slope = Pente moy. tour, 132 [lap] Max Slope = Pente max tour',
  ),
  fieldGroup(
    'Elevation',
    'Altitude',
    '144 Current Elev. = Altitude, 145 Avg Elev. = Altitude moy., 146 Max Elev. = Altitude max, ' +
      '147 [lap] Avg Elev. = Altitude moy. tour, 148 [lap] Max Elev. = Altitude max tour',
  ),
  fieldGroup(
    'Elevation gain & loss',
    'Dénivelé',
    '160 ELE ASCENT = Dénivelé +, 165 ELE DESCENT = Dénivelé −, 161 LAP ASCENT = Dénivelé + tour, ' +
      '166 LAP DESCENT = Dénivelé − tour, 170 VAM, 174 PRE GAIN = Dénivelé + tour préc., ' +
      '172 Vertical descent speed VDM = Vitesse de descente VDM, 175 PRE LOSS = Dénivelé − tour préc., ' +
      '169 Ascent/descent 1 = Dénivelé 1, 171 Ascent/descent 2 = Dénivelé 2, ' +
      '173 Ascent/descent 3 = Dénivelé 3',
  ),
  fieldGroup(
    'Time',
    'Temps',
    '177 Moving Time = Temps en mouvement, 178 [lap] Time = Temps tour, 176 Total = Temps total, ' +
      '179 Clock = Heure, 180 Sunset Time = Coucher du soleil, 181 Sunrise Time = Lever du soleil, ' +
      '186 Previous lap time = Temps tour préc., 187 Best Time = Meilleur temps',
  ),
  fieldGroup(
    'Calories',
    'Calories',
    '242 Calories, 243 [lap] Calories = Calories tour, 250 CAL/H = Calories/h',
  ),
  fieldGroup('Others', 'Autres', '240 Total laps = Nombre de tours, 241 Current Temp = Température'),
  fieldGroup(
    'Electronic shifting',
    'Dérailleur électronique',
    '192 Gear = Vitesse engagée, 193 Front Gear = Plateau, 194 Rear Gear = Pignon, ' +
      '195 Front Power = Batterie avant, 196 Rear Power = Batterie arrière',
  ),
  fieldGroup('Empty', 'Vide', `${EMPTY} Empty = Vide`),
];

/**
 * encodePages looks up every code here and throws on one that isn't listed, such as 12, so a new
 * field can be written to the device once it has an entry above. decodePages doesn't use this
 * table: it returns the codes as the device sent them, whether or not they have a name.
 */
export const FIELD_NAMES = fieldNames(FIELD_GROUPS);
