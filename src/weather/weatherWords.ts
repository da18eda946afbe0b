import { t } from '../app/texts/texts.ts';
import { degrees360 } from '../base/geodesy.ts';

/** How weather is written on the card. */

const EMOJI_STYLE = '\ufe0f';

type Kind =
  | 'clear'
  | 'mainlyClear'
  | 'partlyCloudy'
  | 'overcast'
  | 'fog'
  | 'drizzle'
  | 'rain'
  | 'rainShowers'
  | 'snow'
  | 'snowShowers'
  | 'thunderstorm'
  | 'unknown';

const isWithin = (code: number, from: number, to: number) => code >= from && code <= to;

/** The kinds of the WMO codes. */
function kindOf(code: number): Kind {
  if (code === 0) return 'clear';
  if (code === 1) return 'mainlyClear';
  if (code === 2) return 'partlyCloudy';
  if (code === OVERCAST) return 'overcast';
  if (code === 45 || code === 48) return 'fog';
  if (isWithin(code, 51, 57)) return 'drizzle';
  if (isWithin(code, 61, 67)) return 'rain';
  if ([71, 73, 75, 77].includes(code)) return 'snow';
  if (isWithin(code, 80, 82)) return 'rainShowers';
  if (code === 85 || code === 86) return 'snowShowers';
  return [95, 96, 99].includes(code) ? 'thunderstorm' : 'unknown';
}

const EMOJI: Record<Kind, string> = {
  clear: '☀',
  mainlyClear: '🌤',
  partlyCloudy: '🌤',
  overcast: '☁',
  fog: '🌫',
  drizzle: '🌧',
  rain: '🌧',
  rainShowers: '🌧',
  snow: '❄',
  snowShowers: '❄',
  thunderstorm: '⛈',
  unknown: '🌤',
};

/** Also stands for weather that can't be known. */
export const OVERCAST = 3;

/** Codes that nobody uses between drizzle and rain still look like rain. */
export const weatherEmoji = (code: number): string =>
  `${isWithin(code, 58, 60) ? EMOJI.rain : EMOJI[kindOf(code)]}${EMOJI_STYLE}`;

export function weatherLabel(code: number): string {
  const labels: Record<Kind, string> = {
    clear: t.weatherClear,
    mainlyClear: t.weatherMainlyClear,
    partlyCloudy: t.weatherPartlyCloudy,
    overcast: t.weatherOvercast,
    fog: t.weatherFog,
    drizzle: t.weatherDrizzle,
    rain: t.weatherRain,
    rainShowers: t.weatherRainShowers,
    snow: t.weatherSnow,
    snowShowers: t.weatherSnowShowers,
    thunderstorm: t.weatherThunderstorm,
    unknown: t.weatherUnknown,
  };
  return labels[kindOf(code)];
}

/** Whole, and never "-0". */
export const whole = (value: number): number => Math.round(value) + 0;

export function compassPoint(direction: number | null): string | null {
  if (direction === null) return null;
  return t.weatherCardinals[Math.round(degrees360(direction) / 45) % 8] ?? null;
}
