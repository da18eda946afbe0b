/*
 * Computes weather from place and time alone, so nothing is stored except the request limits. The
 * handler checks the path, the places, the limits and then the dates, and the first check that
 * fails decides the answer. For each place, the requested days become a list of hours, each hour
 * gets its weather, and the daily values are condensed from those same hours, so hourly and daily
 * figures agree.
 */
import { sailingWaters } from '../src/virtual/generator/places.ts';
import { limit } from './limits.ts';
import { noise } from './noise.ts';
import { notFound } from './requests.ts';
import type { Answer, StandIn } from './types.ts';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

/** Consistent weather: the same values for a place and hour on every request. */
function weatherAt(latitude: number, longitude: number, ms: number) {
  const day = ms / DAY;
  /** Changes smoothly between 0 and 1 over this many days. */
  const wander = (seed: number, days: number) => noise(latitude / 3 + seed, longitude / 3 - day / days, seed);
  // Peaks at 0.54 of the year, about day 197 in mid-July, and is turned round south of the
  // equator. Times before 1970 give a negative remainder, which does no harm because the cosine
  // repeats each year.
  const season = Math.cos(((day % 365.25) / 365.25 - 0.54) * 2 * Math.PI) * (latitude < 0 ? -1 : 1);
  // Solar time from the longitude: 10:00 UTC at 30° east is hour 12.
  const localHour = (ms / HOUR + longitude / 15) % 24;
  // Zero from 18 to 6 o'clock. The noon peak runs from 0.5 in midwinter to 1 in midsummer.
  const sun = Math.max(0, Math.sin(((localHour - 6) / 12) * Math.PI) * (0.75 + season / 4));
  const cloud = wander(1, 1.5);
  // Rain starts above 0.62 and grows with the cloud: 0.7 gives 0.08 * 12 = 0.96 mm.
  const wet = cloud > 0.62 ? (cloud - 0.62) * 12 : 0;
  // At latitude 50 on a midsummer noon, with cloud and wander both 0.5, this is 31 - 16.5 + 6 +
  // 2.94 + 0 = 23.44. Cloud dampens the swing between day and night.
  const temperature =
    31 - Math.abs(latitude) * 0.33 + season * 6 + (sun - 0.4) * 7 * (1.2 - cloud) + (wander(2, 3) - 0.5) * 8;
  const water = sailingWaters.find(
    (water) => Math.hypot(water.latitude - latitude, water.longitude - longitude) < 0.1,
  );
  // The wind was good during the sample sessions on water.
  const wind = water ? 33 + wander(3, 1) * 14 : 6 + wander(3, 1) ** 2 * 45;
  // These keys are the names that a query asks for, so renaming one turns its answer into null.
  return {
    temperature_2m: round(temperature),
    apparent_temperature: round(temperature - wind / 12),
    relative_humidity_2m: Math.round(55 + cloud * 40),
    precipitation: round(wet),
    precipitation_probability: Math.round(Math.min(100, Math.max(0, (cloud - 0.4) * 200))),
    rain: round(temperature > 1 ? wet : 0),
    weather_code: codeOf(cloud, wet, temperature),
    cloud_cover: Math.round(cloud * 100),
    wind_speed_10m: round(wind),
    wind_gusts_10m: round(wind * 1.5),
    wind_direction_10m:
      Math.round(water ? water.windFrom + wander(4, 4) * 20 - 10 : wander(4, 4) * 720) % 360,
    pressure_msl: round(1030 - cloud * 35),
    uv_index: round(sun * (9 - cloud * 5)),
    is_day: sun > 0 ? 1 : 0,
    sunshine_duration: Math.round(sun > 0 ? 3600 * (1 - cloud) : 0),
    shortwave_radiation: Math.round(sun * 900 * (1 - cloud * 0.7)),
  };
}

/**
 * Takes the unrounded values. With cloud 0.7 and 0.96 mm at 10 degrees the code is 51; the cloud
 * steps count only when it is dry.
 */
