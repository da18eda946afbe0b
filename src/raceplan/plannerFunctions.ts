/*
 * Gathers in one table what the planner's worker runs, so that callers can name an operation and
 * pass its arguments. Many entries are engine functions used as they stand. The others adapt their
 * input or result: routes are packed or unpacked, files are decoded, and the forecast's stretches
 * are redrawn along the road. The keys are the names given to `compute`, so a renamed key must
 * change there too.
 */
import { streamsFromFit } from '../activity/streams/fitStreams.ts';
import { either } from '../base/language.ts';
import { decodeXml } from '../library/formats/xmlText.ts';
import { parseRouteGpx } from '../navigation/gpxRoute.ts';
import { hashText } from '../navigation/storedGpx.ts';
import { planFromBody } from './engine/baselinePlan.ts';
import { weatherFromBody } from './engine/controlWeather.ts';
import { darkSecondsOf } from './engine/darkHours.ts';
import { daysFromBody } from './engine/days.ts';
import type { AskForecast } from './engine/forecast.ts';
import { sleepFromBody } from './engine/nightSleep.ts';
import { openRefillAnalysis } from './engine/openRefills.ts';
import { refusal } from './engine/outcome.ts';
import { type PackedPoints, packPoints, unpackPoints } from './engine/packedPoints.ts';
import { clocksAt } from './engine/placeClock.ts';
import { calibrateFitSummary, type FitCalibration, secondsInMotion } from './engine/recordedRide.ts';
import { resupplyFromBody } from './engine/resupply.ts';
import type { Clocks } from './engine/rideClock.ts';
import { importRoadbook } from './engine/roadbook.ts';
import { alertsFromBody } from './engine/routeAlerts.ts';
import { type GivenRoute, pointsOf } from './engine/routePoints.ts';
import { planWeatherRoute, type RouteWeatherOptions } from './engine/routeWeather.ts';
import { suggestSleepAsync } from './engine/sleepOptions.ts';
import { timelineFromBody } from './engine/timeline.ts';
import { parseIso } from './engine/wallClock.ts';
import { segmentsOnRoad } from './roadBetweenSamples.ts';

/** Numbers from the FIT profile. */
const BIKE_SPORTS = [2, 21];
/**
 * Sub-sports that aren't listed, such as 0, give undefined and not a default kind.
 */
const OFFROAD_SUB_SPORTS: Readonly<Record<number, string>> = {
  8: 'mtb',
  9: 'mtb',
  11: 'cyclocross',
  46: 'gravel',
  47: 'mtb',
};

/** Everything that the planner's worker can do. */
export const plannerFunctions = {
  // Only the first point decides the clocks. A route without points gives null, and its start time
  // is then not even parsed.
  clocksFrom(route: GivenRoute, startIso: string): Clocks | null {
    const [first] = pointsOf(route);
    return first ? clocksAt(first, parseIso(startIso)) : null;
  },
  planCreate: planFromBody,
  timeline: timelineFromBody,
  weather: weatherFromBody,
  sleep: sleepFromBody,
  pois: resupplyFromBody,
  openRefills: openRefillAnalysis,
  alerts: alertsFromBody,
  days: daysFromBody,
  darkSecondsOf,
  sleepOptions: suggestSleepAsync,
  roadbook: importRoadbook,
  // This calls the engine's planWeatherRoute, not the function of the same name beside this table,
  // which itself calls this entry through `compute`. The caller supplies `ask`, the way to fetch a
  // forecast.
  async routeWeather(packed: PackedPoints, options: RouteWeatherOptions, ask: AskForecast) {
    const points = unpackPoints(packed);
    const weather = await planWeatherRoute(points, options, ask);
    // A refusal has no segments to redraw and is returned unchanged. Otherwise segmentsOnRoad must
    // get the same points as the forecast, because it matches them by their distance from the
    // start.
    return weather.ok ? { ...weather, segments: segmentsOnRoad(points, weather) } : weather;
  },
  /** The route as a file. Encoding a long one outside the worker would freeze the screen. */
  routeFile(gpx: string): { name: string; bytes: Uint8Array } {
    // Only the first colon is replaced, as the pattern is a plain string.
    return { name: hashText(gpx).replace(':', '-'), bytes: new TextEncoder().encode(gpx) };
  },
  /** All points of a GPX file's route. */
  readRoute(file: Uint8Array, fallbackName: string): { name: string; points: PackedPoints } {
    const { name, points } = parseRouteGpx(decodeXml(file), fallbackName);
    return { name, points: packPoints(points) };
  },
  // There are two ways to fail: a result that isn't ok becomes a refusal, while an error thrown
  // during reading reaches the caller.
  calibrateFit(bytes: Uint8Array): FitCalibration {
    const { ok, summary, streams, sport } = streamsFromFit(bytes, Number.POSITIVE_INFINITY);
    if (!ok) return refusal(either('this FIT file can’t be read', 'ce fichier FIT est illisible'));
    // Without distances, `motion_s` stays undefined. A missing or zero sport counts as cycling.
    // For example, sport 2 with sub-sport 46 gives a bike and "gravel", while sport 1 isn't a
    // bike.
    return calibrateFitSummary({
      ...summary,
      motion_s: streams.dist && secondsInMotion(streams.t, streams.dist),
      is_bike: !sport.sport || BIKE_SPORTS.includes(sport.sport),
      sport: OFFROAD_SUB_SPORTS[sport.sub_sport ?? 0],
    });
  },
};
