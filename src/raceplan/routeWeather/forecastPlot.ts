import { clamp, fixed, wholeNumber, written } from '../../base/figures.ts';
import { hasForecast, type WeatherProfileRow } from '../engine/routeWeather.ts';
import { stretchesWhere } from '../engine/stretches.ts';
import { WIND_COLOURS } from '../engine/wind.ts';
import { LEAST_RAIN_MM } from './rideHours.ts';

/** Calculates where everything is in the chart of a forecast. */

export const PLOT = { left: 26, top: 22, bottom: 160, height: 182 };
/** Room for the rain scale next to the plot. */
const RIGHT_MARGIN = 30;
const RAIN_HEIGHT = 69;
const MOST_LABELS = 6;
/** The width of a label such as "-12/-14". */
const LABEL_WIDTH = 40;

export interface Label {
  x: number;
  y: number;
  text: string;
}

export function forecastPlot(rows: readonly WeatherProfileRow[], dark: readonly boolean[], width: number) {
  const right = width - RIGHT_MARGIN;
  const span = right - PLOT.left;
  const lengthM = rows.at(-1)!.dist_m || 1;
  const xOf = (metres: number) => PLOT.left + (metres / lengthM) * span;

  const known = rows.filter(hasForecast);
  const temperatures = known.flatMap(({ temp_c, feels_c }) => [temp_c, feels_c]);
  const [lowest, highest] = [Math.min(...temperatures), Math.max(...temperatures)];
  const middle = (lowest + highest) / 2;
  const half = Math.max(4, (highest - lowest) / 2 + 1);
  const yOf = (celsius: number) =>
    PLOT.bottom - ((celsius - (middle - half)) / (2 * half)) * (PLOT.bottom - PLOT.top);

  const mostRain = Math.max(...known.map(({ rain_mm }) => rain_mm));
  const rainScale = Math.max(1, mostRain);
  const rainHeight = (mm: number) => (mm / rainScale) * RAIN_HEIGHT;
  const wettest = known.find(({ rain_mm }) => rain_mm === mostRain)!;

  const count = Math.min(MOST_LABELS, rows.length, Math.max(2, Math.floor(span / LABEL_WIDTH) + 1));
  const labelled = Array.from(
    { length: count },
    (_, j) => rows[wholeNumber((j * (rows.length - 1)) / Math.max(1, count - 1))]!,
  )
    .filter(hasForecast)
    .filter(({ dist_m }, j, all) => !j || xOf(dist_m) - xOf(all[j - 1]!.dist_m) >= LABEL_WIDTH);
  return {
    right,
    // The line has a gap where there is no forecast.
    line: rows
      .map((row, i) => {
        if (!hasForecast(row)) return '';
        const isOn = i > 0 && hasForecast(rows[i - 1]!);
        return `${isOn ? 'L' : 'M'}${fixed(xOf(row.dist_m), 1)} ${fixed(yOf(row.temp_c), 1)}`;
      })
      .join(''),
    nights: stretchesWhere(
      dark,
      rows.map(({ dist_m }) => dist_m),
    ).map(([from, to]) => ({ x: xOf(from), width: xOf(to) - xOf(from) })),
    rain: known
      .filter(({ rain_mm }) => rain_mm >= LEAST_RAIN_MM)
      .map(({ dist_m, rain_mm }) => ({ x: xOf(dist_m), height: rainHeight(rain_mm) })),
    peak: mostRain >= LEAST_RAIN_MM && {
      x: clamp(xOf(wettest.dist_m), PLOT.left + 14, right - 14),
      y: besideLine(PLOT.bottom - rainHeight(mostRain) - 3, yOf(wettest.temp_c)),
      text: `${written(mostRain, 1)} mm`,
    },
    temperatures: labelled.map(({ dist_m, temp_c, feels_c }) => ({
      x: clamp(xOf(dist_m), PLOT.left + 12, right - 12),
      y: yOf(temp_c) - 5,
      text: `${wholeNumber(temp_c)}/${wholeNumber(feels_c)}`,
    })),
    winds: labelled.map(({ dist_m, wind_rel, wind_kmh }) => ({
      x: xOf(dist_m),
      isBehind: wind_rel === 'tailwind',
      color: WIND_COLOURS[wind_rel],
      text: String(wholeNumber(wind_kmh)),
    })),
    scale: {
      top: `${wholeNumber(middle + half)}°`,
      bottom: `${wholeNumber(middle - half)}°`,
      rain: `${written(rainScale, 1)} mm`,
    },
    distances: [0, 0.5, 1].map((part) => ({
      x: PLOT.left + part * span,
      km: `${written((lengthM * part) / 1000, lengthM < 20_000 ? 1 : 0)} km`,
      eta: rows[wholeNumber(part * (rows.length - 1))]!.eta,
    })),
  };
}

/** Moves a label at `y` off the temperature line, and off the labels above that line. */
function besideLine(y: number, lineY: number): number {
  const [above, below] = [lineY - 15, lineY + 11];
  if (y <= above || y >= below) return y;
  return below < PLOT.bottom ? below : above;
}
