import { t } from '../app/texts/texts.ts';
import { degrees360 } from '../base/geodesy.ts';

/** Turns weather codes and directions into what the card shows. */

const EMOJI_STYLE = '\ufe0f';

/** Also used when the weather is unknown. */
export const OVERCAST = 3;

/** The emoji and label for each WMO code. The codes between drizzle and rain aren't in use. */
const KINDS = [
  { codes: [0], emoji: '☀', label: 'weatherClear' },
  { codes: [1], emoji: '🌤', label: 'weatherMainlyClear' },
  { codes: [2], emoji: '🌤', label: 'weatherPartlyCloudy' },
  { codes: [OVERCAST], emoji: '☁', label: 'weatherOvercast' },
  { codes: [45, 48], emoji: '🌫', label: 'weatherFog' },
  { codes: [51, 52, 53, 54, 55, 56, 57], emoji: '🌧', label: 'weatherDrizzle' },
  { codes: [58, 59, 60], emoji: '🌧', label: 'weatherUnknown' },
  { codes: [61, 62, 63, 64, 65, 66, 67], emoji: '🌧', label: 'weatherRain' },
  { codes: [71, 73, 75, 77], emoji: '❄', label: 'weatherSnow' },
  { codes: [80, 81, 82], emoji: '🌧', label: 'weatherRainShowers' },
  { codes: [85, 86], emoji: '❄', label: 'weatherSnowShowers' },
  { codes: [95, 96, 99], emoji: '⛈', label: 'weatherThunderstorm' },
] as const;

const UNKNOWN = { emoji: '🌤', label: 'weatherUnknown' } as const;

const kindOf = (code: number) => KINDS.find(({ codes }) => codes.some((known) => known === code)) ?? UNKNOWN;

export const weatherEmoji = (code: number): string => kindOf(code).emoji + EMOJI_STYLE;

export const weatherLabel = (code: number): string => t[kindOf(code).label];

export function compassPoint(direction: number | null): string | null {
  if (direction === null) return null;
  return t.weatherCardinals[Math.round(degrees360(direction) / 45) % 8] ?? null;
}
