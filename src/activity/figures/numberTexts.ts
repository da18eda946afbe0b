/*
 * Turns raw figures in base units (m/s, metres, seconds) into a text and a separate unit.
 * `formatValue` is the entry point: it first rejects what isn't a number, then picks the
 * conversion by format, with `units` adjusting it to the sport. A null result means there is
 * nothing to show, and `overview` then leaves the tile out.
 */
import {
  cadenceUnit,
  fmtClock,
  hoursAndMinutes,
  KNOTS,
  paceText,
  wholeNumber,
  written,
} from '../../base/figures.ts';

/** Texts for the values on the activity screen. */

interface UnitOptions {
  foot?: boolean;
  swim?: boolean;
  sail?: boolean;
}

/** The unit in which a sport shows its speeds. */
export const speedUnit = (isSail: boolean | undefined): { factor: number; unit: string } =>
  isSail ? { factor: KNOTS, unit: 'kts' } : { factor: 3.6, unit: 'km/h' };

/** A share of the whole in percent. A tiny share is shown as "<1", not as 0. */
export const shareNumber = (share: number): string =>
  share < 0.01 ? '<1' : String(wholeNumber(100 * share));

export interface FormattedValue {
  value: string | null;
  unit: string;
}

export type RawValue = number | [low: number, high: number];

/** Values written as whole numbers with their unit. */
const WHOLE_UNITS = {
  bpm: 'bpm',
  watts: 'W',
  kj: 'kJ',
  int: '',
  kcal: 'kcal',
  meters: 'm',
  m_per_h: 'm/h',
};

export type FigureFormat =
  | keyof typeof WHOLE_UNITS
  | 'distance'
  | 'duration'
  | 'hours_min'
  | 'pace_km'
  | 'pace_100m'
  | 'speed'
  | 'cadence'
  | 'dec1'
  | 'dec2'
  | 'elev_up'
  | 'elev_down'
  | 'temp_range';

export function formatValue(
  fmt: FigureFormat,
  raw: RawValue | null | undefined,
  units: UnitOptions = {},
): FormattedValue | null {
  // A pair is valid only for `temp_range`, and one NaN in it discards both ends.
  if (Array.isArray(raw)) return fmt === 'temp_range' && raw.every(isNumber) ? temperatures(raw) : null;
  if (!isNumber(raw) || fmt === 'temp_range') return null;
  switch (fmt) {
    case 'distance':
      return distance(raw, units.swim);
    case 'duration':
      return { value: fmtClock(raw), unit: '' };
    case 'pace_km':
      return { value: paceText(raw, 1000), unit: '/km' };
    case 'pace_100m':
      return { value: paceText(raw, 100), unit: '/100 m' };
    case 'speed': {
      const { factor, unit } = speedUnit(units.sail);
      return { value: written(raw * factor, 1), unit };
    }
    case 'cadence':
      return { value: written(raw), unit: cadenceUnit(units.foot) };
    case 'dec1':
      return { value: written(raw, 1), unit: '' };
    case 'dec2':
      return { value: written(raw, 2), unit: '' };
    case 'elev_up':
      return { value: `+${written(raw)}`, unit: 'm' };
    case 'elev_down':
      // The descent arrives as a positive number, so the minus sign is added to the text.
      return { value: `\u2212${written(raw)}`, unit: 'm' };
    case 'hours_min':
      return { value: hoursAndMinutes(raw), unit: '' };
    default:
      // Only keys of `WHOLE_UNITS` are left here; a new format outside it needs its own case
      // above.
      return { value: written(raw), unit: WHOLE_UNITS[fmt] };
  }
}

const isNumber = (value: unknown): value is number => typeof value === 'number' && !Number.isNaN(value);

function distance(metres: number, swim = false): FormattedValue {
  // Swims stay in metres at any length. Elsewhere 850 is written in metres, but 0 in km.
  if (swim || (metres < 1000 && metres !== 0)) return { value: written(metres), unit: 'm' };
  // From 100 km on, one decimal is enough; 12 340 m keeps two and becomes 12.34.
  return { value: written(metres / 1000, metres >= 100_000 ? 1 : 2), unit: 'km' };
}

function temperatures([low, high]: [number, number]): FormattedValue {
  // Both ends become whole numbers before they are compared, so nearly equal readings don't show
  // as "18–18".
  const from = wholeNumber(low);
  const to = wholeNumber(high);
  return { value: from === to ? String(from) : `${from}–${to}`, unit: '°C' };
}