function codeOf(cloud: number, wet: number, temperature: number) {
  if (wet > 0) {
    if (temperature < 1) return wet > 1.5 ? 73 : 71;
    return wet > 2.5 ? 63 : wet > 1 ? 61 : 51;
  }
  return cloud > 0.55 ? 3 : cloud > 0.45 ? 2 : cloud > 0.35 ? 1 : 0;
}

const round = (value: number) => Math.round(value * 10) / 10;

/** Each place in a request counts as one call. */
const LIMITS = [
  { most: 600, ms: 60_000, reason: 'Minutely API request limit exceeded. Please try again in one minute.' },
  { most: 5000, ms: HOUR, reason: 'Hourly API request limit exceeded. Please try again in the next hour.' },
  { most: 10_000, ms: DAY, reason: 'Daily API request limit exceeded. Please try again tomorrow.' },
];
const MOST_PLACES = 1000;

/**
 * Made by begin in the order of LIMITS, which decides whose reason is given when several are
 * exceeded.
 */
interface State {
  limits: { mayAsk(places: number): boolean; reason: string }[];
}

export default {
  name: 'weather',
  about: 'Forecast and archive, by hour and by day, for 600 places a minute. No key.',
  services: { openMeteo: '/forecast', openMeteoArchive: '/archive' },
  begin: () => ({ limits: LIMITS.map(({ most, ms, reason }) => ({ mayAsk: limit(most, ms), reason })) }),
  handle({ path, query }, { limits }) {
    const isArchive = path === '/archive/v1/archive';
    if (!isArchive && path !== '/forecast/v1/forecast') return notFound();
    // A request may be for several places, and each gets its own answer.
    const latitudes = (query.get('latitude') ?? '').split(',').map(Number);
    // A latitude without a partner gets NaN, which fails the range check below, as does text that
    // isn't a number.
    const longitudes = (query.get('longitude') ?? '').split(',').map(Number);
    const places = latitudes.map((latitude, at) => ({ latitude, longitude: longitudes[at] ?? Number.NaN }));
    // The test for a missing latitude is needed because Number('') is 0, which would pass as a
    // place on the equator.
    if (
      !query.get('latitude') ||
      !places.every((place) => Math.abs(place.latitude) <= 90 && Math.abs(place.longitude) <= 180)
    ) {
      return refusal('Latitude must be in range of -90 to 90°.');
    }
    if (places.length > MOST_PLACES)
      return refusal(`Only up to ${MOST_PLACES} locations can be requested at once`);
    // Stops at the first limit that refuses. A request with a wrong place never gets here, but one
    // with wrong dates has already been put to the limits.
    const exceeded = limits.find(({ mayAsk }) => !mayAsk(places.length));
    if (exceeded) return { status: 429, json: { error: true, reason: exceeded.reason } };
    const span = spanOf(query, isArchive);
    if (!span) return refusal("Parameter 'start_date' is out of allowed range");
    const answers = places.map((place) => answerFor(place, span, query));
    return { json: answers.length === 1 ? answers[0] : answers };
  },
} satisfies StandIn<State>;

const refusal = (reason: string): Answer => ({ status: 400, json: { error: true, reason } });

/** The requested days, as the start of the first and the end of the last. */
function spanOf(query: URLSearchParams, isArchive: boolean) {
  const today = Math.floor(Date.now() / DAY) * DAY;
  const [first, last] = [query.get('start_date'), query.get('end_date')];
  const pastDays = Number(query.get('past_days') ?? 0);
  const start = first ? Date.parse(first) : today - pastDays * DAY;
  // The end is exclusive, so the last day is included by adding a day.
  const end = last ? Date.parse(last) + DAY : today + Number(query.get('forecast_days') ?? 7) * DAY;
  const [earliest, latest] = isArchive ? [Date.UTC(1940), today - DAY] : [today - 92 * DAY, today + 16 * DAY];
  // An unreadable date is NaN, which fails these comparisons and gives null.
  return start >= earliest && end <= latest + DAY && start < end ? { start, end } : null;
}

