import type { Both } from '../../../base/defineTexts.ts';
import { wholeNumber } from '../../../base/figures.ts';
import { type MageneSettings, SETTINGS_ALLOWED, type WritableSetting } from './deviceSettings.ts';

/** A setting as the screen shows it: a switch, or one of the values that the device accepts. */
export interface SettingRow {
  field: WritableSetting;
  label: Both<string>;
  /** Absent for a switch. */
  valueText?: (value: number) => Both<string>;
}

const same = (text: string): Both<string> => [text, text];
const OFF: Both<string> = ['Off', 'Non'];
const levels: readonly Both<string>[] = [
  ['Low', 'Faible'],
  ['Medium', 'Moyenne'],
  ['High', 'Forte'],
];

export const SETTING_ROWS: readonly SettingRow[] = [
  { field: 'autoBacklight', label: ['Auto backlight', 'Rétroéclairage automatique'] },
  {
    field: 'backlightDuration',
    label: ['Backlight duration', 'Durée du rétroéclairage'],
    valueText: (seconds) => (seconds ? same(`${seconds} s`) : ['Always on', 'Toujours allumé']),
  },
  {
    field: 'backlightLevel',
    label: ['Backlight level', 'Intensité du rétroéclairage'],
    valueText: (level) => levels[level] ?? same(String(level)),
  },
  {
    field: 'autoOff',
    label: ['Auto power-off', 'Extinction automatique'],
    valueText: (minutes) => (minutes ? same(`${minutes} min`) : OFF),
  },
  {
    field: 'autoPause',
    label: ['Auto pause', 'Pause automatique'],
    valueText: (speed) => (speed ? same(`< ${speed} km/h`) : OFF),
  },
  { field: 'promptTone', label: ['Prompt tone', 'Son des messages'] },
  { field: 'keyTone', label: ['Key tone', 'Son des touches'] },
  { field: 'startReminder', label: ['Start-ride reminder', 'Rappel de départ'] },
  { field: 'estimatedPower', label: ['Estimated power', 'Puissance estimée'] },
];

/** A limit at which the device warns; 0 is off. */
export interface AlertRow {
  field: 'hrAlert' | 'powerAlert';
  label: Both<string>;
  unit: string;
  /** The value that it gets when it is switched on. */
  usual: number;
}

export const ALERT_ROWS: readonly AlertRow[] = [
  {
    field: 'hrAlert',
    label: ['Heart-rate alert (bpm)', 'Alerte de fréquence cardiaque (bpm)'],
    unit: 'bpm',
    usual: 170,
  },
  { field: 'powerAlert', label: ['Power alert (W)', 'Alerte de puissance (W)'], unit: 'W', usual: 1000 },
];

/** The nearest value above 0 that the device accepts. */
function accepted(field: WritableSetting, value: number): number {
  const values = SETTINGS_ALLOWED[field].filter((allowed) => allowed > 0);
  return Math.min(values.at(-1)!, Math.max(values[0]!, wholeNumber(value)));
}

export const alertChange = ({ field }: AlertRow, value: number): MageneSettings => ({
  [field]: accepted(field, value),
});

export type LapUnit = 'km' | 'min';
const [BY_DISTANCE, BY_TIME] = [0, 1];
/** The distance of a lap is stored in tenths of a kilometre. */
const TENTHS = 10;

export function autoLapOf({ autoLapType, autoLapValue = 0 }: MageneSettings): {
  value: number;
  unit: LapUnit;
} {
  return autoLapType === BY_TIME
    ? { value: autoLapValue, unit: 'min' }
    : { value: autoLapValue / TENTHS, unit: 'km' };
}

/** A new value in the unit that is shown. */
export function autoLapChange(settings: MageneSettings, value: number): MageneSettings {
  const perUnit = autoLapOf(settings).unit === 'km' ? TENTHS : 1;
  return { autoLapValue: accepted('autoLapValue', value * perUnit) };
}

export const lapUnitChange = (unit: LapUnit): MageneSettings =>
  unit === 'km'
    ? { autoLapType: BY_DISTANCE, autoLapValue: 100 }
    : { autoLapType: BY_TIME, autoLapValue: 30 };

export function autoLapSwitch({ autoLapValue = 0 }: MageneSettings, isOn: boolean): MageneSettings {
  if (!isOn) return { autoLap: 0 };
  return { autoLap: 1, ...(autoLapValue > 0 ? {} : lapUnitChange('km')) };
}
