import { compute } from '../compute.ts';
import { shownOnTheWall } from '../engine/clockChange.ts';
import type { RaceWeather } from '../engine/controlWeather.ts';
import type { DarkHours } from '../engine/darkHours.ts';
import type { DaysReport } from '../engine/days.ts';
import type { SleepPlan } from '../engine/nightSleep.ts';
import type { OpenRefillReport } from '../engine/openRefills.ts';
import { type Outcome, refusal } from '../engine/outcome.ts';
import { passingsOf } from '../engine/passings.ts';
import type { PlaceClock } from '../engine/placeClock.ts';
import type { ResupplyAnalysis } from '../engine/resupply.ts';
import type { RouteAlertReport } from '../engine/routeAlerts.ts';
import { missedForSleep, sleepPlaces } from '../engine/sleepPlaces.ts';
import type { RideTimeline, TimelineControl, TimelineRest } from '../engine/timeline.ts';
import { diffSeconds, parseIso } from '../engine/wallClock.ts';
import { windDeltaKmh } from '../engine/wind.ts';
import { forecastFrom, forecastGapText } from '../forecastGap.ts';
import { type PlanBody, raceApi } from '../raceApi.ts';
import { sleepStart } from './timetable.ts';

/** A ride as the answers tell it, without sleep and wind. Its times go by the clock of the start to the end. */
export interface BareRide {
  request: PlanBody;
  timeline: RideTimeline;
  clock: PlaceClock;
}

/** The plan on the screen: everything in it belongs to its timeline, whose times are those of the clocks on the way. */
export interface RidePlan extends BareRide, Reports {
  bare: BareRide;
  /** With the wind in it, without sleep; by the clock of the start. */
  awake: RideTimeline;
  /** The weather of the bare ride; `weather` is that of the shown times. */
  forecast: RaceWeather | null;
  weather: RaceWeather | null;
  /** Why there is none; null as long as it may come. */
  forecastGap: string | null;
  sleepPlan: SleepPlan | null;
  /** Controls that are missed for the sleep that the rider wants. */
  missedForSleep: readonly TimelineControl[];
}

interface Reports {
  alerts: RouteAlertReport | null;
  refills: OpenRefillReport | null;
  /** None for a ride without a night. */
  days: DaysReport | null;
  dark: DarkHours;
}

const noDark: DarkHours = { awakeS: 0, asleepS: 0 };
const noReports: Reports = { alerts: null, refills: null, days: null, dark: noDark };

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
  awake: bare.timeline,
  forecast: null,
  weather: null,
  forecastGap: null,
  sleepPlan: null,
  missedForSleep: [],
});

export interface Wishes {
  /** What the rider wants to sleep on the way; 0 when the no-ride hours decide. */
  sleepS: number;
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

/** Puts the wind into the speeds, and the rider's sleep where it is hardest to ride. */
export async function withSleepAndWind(
  bare: BareRide,
  forecast: RaceWeather | null,
  { sleepS, isWindIn, places }: Wishes,
): Promise<RidePlan> {
  const headKmh = isWindIn && forecast ? forecast.summary.net_head_kmh : 0;
  const flatKmh = bare.request.athlete?.speed_profile?.base_speed_kmh ?? 0;
  const awake = await changed(bare, { wind_speed_delta_kmh: windDeltaKmh(headKmh, flatKmh) });
  const sleepPlan = await sleepPlanFor(awake, forecast, sleepS);
  const sleep_windows = sleepPlaces(sleepPlan ?? { windows: [] }, sleepS, awake.timeline);
  const ride = await changed(awake, { sleep_windows });
  // The forecast tells other hours than those of the new timeline.
  const anew = forecast && ride.timeline !== bare.timeline ? await weatherOf(ride) : null;
  const weather = anew ? resultOf(anew) : forecast;
  return {
    ...ride,
    ...(await reportsOn(ride, weather, places)),
    timeline: timelineOnTheWall(ride.timeline),
    bare,
    awake: awake.timeline,
    forecast,
    weather,
    forecastGap: anew && !anew.ok ? anew.error : null,
    sleepPlan,
    missedForSleep: missedForSleep(ride.timeline, awake.timeline),
  };
}

const sleepPlanFor = async (
  { request, timeline, clock }: BareRide,
  forecast: RaceWeather | null,
  sleepS: number,
): Promise<SleepPlan | null> =>
  resultOf(
    await raceApi.sleep({
      gpx: request.event?.gpx,
      controls: timeline.controls,
      start_dt: timeline.start_dt,
      suggested_total_s: sleepS || timeline.sleep_suggested_s,
      slept_s: timeline.sleep_time_s,
      tz: clock.tz,
      clock_change: clock.change,
      weather: forecast?.controls,
    }),
  );

/** The ride with that in it; as it was where nothing is. */
async function changed(ride: BareRide, change: Partial<PlanBody>): Promise<BareRide> {
  const isNothing = Object.values(change).every((value) => !value || (Array.isArray(value) && !value.length));
  if (isNothing) return ride;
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
  const [alerts, refills, days, dark] = await Promise.all([
    raceApi.alerts({ gpx, timeline, weather, pois: places }),
    places && raceApi.openRefills(places, shownOnTheWall(passingsOf(timeline), change)),
    raceApi.days({ timeline, pois: places }),
    compute('darkHoursOf', { gpx, start_dt, controls, tz: clock.tz }).catch(() => noDark),
  ]);
  const nights = resultOf(days);
  return {
    alerts: resultOf(alerts),
    refills: places && refills ? resultOf(refills) : null,
    days: nights?.nights.length ? shownOnTheWall(nights, change) : null,
    dark,
  };
}
