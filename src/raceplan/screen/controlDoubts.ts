import { plainNumber, twoDigits, wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { brevetLimits, usualHours } from '../engine/brevetLimits.ts';
import { controlsOnRoute } from '../engine/controlsOnRoute.ts';
import { laterBy } from '../engine/dayMinutes.ts';
import { fmtDur } from '../engine/durationText.ts';
import { type CutoffInputs, eventFromDict } from '../engine/event.ts';
import { type Clocks, rideClock } from '../engine/rideClock.ts';
import { DAY_MIN, diffSeconds, minuteOfDay, type NaiveDateTime } from '../engine/wallClock.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import { controlName, numberIn } from './answers.ts';
import { cutoffsOf, typedLimit } from './controlTimes.ts';
import type { PlannerState } from './plannerState.ts';
import { startIso } from './planRequest.ts';

/** Stands for a time in a roadbook that couldn't be read. */
export const UNREAD_TIME = '?';

/** With at least this many time limits, the roadbook is complete and has one for the finish. */
const WHOLE_ROADBOOK = 3;
const END_KM = 10;

/** What was typed for a control but can't be used: "C2 (925)". */
export const notUnderstood = ({ controls }: RacePlanUi): string[] =>
  controls.flatMap((control, i) => {
    const { label, km, opens, hours } = control;
    const times = [opens, hours].filter((text) => text.trim());
    const wrong =
      numberIn(km) !== null
        ? times.filter((text) => !typedLimit(text))
        : label || km || times.length
          ? [km || 'km ?']
          : [];
    return wrong.length ? [`${controlName(control, i)} (${wrong.join(', ')})`] : [];
  });

export interface ControlDoubt {
  text: string;
  /** The plan ignores the control. */
  isLeftOut: boolean;
}

const leftOut = (english: string, french: string): ControlDoubt => ({
  text: either(english, french),
  isLeftOut: true,
});
const odd = (english: string, french: string): ControlDoubt => ({
  text: either(english, french),
  isLeftOut: false,
});

/** An organiser's times may be rounded, and riders start in groups. */
const OTHER_START_MIN = 20;

/** Says that the roadbook's limits are for another start time than the rider's; "" if they aren't. */
export function otherStart({ controls, startTime }: RacePlanUi): string {
  const { limitsFrom = '' } = controls.find((control) => control.limitsFrom) ?? {};
  const [theirs, own] = [minuteOfDay(limitsFrom), minuteOfDay(startTime)];
  if (theirs === null || own === null || Math.abs(laterBy(theirs, own)) <= OTHER_START_MIN) return '';
  return either(
    `The roadbook’s limits are for a start at ${limitsFrom}, but yours is at ${startTime}.`,
    `Les limites du roadbook valent pour un départ à ${limitsFrom}, mais le vôtre est à ${startTime}.`,
  );
}

/** What looks wrong at each control, given the loaded route. */
export const doubtsIn = ({
  answers,
  plan,
}: Pick<PlannerState, 'answers' | 'plan'>): (ControlDoubt | null)[] =>
  controlDoubts(answers, plan?.timeline.distance_km ?? null, plan?.request);

/** Limits that count but look wrong: "C1 (25h 40m for 100 km: is the closing time right?)". */
export const oddLimits = (state: Pick<PlannerState, 'answers' | 'plan'>): string[] =>
  doubtsIn(state).flatMap((doubt, i) =>
    doubt && !doubt.isLeftOut ? [`${controlName(state.answers.controls[i]!, i)} (${doubt.text})`] : [],
  );

/** What looks wrong at each control, in the order of the table. A wrong limit would mislead the rider. */
export function controlDoubts(
  answers: RacePlanUi,
  routeKm: number | null,
  clocks?: Clocks,
): (ControlDoubt | null)[] {
  const clock = rideClock(clocks);
  const start = startIso(answers);
  const startTime = start === null ? null : clock.time(start);
  const given = { name: '', event_type: '', cutoffs: cutoffsOf(answers, startTime ?? 0, clock) };
  const { cutoffs } = eventFromDict(given, clock.time);
  const inOrder = cutoffs.toSorted((a, b) => a.distance_km! - b.distance_km!);
  const route = routeKm ? { routeKm, ...controlsOnRoute(inOrder, routeKm, startTime) } : null;
  const doubtOf = (cutoff: CutoffInputs, isDaySure: boolean) =>
    (route && doubtOnRoute(cutoff, inOrder, route)) ??
    (startTime === null ? null : doubtAbout(cutoff, inOrder, startTime, isDaySure));
  const known = cutoffs.values();
  return answers.controls.map((row) => {
    const hasTime = [row.opens, row.hours].some((text) => text.trim());
    if (numberIn(row.km) === null) {
      return row.label || hasTime
        ? leftOut('Left out until it has a distance', 'Pas pris en compte tant qu’il n’a pas de distance')
        : null;
    }
    const cutoff = known.next().value!;
    if (row.hours.trim() === UNREAD_TIME) {
      return leftOut(
        "The roadbook's times couldn't be read here: type them in",
        'Les heures du roadbook sont illisibles ici : saisissez-les',
      );
    }
    return doubtOf(cutoff, typedLimit(row.hours)?.isSinceStart === true);
  });
}

function doubtOnRoute(
  cutoff: CutoffInputs,
  cutoffs: readonly CutoffInputs[],
  { routeKm, beyond, finish }: { routeKm: number } & ReturnType<typeof controlsOnRoute>,
): ControlDoubt | null {
  const end = `km ${plainNumber(routeKm, 1)}`;
  if (beyond.some((control) => control === cutoff)) {
    return leftOut(`Beyond the end of the route, ${end}`, `Au-delà de la fin de l’itinéraire, ${end}`);
  }
  const isWhole = cutoffs.filter(({ cutoff_dt }) => cutoff_dt !== null).length >= WHOLE_ROADBOOK;
  const isEarly = routeKm - cutoff.distance_km! > END_KM;
  return !finish && isWhole && isEarly && cutoff === cutoffs.at(-1)
    ? odd(
        `The route goes on to ${end}: is the finish missing?`,
        `L’itinéraire continue jusqu’au ${end} : manque-t-il l’arrivée ?`,
      )
    : null;
}

/** A time of day that is this much earlier than usual may be meant for the next day. */
const NEXT_DAY_H = 4;

function nextDay(sinceStartS: number): ControlDoubt {
  const hours = fmtDur(sinceStartS);
  const minutes = wholeNumber(sinceStartS / 60) + DAY_MIN;
  const later = `${Math.floor(minutes / 60)}:${twoDigits(minutes % 60)}`;
  return odd(
    `Closes ${hours} after the start? If it’s a day later, type ${later}`,
    `Ferme ${hours} après le départ ? Si c’est un jour plus tard, saisissez ${later}`,
  );
}

/** A limit that leaves far less or more time than usual was read or typed wrong, or is for another start. */
function doubtAbout(
  cutoff: CutoffInputs,
  cutoffs: readonly CutoffInputs[],
  start: NaiveDateTime,
  isDaySure: boolean,
): ControlDoubt | null {
  const { distance_km, cutoff_dt, open_dt } = cutoff;
  if (cutoff_dt === null || distance_km === null) return null;
  if (open_dt !== null && open_dt >= cutoff_dt) {
    return odd('It would open after it closes', 'Il ouvrirait après sa fermeture');
  }
  // An earlier control that closes later than this one has its own doubt.
  const before = cutoffs
    .slice(0, cutoffs.indexOf(cutoff))
    .findLast((other) => other.cutoff_dt !== null && other.cutoff_dt <= cutoff_dt);
  const fromKm = before?.distance_km ?? 0;
  const hours = diffSeconds(cutoff_dt, before?.cutoff_dt ?? start) / 3600;
  const usual = usualHours(distance_km, brevetLimits.cutoff_dt) - usualHours(fromKm, brevetLimits.cutoff_dt);
  const isBelievable = (some: number) => some >= usual / 2 - 1 && some <= usual * 2 + 2;
  if (isBelievable(hours)) {
    const mayBeLater = usual - hours > NEXT_DAY_H && isBelievable(hours + 24);
    return mayBeLater && !isDaySure ? nextDay(diffSeconds(cutoff_dt, start)) : null;
  }
  const leg = `${fmtDur(hours * 3600)} ${either('for', 'pour')} ${plainNumber(distance_km - fromKm, 1)} km`;
  return odd(`${leg}: is the closing time right?`, `${leg} : l’heure de fermeture est-elle juste ?`);
}
