import { typedDay } from '../../base/dates.ts';
import { clockText } from '../engine/dayMinutes.ts';
import type { SpeedProfile } from '../engine/pace.ts';
import { type Clocks, rideClock } from '../engine/rideClock.ts';
import { minuteOfDay } from '../engine/wallClock.ts';
import type { PlanBody } from '../raceApi.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import { hhmmToHours, hoursIn, numberIn, plannedStops } from './answers.ts';
import { cutoffsOf } from './controlTimes.ts';

const GENERIC_KMH = 22;

/** "2024-06-01T07:30:00"; null when the date or the time can't be read. */
export function startIso({ startDate, startTime }: RacePlanUi): string | null {
  const minutes = minuteOfDay(startTime);
  const day = typedDay(startDate);
  if (minutes === null || !day) return null;
  return `${day}T${clockText(minutes)}:00`;
}

/** The answers as a request to the engine, still without the wind. Null without a valid start. */
export function planRequest(answers: RacePlanUi, { zone, tz, clock_change }: Clocks = {}): PlanBody | null {
  const start_dt = startIso(answers);
  if (!start_dt) return null;
  const clock = rideClock({ tz, clock_change });
  const { eventName, gpx, fatigueOn, usualBed, usualWake, noRideOn, noRideFrom, noRideTo } = answers;
  const stop_events = plannedStops(answers.plannedStops);
  const habit = { bed_h: hhmmToHours(usualBed, 22), wake_h: hhmmToHours(usualWake, 6) };
  const sleepH = hoursIn(answers.sleep) ?? 0;
  return {
    event: {
      name: eventName || 'Race',
      event_type: 'BRM',
      start_dt,
      gpx,
      points: [],
      cutoffs: cutoffsOf(answers, clock.time(start_dt), clock),
    },
    athlete: { weight_kg: 75, speed_profile: speedProfile(answers) },
    whole_minutes: true,
    bike: { bike_weight_kg: 10, load_weight_kg: 5, bike_type: 'road' },
    ...(stop_events.length && { stop_events }),
    ...stopTimes(answers),
    habit,
    ...(fatigueOn && { fatigue: { enabled: true, model: 'twoprocess', ...habit } }),
    // Rests in the no-ride hours are the rider's sleep.
    ...(noRideOn
      ? { no_ride: { start_h: hhmmToHours(noRideFrom, 23), end_h: hhmmToHours(noRideTo, 3.5) } }
      : sleepH > 0 && { sleep_total_s: sleepH * 3600 }),
    zone,
    tz,
    clock_change,
    ...(Object.keys(answers.controlOverrides).length && { control_overrides: answers.controlOverrides }),
  };
}

function speedProfile({ baseSpeed, calibratedProfile }: RacePlanUi): SpeedProfile {
  const typed = numberIn(baseSpeed) ?? 0;
  if (calibratedProfile && typed > 0) return calibratedProfile;
  return {
    base_speed_kmh: typed > 0 ? typed : GENERIC_KMH,
    confidence: 'low',
    model_source: 'generic',
    n_recent_rides: 0,
  };
}

function stopTimes({ stopTotal }: RacePlanUi): PlanBody {
  const hours = hoursIn(stopTotal);
  return hours !== null && hours >= 0
    ? { stop_total_s: hours * 3600, is_total_with_planned: true }
    : { stop_profile: { ratio: 0.18, source: 'default', confidence: 'low' } };
}
