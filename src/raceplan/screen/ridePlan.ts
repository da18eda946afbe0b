import { compute } from '../compute.ts';
import { shownOnTheWall } from '../engine/clockChange.ts';
import type { RaceWeather } from '../engine/controlWeather.ts';
import type { DaysReport } from '../engine/days.ts';
import type { SleepPlan } from '../engine/nightSleep.ts';
import type { OpenRefillReport } from '../engine/openRefills.ts';
import { type Outcome, refusal } from '../engine/outcome.ts';
import { passingsOf } from '../engine/passings.ts';
import type { PlaceClock } from '../engine/placeClock.ts';
import type { ResupplyAnalysis } from '../engine/resupply.ts';
import type { RouteAlertReport } from '../engine/routeAlerts.ts';
import type { RideTimeline, TimelineRest } from '../engine/timeline.ts';
import { diffSeconds, parseIso } from '../engine/wallClock.ts';
import { windDeltaKmh } from '../engine/wind.ts';
import { forecastFrom, forecastGapText } from '../forecastGap.ts';
import { type PlanBody, raceApi } from '../raceApi.ts';
import { sleepStart } from './timetable.ts';

/** A ride as the answers tell it, without the wind. Its times go by the clock of the start to the end. */
export interface BareRide {
  request: PlanBody;
  timeline: RideTimeline;
  clock: PlaceClock;
}

/** The plan on the screen: everything in it belongs to its timeline, whose times are those of the clocks on the way. */
export interface RidePlan extends BareRide, Reports {
  bare: BareRide;
  /** The weather of the bare ride; `weather` is that of the shown times. */
  forecast: RaceWeather | null;
  weather: RaceWeather | null;
  /** Why there is none; null as long as it may come. */
  forecastGap: string | null;
  /** For a rider who wants none, or rests at hours of their own. */
  suggestedSleep: SleepPlan | null;
}

interface Reports {
  alerts: RouteAlertReport | null;
  refills: OpenRefillReport | null;
  /** None for a ride without a night. */
  days: DaysReport | null;
  /** Seconds on the way in the dark. */
  darkS: number;
}

const noReports: Reports = { alerts: null, refills: null, days: null, darkS: 0 };

/** In the night of the change, stops and rests last longer or shorter than the clocks on the wall say. */
export function timelineOnTheWall(timeline: RideTimeline): RideTimeline {
  const { clock_change: change, controls } = timeline;
  if (!change) return timeline;
  const measured = <Pause extends TimelineRest>(pauses: readonly Pause[]) =>
    pauses.map((pause) => ({ ...pause, length_s: diffSeconds(parseIso(pause.end), parseIso(pause.start)) }));
  const told = controls.map((control) => ({
    ...control,
    sleep_start_dt: sleepStart(control),
    rests: measured(control.rests),
    stops: control.stops && measured(control.stops),
  }));
  return shownOnTheWall({ ...timeline, controls: told }, change);
}

export const barePlan = (bare: BareRide): RidePlan => ({
  ...bare,
  ...noReports,
  timeline: timelineOnTheWall(bare.timeline),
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

/** At the controls and in between, at the times of that timeline; or why there is none. */
export async function weatherOf({ request, timeline, clock }: BareRide): Promise<Outcome<RaceWeather>> {
  const { start_dt, finish_eta_dt, controls } = timeline;
  const lastDay = dayOf(finish_eta_dt);
  const weather = forecastFrom(lastDay)
    ? refusal('')
    : await raceApi.weather({ gpx: request.event?.gpx, start_dt, controls, tz: clock.tz });
  return weather.ok ? weather : refusal(forecastGapText(lastDay, weather.error));
}

/** Puts the wind into the speeds, and tells what there is to know about the ride. */
export async function withWind(
  bare: BareRide,
  forecast: RaceWeather | null,
  { isWindIn, places }: Wishes,
): Promise<RidePlan> {
  const headKmh = isWindIn && forecast ? forecast.summary.net_head_kmh : 0;
  const flatKmh = bare.request.athlete?.speed_profile?.base_speed_kmh ?? 0;
  const wind_speed_delta_kmh = windDeltaKmh(headKmh, flatKmh);
  const ride = wind_speed_delta_kmh ? await changed(bare, { wind_speed_delta_kmh }) : bare;
  // The forecast tells other hours than those of the new timeline.
  const anew = forecast && ride.timeline !== bare.timeline ? await weatherOf(ride) : null;
  const weather = anew ? resultOf(anew) : forecast;
  return {
    ...ride,
    ...(await reportsOn(ride, weather, places)),
    timeline: timelineOnTheWall(ride.timeline),
    bare,
    forecast,
    weather,
    forecastGap: anew && !anew.ok ? anew.error : null,
    suggestedSleep: await suggestedSleep(ride, weather),
  };
}

async function suggestedSleep(
  { request, timeline, clock }: BareRide,
  weather: RaceWeather | null,
): Promise<SleepPlan | null> {
  const { sleep_total_s, event, habit } = request;
  if (sleep_total_s || !timeline.sleep_suggested_s) return null;
  return resultOf(
    await raceApi.sleep({
      gpx: event?.gpx,
      controls: timeline.controls,
      start_dt: timeline.start_dt,
      suggested_total_s: timeline.sleep_suggested_s,
      habit,
      tz: clock.tz,
      clock_change: clock.change,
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
  { request, timeline, clock }: BareRide,
  weather: RaceWeather | null,
  places: ResupplyAnalysis | null,
): Promise<Reports> {
  const change = timeline.clock_change;
  const gpx = request.event?.gpx;
  const { start_dt, controls } = timeline;
  const [alerts, refills, days, darkS] = await Promise.all([
    raceApi.alerts({ gpx, timeline, weather, pois: places }),
    places && raceApi.openRefills(places, shownOnTheWall(passingsOf(timeline), change)),
    raceApi.days({ timeline, pois: places }),
    compute('darkSecondsOf', { gpx, start_dt, controls, tz: clock.tz }).catch(() => 0),
  ]);
  const nights = resultOf(days);
  return {
    alerts: resultOf(alerts),
    refills: places && refills ? resultOf(refills) : null,
    days: nights?.nights.length ? shownOnTheWall(nights, change) : null,
    darkS,
  };
}
