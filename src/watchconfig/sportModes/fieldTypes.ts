/**
 * What a field of a data screen shows, and which template a screen is drawn with: one vocabulary. The order is that
 * of the picker.
 */
const ROWS: readonly (readonly [value: number, name: string, label?: string])[] = [
  [0, 'FT_SHORTCUT', 'Shortcut'],
  [1, 'FT_TIME', 'Day time'],
  [2, 'FT_TIME_SEC', 'Time (with seconds)'],
  [3, 'FT_DATE', 'Date'],
  [4, 'FT_WEEKDAY', 'Weekday'],
  [5, 'FT_TIMER', 'Chrono'],
  [6, 'FT_ALTI', 'Altitude'],
  [7, 'FT_BARO', 'Sea level air pressure'],
  [8, 'FT_COMPASS', 'Compass Heading'],
  [9, 'FT_HEART_RATE_AVG', 'Avg heart rate'],
  [10, 'FT_DISTANCE', 'Distance'],
  [11, 'FT_VELOCITY', 'Speed'],
  [12, 'FT_AVGSPEED', 'Average speed'],
  [13, 'FT_TEMPERATURE', 'Temperature'],
  [14, 'FT_BARO_GRAPH', 'Barograph'],
  [15, 'FT_ALTI_GRAPH', 'Altitude Graph'],
  [16, 'FT_COMPASSCARDINAL', 'Compass Direction'],
  [17, 'FT_TOTAL_CALORIES', 'Calories'],
  [18, 'FT_REF_ALTI', 'Reference Altitude'],
  [19, 'FT_ENERGY_SYMBOL', 'Energy Level'],
  [20, 'FT_HEART_RATE_PEAK', 'Heart Rate (peak)'],
  [21, 'FT_HEART_RATE_CURR', 'Heart rate'],
  [22, 'FT_HEART_RATE_GRAPH', 'Heart Rate Graph'],
  [23, 'FT_CADENCE', 'Cadence'],
  [24, 'FT_NAVI_ARROW', 'Navigation Arrow'],
  [25, 'FT_NAVI_DISTANCE', 'Navigation Distance'],
  [26, 'FT_NAVI_DIRECTION', 'Navigation Direction'],
  [27, 'FT_DUAL_TIME', 'Dual time'],
  [28, 'FT_PACE', 'Pace'],
  [29, 'FT_AVG_PACE', 'Average pace'],
  [30, 'FT_RECOVERY_TIME', 'Recovery Time'],
  [31, 'FT_TE', 'Peak Training Effect'],
  [32, 'FT_EXERCISE_ALTI_GRAPH', 'Altitude Graph (exercise)'],
  [51, 'FT_RULE_ENGINE_0', 'Suunto App Slot 1'],
  [52, 'FT_RULE_ENGINE_1', 'Suunto App Slot 2'],
  [53, 'FT_RULE_ENGINE_2', 'Suunto App Slot 3'],
  [54, 'FT_STOPWATCH_ABC', 'Stopwatch'],
  [55, 'FT_SW_ABC_LAP_TIME', 'Stopwatch Lap Time'],
  [56, 'FT_SW_ABC_LAP', 'Stopwatch Lap'],
  [57, 'FT_SW_TIME', 'Stopwatch Time'],
  [58, 'FT_DEVELOPER_TITLE', 'Developer Title'],
  [59, 'FT_TEXT_ADJUST', 'Text Adjust'],
  [60, 'FT_CALIBRATED_DISTANCE', 'Distance (calibrated)'],
  [61, 'FT_INTERVAL_VALUE', 'Interval Value'],
  [62, 'FT_INTERVAL_TITLE', 'Interval Title'],
  [63, 'FT_SPLIT_LAP_DISTANCE', 'Split/Lap Distance'],
  [64, 'FT_SWIM_STYLE_TITLE', 'Swim Style Title'],
  [66, 'FT_DRILL_TITLE', 'Drill Title'],
  [68, 'FT_BATTERY_CHARGE', 'Battery charge'],
  [70, 'FT_SPORT_LAP_STOPWATCH', 'Current activity duration'],
  [72, 'FT_SPORT_LAP_AVGSPEED', 'Current activity avg speed'],
  [74, 'FT_BIKE_POWER_AVG', 'Average power'],
  [76, 'FT_BIKE_POWER_10S', 'Power 10s'],
  [78, 'FT_BIKE_POWER_LAP', 'Lap power'],
  [80, 'FT_BIKE_POWER_LAP_MAX', 'Lap maximum power'],
  [82, 'FT_SWIM_STYLE', 'Previous pool length style'],
  [84, 'FT_SWIM_STROKES', 'Swim Strokes'],
  [86, 'FT_SWIM_PACE', 'Swim Pace'],
  [88, 'FT_SWIM_AVG_PACE', 'Average swim pace'],
  [90, 'FT_SWIM_LAP_DISTANCE', 'Lap distance'],
  [92, 'FT_SWIM_LAP_RATE', 'Lap stroke rate'],
  [94, 'FT_SWIM_LAP_SWOLF', 'Lap avg SWOLF'],
  [96, 'FT_SWIM_POOL_STROKES', 'Pool Swim Strokes'],
  [98, 'FT_SWIM_POOL_PACE', 'Pool Swim Pace'],
  [100, 'FT_SWIM_INT_TIME', 'Interval duration'],
  [102, 'FT_SWIM_INT_STROKES', 'Interval stroke count'],
  [104, 'FT_SWIM_INT_PACE', 'Interval pace'],
  [106, 'FT_SWIM_REST_TIME', 'Rest time'],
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
  [33, 'FT_ASCENT', 'Ascent'],
  [34, 'FT_DESCENT', 'Descent'],
  [44, 'FT_VERTICAL_SPEED', 'Vertical speed'],
  [45, 'FT_LAP_NUMBER', 'Lap number'],
  [46, 'FT_LAP_TIME', 'Lap time'],
  [47, 'FT_LAP_DISTANCE', 'Lap distance'],
  [48, 'FT_LAP_AVG_PACE', 'Lap avg pace'],
  [67, 'FT_BIKE_POWER', 'Power'],
  [71, 'FT_SPORT_LAP_DISTANCE', 'Current activity distance'],
  [73, 'FT_SPORT_LAP_AVG_PACE', 'Current activity avg pace'],
  [75, 'FT_BIKE_POWER_3S', 'Power 3s'],
  [77, 'FT_BIKE_POWER_30S', 'Power 30s'],
  [83, 'FT_SWIM_TOTAL_DISTANCE', 'Distance'],
  [87, 'FT_SWIM_AVG_STROKE_RATE', 'Average stroke rate'],
  [89, 'FT_SWIM_AVG_SWOLF', 'Average SWOLF'],
  [103, 'FT_SWIM_INT_STROKE_RATE', 'Interval stroke rate'],
  [105, 'FT_SWIM_INT_SWOLF', 'Interval avg SWOLF'],
  [107, 'FT_RULE_ENGINE_3', 'Suunto App Slot 4'],
  [108, 'FT_RULE_ENGINE_4', 'Suunto App Slot 5'],
  [110, 'FT_RULE_ENGINE_1_GRAPH', 'Suunto App Slot 2 (graph)'],
  [112, 'FT_RULE_ENGINE_3_GRAPH', 'Suunto App Slot 4 (graph)'],
  [173, 'FT_RUNNING_PERFORMANCE', 'Running performance'],
  [176, 'FT_RUNNING_PERFORMANCE_GRAPH', 'Running performance (graph)'],
];

