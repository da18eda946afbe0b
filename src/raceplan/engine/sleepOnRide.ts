import { sumOf } from '../../base/lists.ts';
import { Alertness } from './alertness.ts';
import { kmAtTime, knotsOf, type PassedControl, type PassedRide } from './passings.ts';
import { rideClock } from './rideClock.ts';
import { inSteps } from './rounding.ts';
import { type Bed, searchSleep } from './sleepSearch.ts';
import { type SleptControl, sleepsOf } from './sleeps.ts';
import type { SleepAtKm, UsualSleep } from './timelineOptions.ts';
import { addSeconds, diffSeconds, hourOf, type NaiveDateTime } from './wallClock.ts';

export interface PlacedSleep extends SleepAtKm {
  start: NaiveDateTime;
  /** Time left before a control is missed; below 0 when one is. */
  leftS: number;
}

interface Sleeper {
  sleepS: number;
  habit?: UsualSleep | null;
}

export interface TimedRide extends PassedRide {
  controls: readonly (PassedControl & SleptControl)[];
}

interface BedOnRide extends Bed {
  km: number;
  time: NaiveDateTime;
}

const ON_THE_WAY_EVERY_S = 900;
/** Nobody lies down beside the road this close to a control. */
const AT_CONTROL_KM = 1;

/** Finds the best places to sleep for `sleepS` in total. Sleeps that are already part of the ride don't count. */
export function sleepOnRide(ride: TimedRide, { sleepS, habit }: Sleeper): PlacedSleep[] {
  const clock = rideClock(ride);
  const before = sleepsOf(ride);
  const sleptS = (time: NaiveDateTime) =>
    sumOf(before.map(({ start, end }) => Math.max(0, diffSeconds(Math.min(time, end), start))));
  const awake = (time: NaiveDateTime) => addSeconds(time, -sleptS(time));
  const knots = knotsOf(ride).map(({ km, time }) => ({ km, time: awake(time) }));
  const start = knots[0]!.time;
  const rideS = diffSeconds(knots.at(-1)!.time, start);
  const margins = ride.controls.flatMap(({ distance_km, arrival_dt, margin_s }) => {
    const leftS = (margin_s ?? Number.NaN) + sleptS(clock.time(arrival_dt));
    // A control that is missed anyway is no reason to sleep less.
    return leftS >= 0 ? [{ km: distance_km, leftS }] : [];
  });
  const bed = (km: number, time: NaiveDateTime): BedOnRide => ({
    km,
    time,
    atH: diffSeconds(time, start) / 3600,
    roomH: Math.min(...margins.flatMap((control) => (control.km > km ? [control.leftS / 3600] : []))),
  });
  const atControls = ride.controls
    .slice(0, -1)
    .map(({ distance_km, arrival_dt, depart_dt = arrival_dt }) =>
      bed(distance_km, awake(clock.time(depart_dt))),
    );
  const onTheWay = Array.from({ length: Math.ceil(rideS / ON_THE_WAY_EVERY_S) }, (_, i) => {
    const time = addSeconds(start, i * ON_THE_WAY_EVERY_S);
    // On a ride without controls, there may well be a real bed there.
    return { ...bed(kmAtTime(knots, time), time), isOnTheWay: atControls.length > 0 };
  }).filter(({ km }) => !atControls.some((control) => Math.abs(control.km - km) < AT_CONTROL_KM));
  const beds = [...atControls, ...onTheWay].sort((a, b) => a.atH - b.atH);

  const clockHourAt = (hours: number) => hourOf(addSeconds(start, hours * 3600));
  const rider = new Alertness(habit?.bed_h, habit?.wake_h);
  const sleeps = searchSleep({ lengthH: rideS / 3600, beds, clockHourAt }, sleepS / 3600, rider);
  const lengthsS = inSteps(
    60,
    sleeps.map(({ hours }) => hours * 3600),
  );
  return sleeps.map(({ bed: { km, time, roomH, isOnTheWay } }, i) => {
    const earlierS = sumOf(lengthsS.slice(0, i));
    const duration_s = lengthsS[i]!;
    return {
      km,
      start: addSeconds(time, earlierS),
      duration_s,
      leftS: roomH * 3600 - earlierS - duration_s,
      ...(isOnTheWay && { isOnTheWay }),
    };
  });
}