function answerFor(
  { latitude, longitude }: { latitude: number; longitude: number },
  { start, end }: { start: number; end: number },
  query: URLSearchParams,
) {
  // The stand-in doesn't know borders, so a time zone is always a whole number of hours.
  const isLocal = !['GMT', 'UTC', null].includes(query.get('timezone'));
  // Longitude 139.7 gives 9.3, so 9 hours. Any zone name other than GMT or UTC counts as local,
  // and the name itself isn't used.
  const offset = isLocal ? Math.round(longitude / 15) * HOUR : 0;
  const isUnix = query.get('timeformat') === 'unixtime';
  // Shifting the moment makes toISOString print the local clock. Length 16 keeps the minutes and
  // 10 only the date; Unix times stay unshifted.
  const timeText = (ms: number, length: number) =>
    isUnix ? ms / 1000 : new Date(ms + offset).toISOString().slice(0, length);
  // Begins at local midnight: with an offset of 9 hours, that is 15:00 UTC on the day before.
  const hours = Array.from({ length: (end - start) / HOUR }, (_, hour) => start - offset + hour * HOUR);
  const weather = hours.map((ms) => weatherAt(latitude, longitude, ms) as Record<string, number>);
  const listed = (name: string) => (query.get(name) ?? '').split(',').filter(Boolean);
  const now = weatherAt(latitude, longitude, Date.now()) as Record<string, number>;

  // The offset is the same for the whole span, so every 24 hours make one local day.
  const days = Array.from({ length: weather.length / 24 }, (_, day) =>
    weather.slice(day * 24, day * 24 + 24),
  );
  const [current, hourly, daily] = ['current', 'hourly', 'daily'].map(listed);
  // Etc/GMT zones have their sign reversed: 9 hours ahead of UTC is "Etc/GMT-9".
  return {
    latitude,
    longitude,
    utc_offset_seconds: offset / 1000,
    timezone: isLocal ? `Etc/GMT${offset > 0 ? '-' : '+'}${Math.abs(offset / HOUR)}` : 'GMT',
    elevation: 20,
    ...(current?.length && {
      current: {
        time: timeText(Math.floor(Date.now() / (HOUR / 4)) * (HOUR / 4), 16),
        interval: 900,
        ...Object.fromEntries(current.map((name) => [name, now[name] ?? null])),
      },
    }),
    ...(hourly?.length && {
      hourly: {
        time: hours.map((ms) => timeText(ms, 16)),
        ...Object.fromEntries(hourly.map((name) => [name, weather.map((hour) => hour[name] ?? null)])),
      },
    }),
    ...(daily?.length && {
      daily: {
        time: days.map((_, day) => timeText(start - offset + day * DAY, 10)),
        ...Object.fromEntries(daily.map((name) => [name, days.map((day) => ofDay(name, day))])),
      },
    }),
  };
}

/** "temperature_2m_max" is the highest "temperature_2m" of the day. */
function ofDay(name: string, hours: Record<string, number>[]) {
  // Without a suffix, as in "weather_code", the whole name is the field and the highest value is
  // the answer.
  const [, field = name, kind] = /^(.*)_(max|min|sum|mean|dominant)$/.exec(name) ?? [];
  const values = hours.map((hour) => hour[field]).filter((value) => value !== undefined);
  // An unknown field leaves no values, and Math.max of nothing would be -Infinity.
  if (!values.length) return null;
  if (kind === 'min') return Math.min(...values);
  if (kind === 'sum' || kind === 'mean') {
    const sum = values.reduce((total, value) => total + value, 0);
    return round(kind === 'sum' ? sum : sum / values.length);
  }
  // Takes the value at noon, since directions can't simply be averaged: 350 and 10 would give 180.
  if (kind === 'dominant') return values[12] ?? null;
  return Math.max(...values);
}
