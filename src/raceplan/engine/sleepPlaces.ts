import { wholeNumber } from '../../base/figures.ts';
import { type Bed, bedsOn, type Choice, choiceOf, least, type Night } from './beds.ts';
import { MIN_AFTER_START_S, NEARLY_HOME_S, type SleepPlan, type SleepWindow } from './nightSleep.ts';
import { atHour } from './noRideHours.ts';
import type { RideTimeline, TimelineControl } from './timeline.ts';
import { type SleepAtKm, secondsOf } from './timelineOptions.ts';
import { addSeconds, diffSeconds, type NaiveDateTime, parseIso } from './wallClock.ts';

/** Where the rider's sleep gets into the ride: near the hours that are hardest to ride, and so that no control is missed. */

const SLEEPIEST_H = 3.5;
/** Nobody needs a night's sleep so soon after the start. */
const AWAKE_FOR_S = 8 * 3600;
/** But who leaves in the evening and has no other night sleeps in this one. */
const AWAKE_ALL_EVENING_S = 5 * 3600;
/** When there is no other place that leaves all controls in time, they ride on until one does. */
const LATEST_BED_S = 8 * 3600;
const SHORTEST_S = 1800;
/** Nobody lies down beside the road with a control so near. */
const AT_CONTROL_KM = 15;
/** Who has to sleep by day as well lies down at night for no less. */
const LEAST_PART_S = 3600;

/**
 * `timeline` is the ride without any sleep. Each night gets its part; what a night has no time for, the next ones get. What
 * is left at the end gets its place by day, even when that costs a control.
 */
export function sleepPlaces(
  { windows, others = [] }: Pick<SleepPlan, 'windows' | 'others'>,
  sleepS: number,
  timeline: RideTimeline,
): SleepAtKm[] {
  if (!(sleepS > 0)) return [];
  const nights = nightsFor(windows, sleepS, timeline);
  const all = [...nights, ...others.map((window): Night => ({ ...nightOf(window), isOther: true }))];
  const beds = bedsOn(timeline);
  const taken: Choice[] = [];
  const take = (choice: Choice) => taken.push(atControl(choice, beds));
  const sleptS = () => secondsOf(taken.map(({ place }) => place));
  const choices = (among: readonly Night[], wantedS: number, isWhole: boolean): Choice[] =>
    beds
      // Nobody lies down again so soon.
      .filter(({ time }) => taken.every((last) => diffSeconds(time, last.time) >= MIN_AFTER_START_S))
      .flatMap((bed) => among.map((night) => choiceOf(bed, night, { sleptS: sleptS(), wantedS, isWhole })));

  for (const [i, night] of nights.entries()) {
    const isLast = i === nights.length - 1;
    const leftS = sleepS - sleptS();
    const wantedS = wholeMinutes(leftS / (nights.length - i));
    const whole = isLast ? least(choices(all.slice(i), wantedS, true).filter(isInTime)) : undefined;
    const part = least(
      choices([night], wantedS, false).filter(
        (choice) => isNear(choice) && isInTime(choice) && choice.place.duration_s >= SHORTEST_S,
      ),
    );
    // Rather a part of it in the dark than all of it by day.
    const isPartBetter =
      part &&
      isInTheDark(part) &&
      (!isLast || (!(whole && isInTheDark(whole)) && part.place.duration_s >= LEAST_PART_S));
    const best = isPartBetter ? part : whole;
    if (best) take(best);
  }

  const leftS = wholeMinutes(sleepS - sleptS());
  if (leftS > 0) {
    const rest = choices(all, leftS, true);
    const last = least(rest.filter(isInTime)) ?? leastLate(rest);
    if (last) take(last);
  }
  const places = taken.map(({ place }) => place);
  // Shortly before the finish there may be no other place left.
  const missingS = wholeMinutes(sleepS - sleptS());
  return missingS > 0 ? longerSleep(places, sleepS) : places;
}

/** It leaves as much time as before: only the controls that follow count. */
function atControl(choice: Choice, beds: readonly Bed[]): Choice {
  const { km, duration_s, isOnTheWay } = choice.place;
  const near = beds
    .filter((bed) => isOnTheWay && !bed.isOnTheWay)
    .toSorted((a, b) => Math.abs(a.km - km) - Math.abs(b.km - km))[0];
  return near && Math.abs(near.km - km) <= AT_CONTROL_KM
    ? { ...choice, place: { km: near.km, duration_s }, time: near.time }
    : choice;
}

const isInTime = ({ leftS }: Choice) => leftS >= 0;
const isNear = ({ apartS, isUnusual }: Choice) => apartS <= LATEST_BED_S && !isUnusual;
const isInTheDark = ({ lightS, place }: Choice) => lightS <= place.duration_s / 2;

/** What costs a control anyway costs as few as can be. */
function leastLate(choices: readonly Choice[]): Choice | undefined {
  const near = choices.filter(isNear);
  const among = near.length ? near : choices;
  const mostLeftS = Math.max(...among.map(({ leftS }) => leftS));
  return least(among.filter(({ leftS }) => leftS === mostLeftS));
}

const wholeMinutes = (seconds: number) => wholeNumber(seconds / 60) * 60;

const nightOf = ({ start_dt, duration_s, dusk_dt, dawn_dt }: SleepWindow): Night => ({
  middle: addSeconds(parseIso(start_dt), duration_s / 2),
  dark: [parseIso(dusk_dt), parseIso(dawn_dt)],
});

function nightsFor(windows: readonly SleepWindow[], sleepS: number, timeline: RideTimeline): Night[] {
  const home = addSeconds(parseIso(timeline.controls.at(-1)!.arrival_dt), sleepS);
  // Where it doesn't get dark, or is so from the start on, the body wants to sleep all the same.
  const sleepy = [AWAKE_FOR_S, AWAKE_ALL_EVENING_S].map((awakeS) => sleepiestHours(timeline, awakeS, home));
  return (
    [windows.map(nightOf), ...sleepy].find(({ length }) => length) ?? [
      // The night begins after the ride: as late as can be.
      { middle: atHour(home, SLEEPIEST_H) },
    ]
  );
}

function sleepiestHours({ start_dt }: RideTimeline, awakeS: number, home: NaiveDateTime): Night[] {
  const from = addSeconds(parseIso(start_dt ?? ''), awakeS);
  const until = addSeconds(home, -NEARLY_HOME_S);
  const nights: Night[] = [];
  for (let middle = atHour(from, SLEEPIEST_H); middle <= until; middle = addSeconds(middle, 86_400))
    nights.push({ middle });
  return nights;
}

/** Controls that only the sleep makes the rider miss. */
export const missedForSleep = (slept: RideTimeline, awake: RideTimeline): TimelineControl[] =>
  slept.controls.filter(({ margin_s }, i) => (margin_s ?? 0) < 0 && (awake.controls[i]?.margin_s ?? -1) >= 0);

/** The sleeps made longer or shorter, each in proportion, to so much together. */
export function longerSleep(places: readonly SleepAtKm[], sleepS: number): SleepAtKm[] {
  const nowS = secondsOf(places);
  return places.map((place) => ({ ...place, duration_s: wholeMinutes((place.duration_s * sleepS) / nowS) }));
}
