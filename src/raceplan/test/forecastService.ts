import { type AskForecast, type AskService, openMeteoFetch } from '../engine/forecast.ts';

/** All queries received so far. */
export const forecastAsked: URLSearchParams[] = [];

/**
 * Stands in for the forecast service. The temperature is the hour of the day in UTC, plus one degree for each ten
 * degrees of latitude beyond 45. The wind comes from 10° at 20 km/h, and it rains at nine.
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

/** Forecasts from a service that is asked again each time. */
export const forecastsFrom =
  (ask: AskService): AskForecast =>
  (samples) =>
    openMeteoFetch(samples, ask);

export const askForecast = forecastsFrom(forecastService);