export const FIELD_TYPES = ROWS.map(([value, name]) => ({ value, name }));
export const FIELD_TYPE_NAMES: ReadonlyMap<number, string> = new Map(
  ROWS.map(([value, name]) => [value, name]),
);
export const FIELD_TYPE_VALUES: ReadonlyMap<string, number> = new Map(
  ROWS.map(([value, name]) => [name, value]),
);
export const FIELD_TYPE_LABELS: ReadonlyMap<string, string> = new Map(
  ROWS.flatMap(([, name, label]) => (label ? [[name, label]] : [])),
);

const TEMPLATE_PREFIX = 'PID_RUNNER_GPS_TEMPLATE_';

/** A value outside the table is named by its hexadecimal form. */
export const fieldTypeName = (value: number): string =>
  FIELD_TYPE_NAMES.get(value) ?? `0x${value.toString(16).padStart(4, '0')}`;

export function fieldTypeLabel(name: string): string {
  const label = FIELD_TYPE_LABELS.get(name);
  if (label) return label;
  if (!name.startsWith(TEMPLATE_PREFIX)) return name;
  const [head, ...words] = name.slice(TEMPLATE_PREFIX.length).split('_');
  const text = words
    .filter(Boolean)
    .map((word) => word[0]!.toUpperCase() + word.slice(1).toLowerCase())
    .join(' ');
  return `Screen ${head}${text && ` - ${text}`}`;
}

/** What a screen of the watch's own shows; "" when that isn't known. */
export function builtInScreenName(templateName: string): string {
  if (templateName.includes('MAP_DRAW')) return 'Map';
  if (templateName.includes('COMPASS_NAVIGATE')) {
    return templateName.includes('MILS') ? 'Compass / Navigate (mils)' : 'Compass / Navigate';
  }
  if (templateName.includes('NAVIGATION')) return 'Navigation';
  return templateName.includes('GRAPH') ? 'Graph' : '';
}
