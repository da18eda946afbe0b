/*
 * Turns a request into a rough plan: it reads the event, athlete and bike, measures the route,
 * estimates the riding time and adds that to the start. The speed needed for a deadline comes from
 * the same distance. Times are numbers while it calculates and become texts only in the result,
 * both for the finish and for the event that is handed back.
 */
import { either } from '../../base/language.ts';
import { ascentDescentM } from './climbing.ts';
import {
  type AthleteInputs,
  athleteFromDict,
  type BikeInputs,
  bikeFromDict,
  defaultAthlete,
  defaultBike,
  type EventInputs,
  eventFromDict,
  type GivenEvent,
} from './event.ts';
import { attempt, type Outcome } from './outcome.ts';
import { estimateLeg, type LegEstimate } from './pace.ts';
import { rideClock } from './rideClock.ts';
import { roundHalfEven } from './rounding.ts';
import { cumulativeDistances, pointsOf } from './routePoints.ts';
import { addSeconds, diffSeconds, hhmm, type NaiveDateTime } from './wallClock.ts';

/** The request says nothing about clock changes on the way. */
const { text } = rideClock();

export interface PlanRequest {
  event?: GivenEvent;
  athlete?: Partial<AthleteInputs> | null;
  bike?: Partial<BikeInputs> | null;
}

/** The whole route as one leg, without stops. */
export interface BaselinePlan {
  event: GivenEvent;
  athlete: AthleteInputs;
  bike: BikeInputs;
  provisional: true;
  distance_m: number;
  finish_eta_dt: string | null;
  moving_time_s: number;
  /** The speed needed for the wanted finish time, or else for the first closing time; 0 without either. */
  required_avg_speed_kmh: number;
  /**
   * A route without length gives the error form, so check for `error` before reading the figures.
   */
  summary: BaselineSummary | { error: string };
}

export interface BaselineSummary extends Pick<LegEstimate, 'confidence' | 'model_source'> {
  distance_km: number;
  ascent_m: number;
  predicted_avg_speed_kmh: number;
  moving_time_hours: number;
  finish_time: string;
  /**
   * Null where no speed can be given; the field of the same name in the plan is then 0.
   */
  required_avg_speed_kmh: number | null;
}

export const planFromBody = (body: PlanRequest): Outcome<{ plan: BaselinePlan }> =>
  attempt(() => {
    const event = eventFromDict(body.event ?? {});
    // Only a missing athlete gets the default directly. Null is read as an empty record by
    // `athleteFromDict`, and the bike below follows the same rule.
    const athlete = body.athlete === undefined ? defaultAthlete : athleteFromDict(body.athlete ?? {});
    const bike = body.bike === undefined ? defaultBike : bikeFromDict(body.bike ?? {});
    return { ok: true, plan: baselinePlan(event, athlete, bike) };
  });

export function baselinePlan(event: EventInputs, athlete: AthleteInputs, bike: BikeInputs): BaselinePlan {
  const points = pointsOf(event);
  const { totalM } = cumulativeDistances(points);
  const plan = { event: eventToDict(event), athlete, bike, provisional: true as const, distance_m: totalM };
  // True without points, and also when they all lie in one place. The request still succeeds, with
  // the error in the summary.
  if (totalM === 0) {
    const summary = {
      error: either('this file has no route', 'ce fichier ne contient pas d’itinéraire'),
    };
    return { ...plan, finish_eta_dt: null, moving_time_s: 0, required_avg_speed_kmh: 0, summary };
  }
  const km = totalM / 1000;
  const [ascentM, descentM] = ascentDescentM(points);
  const leg = estimateLeg([km, ascentM, descentM], athlete.speed_profile);
  // Without a start time the ride begins at 0, so the finish is then counted from there.
  const start = event.start_dt ?? 0;
  const finish = addSeconds(start, leg.moving_time_s);
  // The rider's own target wins, even if a control closes earlier.
  const target = event.target_finish_dt ?? firstClosing(event);
  // A target at or before the start gives null, which avoids dividing by zero and negative speeds.
  // For 200 km and a target eight hours after the start, it is 200 / 8 = 25 km/h.
  const required =
    target !== null && target > start ? roundHalfEven(km / (diffSeconds(target, start) / 3600), 1) : null;
  return {
    ...plan,
    finish_eta_dt: text(finish),
    moving_time_s: leg.moving_time_s,
    required_avg_speed_kmh: required ?? 0,
    summary: {
      distance_km: roundHalfEven(km, 2),
      ascent_m: roundHalfEven(ascentM),
      predicted_avg_speed_kmh: leg.avg_speed_kmh,
      moving_time_hours: roundHalfEven(leg.moving_time_s / 3600, 1),
      finish_time: hhmm(finish),
      confidence: leg.confidence,
      model_source: leg.model_source,
      required_avg_speed_kmh: required,
    },
  };
}

function firstClosing({ cutoffs }: EventInputs): NaiveDateTime | null {
  const closings = cutoffs.map(({ cutoff_dt }) => cutoff_dt).filter((time) => time !== null);
  // Takes the earliest time, whatever the order of the controls. The check for an empty list
  // matters because `Math.min()` without values is Infinity.
  return closings.length ? Math.min(...closings) : null;
}

/** The event as a record again, with its times as texts. */
function eventToDict({ start_dt, target_finish_dt, cutoffs, ...event }: EventInputs): GivenEvent {
  // The times were taken out of `event` and `control` above, so the spreads carry only the other
  // fields, unchanged.
  return {
    ...event,
    start_dt: text(start_dt),
    target_finish_dt: text(target_finish_dt),
    cutoffs: cutoffs.map(({ cutoff_dt, open_dt, ...control }) => ({
      ...control,
      cutoff_dt: text(cutoff_dt),
      open_dt: text(open_dt),
    })),
  };
}
