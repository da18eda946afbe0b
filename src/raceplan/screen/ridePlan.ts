import { compute } from '../compute.ts';
import type { RaceWeather } from '../engine/controlWeather.ts';
import type { DaysReport } from '../engine/days.ts';
import type { SleepPlan } from '../engine/nightSleep.ts';
import type { OpenRefillReport } from '../engine/openRefills.ts';
import { type Outcome, refusal } from '../engine/outcome.ts';
import { passingsOf } from '../engine/passings.ts';
import type { ResupplyAnalysis } from '../engine/resupply.ts';
import type { RouteAlertReport } from '../engine/routeAlerts.ts';
import type { RideTimeline } from '../engine/timeline.ts';
import { windDeltaKmh } from '../engine/wind.ts';
import { forecastFrom, forecastGapText } from '../forecastGap.ts';
import { type PlanBody, raceApi } from '../raceApi.ts';

/** A ride as the answers describe it, without the wind. */
export interface BareRide {
  request: PlanBody;
  timeline: RideTimeline;
}

/** The plan on the screen: everything in it belongs to its timeline. */
export interface RidePlan extends BareRide, Reports {
  bare: BareRide;
  /** The weather for the times of the bare ride. `weather` is for the shown times. */
  forecast: RaceWeather | null;
  weather: RaceWeather | null;
  /** Why there is no weather; null while it may still come. */
  forecastGap: string | null;
  /** For a rider who hasn't planned any sleep, or who rests at fixed hours. */
  suggestedSleep: SleepPlan | null;
}

interface Reports {
  alerts: RouteAlertReport | null;
  refills: OpenRefillReport | null;
  /** Null for a ride without a night. */
  days: DaysReport | null;
  /** Seconds of the ride in the dark. */
  darkS: number;
}

const noReports: Reports = { alerts: null, refills: null, days: null, darkS: 0 };

export const barePlan = (bare: BareRide): RidePlan => ({
  ...bare,
  ...noReports,
  bare,
  forecast: null,
  weather: null,
  forecastGap: null,
  suggestedSleep: null,
});

export interface Wishes {
  isWindIn: boolean;
  places: ResupplyAnalysis | null;
}

const resultOf = <Result>(answer: Outcome<Result>): ({ ok: true } & Result) | null =>
  answer.ok ? answer : null;

export const dayOf = (isoText: string): string => isoText.slice(0, 10);

/** The weather at the controls and in between, for the times of that timeline; or why there is none. */
export async function weatherOf({ request, timeline }: BareRide): Promise<Outcome<RaceWeather>> {
  const lastDay = dayOf(timeline.finish_eta_dt);
  const weather = forecastFrom(lastDay)
    ? refusal('')
    : await raceApi.weather({ gpx: request.event?.gpx, ...timeline });
  return weather.ok ? weather : refusal(forecastGapText(lastDay, weather.error));
}

/** Applies the wind to the speeds if the rider wants that, and adds the reports on the ride. */
export async function withWind(
  bare: BareRide,
  forecast: RaceWeather | null,
  { isWindIn, places }: Wishes,
): Promise<RidePlan> {
  const headKmh = isWindIn && forecast ? forecast.summary.net_head_kmh : 0;
  const flatKmh = bare.request.athlete?.speed_profile?.base_speed_kmh ?? 0;
  const wind_speed_delta_kmh = windDeltaKmh(headKmh, flatKmh);
  const ride = wind_speed_delta_kmh ? await changed(bare, { wind_speed_delta_kmh }) : bare;
  // The forecast is for other times than those of the new timeline.
  const newForecast = forecast && ride.timeline !== bare.timeline ? await weatherOf(ride) : null;
  const weather = newForecast ? resultOf(newForecast) : forecast;
  return {
    ...ride,
    ...(await reportsOn(ride, weather, places)),
    bare,
    forecast,
    weather,
    forecastGap: newForecast && !newForecast.ok ? newForecast.error : null,
    suggestedSleep: await suggestedSleep(ride, weather),
  };
}

async function suggestedSleep(
  { request, timeline }: BareRide,
  weather: RaceWeather | null,
): Promise<SleepPlan | null> {
  const { sleep_total_s, event, habit, clock_change } = request;
  if (sleep_total_s || !timeline.sleep_suggested_s) return null;
  return resultOf(
    await raceApi.sleep({
      ...timeline,
      // With the sleep, the ride may last until the clocks change, even if it doesn't without it.
      clock_change,
      gpx: event?.gpx,
      suggested_total_s: timeline.sleep_suggested_s,
      habit,
      weather: weather?.controls,
    }),
  );
}

async function changed(ride: BareRide, change: Partial<PlanBody>): Promise<BareRide> {
  const request = { ...ride.request, ...change };
  const answer = resultOf(await raceApi.timeline(request));
  return answer ? { ...ride, request, timeline: answer.timeline } : ride;
}

/** What the rider should know about that timeline. */
async function reportsOn(
  { request, timeline }: BareRide,
  weather: RaceWeather | null,
  places: ResupplyAnalysis | null,
): Promise<Reports> {
  const gpx = request.event?.gpx;
  const [alerts, refills, days, darkS] = await Promise.all([
    raceApi.alerts({ gpx, timeline, weather, pois: places }),
    places && raceApi.openRefills(places, passingsOf(timeline), timeline),
    raceApi.days({ timeline, pois: places }),
    compute('darkSecondsOf', { gpx, ...timeline }).catch(() => 0),
  ]);
  const nights = resultOf(days);
  return {
    alerts: resultOf(alerts),
    refills: places && refills ? resultOf(refills) : null,
    days: nights?.nights.length ? nights : null,
    darkS,
  };
}
