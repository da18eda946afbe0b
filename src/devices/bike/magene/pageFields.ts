import { fieldGroup, fieldNames } from '../fieldGroups.ts';

/** A cell that shows nothing. */
export const EMPTY = 255;

export const FIELD_GROUPS = [
  fieldGroup(
    'Speed',
    'Vitesse',
    '16 Speed, 17 Avg Speed, 18 Max Speed, 19 [lap] Avg Speed, 20 [lap] Max Speed, 27 PRE Avg SPD, 28 PRE Max SPD, ' +
      '26 BEST SPD',
  ),
  fieldGroup(
    'Cadence',
    'Cadence',
    '32 Current CAD, 33 Avg CAD, 34 Max CAD, 35 [lap] Avg CAD, 36 [lap] Max CAD, 43 PRE Avg CAD, 44 PRE Max CAD',
  ),
  fieldGroup(
    'Heart rate',
    'Fréquence cardiaque',
    '48 Current HR, 49 Avg HR, 50 Max HR, 51 [lap] Avg HR, 52 [lap] Max HR, 59 PRE AVG HR, 61 Heart Rate Zones, ' +
      '60 LTHR%, 58 MHR%',
  ),
  fieldGroup(
    'Power',
    'Puissance',
    '64 Current Power, 65 Avg Power, 66 Max Power, 67 [lap] Avg Power, 68 [lap] Max Power, ' +
      '69 Avg Power (last lap), 70 Max Power (last lap), 71 Estimated power, 80 3S POWER, 81 5S POWER, ' +
      '82 10S POWER, 83 15S POWER, 84 3S AP MAX, 85 5S AP MAX, 86 10S AP MAX, 87 15S AP MAX, ' +
      '96 Normalized Power®, 97 Training Stress®, 98 Intensity Factor®, 99 Variability Index, 106 FTP%, ' +
      '90 Power kJ, 100 BALANCE, 91 Avg Left/Right Balance, 92 3s Left/Right Balance, 93 5s Left/Right Balance, ' +
      '94 15s Left/Right Balance, 101 Torque effectiveness, 102 Pedal Smoothness, 107 POWER ZONE, 108 W/KG, ' +
      '111 3s Power-to-Weight Ratio, 109 LAP W/KG, 110 PRE W/KG',
  ),
  fieldGroup('Distance', 'Distance', '113 Total Distance, 114 [lap] Total Distance, 115 PRE DIST'),
  fieldGroup(
    'Slope',
    'Pente',
    '128 Current Slope, 129 Avg Slope, 130 Max Slope, 131 [lap] Avg Slope, 132 [lap] Max Slope',
  ),
  fieldGroup(
    'Elevation',
    'Altitude',
    '144 Current Elev., 145 Avg Elev., 146 Max Elev., 147 [lap] Avg Elev., 148 [lap] Max Elev.',
  ),
  fieldGroup(
    'Elevation gain & loss',
    'Dénivelé',
    '160 ELE ASCENT, 165 ELE DESCENT, 161 LAP ASCENT, 166 LAP DESCENT, 170 VAM, 174 PRE GAIN, ' +
      '172 Vertical descent speed VDM, 175 PRE LOSS, 169 Ascent/descent 0xA9, 171 Ascent/descent 0xAB, ' +
      '173 Ascent/descent 0xAD',
  ),
  fieldGroup(
    'Time',
    'Temps',
    '177 Moving Time, 178 [lap] Time, 176 Total, 179 Clock, 180 Sunset Time, 181 Sunrise Time, ' +
      '186 Previous lap time, 187 Best Time',
  ),
  fieldGroup('Calories', 'Calories', '242 Calories, 243 [lap] Calories, 250 CAL/H'),
  fieldGroup('Others', 'Autres', '240 Total laps, 241 Current Temp'),
  fieldGroup(
    'Electronic shifting',
    'Dérailleur électronique',
    '192 Gear, 193 Front Gear, 194 Rear Gear, 195 Front Power, 196 Rear Power',
  ),
  fieldGroup('Empty', 'Vide', `${EMPTY} Empty`),
];

export const FIELD_NAMES = fieldNames(FIELD_GROUPS);
