import type { RaceWeather } from '../engine/controlWeather.ts';
import type { DaysReport } from '../engine/days.ts';
import type { SleepPlan } from '../engine/nightSleep.ts';
import type { OpenRefillReport } from '../engine/openRefills.ts';
import type { Outcome } from '../engine/outcome.ts';
import { passingsOf } from '../engine/passings.ts';
import type { ResupplyAnalysis } from '../engine/resupply.ts';
import type { RouteAlertReport } from '../engine/routeAlerts.ts';
import type { RideTimeline } from '../engine/timeline.ts';
import { utcOffsetH } from '../localTime.ts';
import { type PlanBody, raceApi } from '../raceApi.ts';
import { foldedRide, isFolded } from './foldedRide.ts';

/** A ride as the answers tell it, without sleep and wind. */
export interface BareRide {
  request: PlanBody;
  timeline: RideTimeline;
}

/** The plan on the screen: everything in it belongs to its timeline. */
export interface RidePlan extends BareRide, Reports {
  bare: BareRide;
  /** The weather of the bare ride; `weather` is that of the shown times. */
  forecast: RaceWeather | null;
  sleepPlan: SleepPlan | null;
  weather: RaceWeather | null;
}

interface Reports {
  alerts: RouteAlertReport | null;
  refills: OpenRefillReport | null;
  /** None for a ride without a night. */
  days: DaysReport | null;
}

const noReports: Reports = { alerts: null, refills: null, days: null };

export const barePlan = (bare: BareRide): RidePlan => ({
  ...bare,
  ...noReports,
  bare,
  forecast: null,
  sleepPlan: null,
  weather: null,
});

export interface Wishes {
  /** What the rider wants to sleep on the way; 0 when the no-ride hours decide. */
  sleepS: number;
  isWindIn: boolean;
  places: ResupplyAnalysis | null;
}

const resultOf = <Result>(answer: Outcome<Result>): ({ ok: true } & Result) | null =>
  answer.ok ? answer : null;

/** The clock of the ride's day, whatever the phone's clock does today. */
const tzOf = ({ timeline }: BareRide) => utcOffsetH(Date.parse(timeline.start_dt ?? ''));

/** At the controls, at the times of that timeline; none while the forecast can't be reached. */
export const weatherOf = async (ride: BareRide): Promise<RaceWeather | null> =>
  resultOf(
    await raceApi.weather({
      gpx: ride.request.event?.gpx,
      controls: ride.timeline.controls,
      tz: tzOf(ride),
    }),
  );

/** Puts the rider's sleep where it is hardest to ride, and the wind into the speeds. */
export async function withSleepAndWind(
  bare: BareRide,
  forecast: RaceWeather | null,
  { sleepS, isWindIn, places }: Wishes,
): Promise<RidePlan> {
  const { request, timeline } = bare;
  const sleepPlan = resultOf(
    await raceApi.sleep({
      gpx: request.event?.gpx,
      controls: timeline.controls,
      start_dt: timeline.start_dt ?? undefined,
      suggested_total_s: timeline.sleep_suggested_s,
      tz: tzOf(bare),
      weather: forecast?.controls,
    }),
  );
  const folded = foldedRide(request, {
    timeline,
    sleepS,
    sleepPlan,
    wind: isWindIn ? forecast : null,
  });
  const answer = isFolded(folded) ? resultOf(await raceApi.timeline(folded)) : null;
  const ride = answer ? { request: folded, timeline: answer.timeline } : bare;
  // The forecast tells other hours than those of the new timeline.
  const weather = answer && forecast ? await weatherOf(ride) : forecast;
  return { ...ride, bare, forecast, sleepPlan, weather, ...(await reportsOn(ride, weather, places)) };
}

/** What the rider should know about that timeline. */
async function reportsOn(
  { request, timeline }: BareRide,
  weather: RaceWeather | null,
  places: ResupplyAnalysis | null,
): Promise<Reports> {
  const [alerts, refills, days] = await Promise.all([
    raceApi.alerts({ gpx: request.event?.gpx, timeline, weather, pois: places }),
    places && raceApi.openRefills(places, passingsOf(timeline)),
    raceApi.days({ timeline, pois: places }),
  ]);
  const nights = resultOf(days);
  return {
    alerts: resultOf(alerts),
    refills: places && refills ? resultOf(refills) : null,
    days: nights?.nights.length ? nights : null,
  };
}
