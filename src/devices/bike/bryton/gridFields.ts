import { fieldGroup, fieldNames } from '../fieldGroups.ts';

export const GRID_GROUPS = [
  fieldGroup(
    'Time',
    'Temps',
    '7 Time, 8 Ride Time, 9 Trip Time, 51 Lap Time, 60 Lap Count, 52 Last Lap Time, 10 Sunrise, 11 Sunset',
  ),
  fieldGroup(
    'Speed',
    'Vitesse',
    '2 Speed, 3 Avg Speed, 4 Max Speed, 46 Lap Avg Speed, 48 Last Lap Avg Speed, 47 Lap Max Speed',
  ),
  fieldGroup(
    'Distance',
    'Distance',
    '5 Distance, 49 Lap Distance, 59 ODO, 50 Last Lap Distance, 64 Trip1, 65 Trip2',
  ),
  fieldGroup(
    'Altitude',
    'Altitude',
    '14 Altitude, 18 Grade, 16 Alt. Gain, 17 Alt. Loss, 19 Uphill Dist., 20 Downhill Dist., 15 Max Alt.',
  ),
  fieldGroup('Energy', 'Énergie', '81 Power Kilojoules, 0 Calories'),
  fieldGroup('Temperature', 'Température', '1 Temp.'),
  fieldGroup(
    'HR',
    'FC',
    '21 Heart Rate, 22 Avg Heart Rate, 23 Max Heart Rate, 43 Max Heart Rate %, 44 LTHR%, 80 Heart Rate Zone, ' +
      '42 LTHR Zone, 53 Lap Avg HR, 56 Lap LTHR%, 55 Lap MHR %, 57 Last Lap  Avg HR',
  ),
  fieldGroup(
    'Cadence',
    'Cadence',
    '24 Cadence, 25 Avg Cadence, 26 Max Cadence, 61 Lap Avg Cadence, 58 Last Lap  Avg Cadence',
  ),
  fieldGroup(
    'Power',
    'Puissance',
    '29 Power Now, 31 Avg Power, 30 Max Power, 38 Lap Avg  Power, 39 Lap Max  Power, 28 3s Power, 79 10s Power, ' +
      '27 30s Power, 69 Normalized Power, 70 Training Stress Score, 68 Intensity Factor, 66 Specific Power, ' +
      '32 FTP Zone, 36 FTP%, 33 MAP Zone, 37 MAP%, 89 Lap  Normalized Power, 40 Last Lap Avg Power, ' +
      '41 Last Lap  Max Power, 91 Left Power, 92 Right Power',
  ),
  fieldGroup(
    'Pedal Analysis',
    'Analyse du pédalage',
    '71 Current PB L-R, 72 Avg PB L-R, 76 Current PS L-R, 77 Avg PS L-R, 78 Max PS L-R, 73 Current TE L-R, ' +
      '74 Avg TE L-R, 75 Max TE L-R',
  ),
  fieldGroup('Heading', 'Cap', '82 Heading'),
  fieldGroup(
    'Di2 / E-Shifting',
    'Di2 / dérailleur électronique',
    '83 Di2 battery level, 84 Front Gear, 85 Rear Gear, 86 Gears, 87 Gear Combo, 88 Gear Ratio, 90 ESS battery level',
  ),
];

export const FIELD_NAME = fieldNames(GRID_GROUPS);

type Cell = readonly [widthPercent: number, heightPercent: number];
const whole = (height: number): Cell => [100, height];
/** Two cells side by side. */
const pair = (height: number): Cell[] => [
  [50, height],
  [50, height],
];

/** How the device lays out the cells of a screen, by their number; in their order. */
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
