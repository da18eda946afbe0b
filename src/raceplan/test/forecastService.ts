import { type AskForecast, type AskService, openMeteoFetch } from '../engine/forecast.ts';

/** The queries that came. */
export const forecastAsked: URLSearchParams[] = [];

/**
 * As many degrees as the hour of the day in UTC, and one more for each ten degrees further north than 45. The wind comes
 * from 10° at 20 km/h; it rains at nine.
 */
export const forecastService: AskService = async (query) => {
  const fields = new URLSearchParams(query);
  forecastAsked.push(fields);
  const time = Array.from({ length: 96 }, (_, hour) =>
    new Date(Date.parse(fields.get('start_date')!) + hour * 3_600_000).toISOString().slice(0, 16),
  );
  const answers = fields
    .get('latitude')!
    .split(',')
    .map((latitude) => {
      const temperature_2m = time.map((_, hour) => (hour % 24) + (Number(latitude) - 45) / 10);
      return {
        hourly: {
          time,
          temperature_2m,
          apparent_temperature: temperature_2m.map((value) => value - 2),
          precipitation: time.map((_, hour) => (hour === 9 ? 1.256 : 0)),
          wind_speed_10m: time.map(() => 20),
          wind_direction_10m: time.map(() => 10),
        },
      };
    });
  return new TextEncoder().encode(JSON.stringify(answers.length === 1 ? answers[0] : answers));
};

/** Forecasts of a service that is asked anew each time. */
export const forecastsFrom =
  (ask: AskService): AskForecast =>
  (samples) =>
    openMeteoFetch(samples, ask);

export const askForecast = forecastsFrom(forecastService);
