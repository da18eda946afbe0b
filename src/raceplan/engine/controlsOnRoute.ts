import { brevetLimits, MOST_LONGER_KM, usualHours } from './brevetLimits.ts';
import type { CutoffInputs } from './event.ts';
import { FINISH_NAME } from './roadbookRows.ts';
import { placeOf } from './routeLegs.ts';
import { diffSeconds, type NaiveDateTime } from './wallClock.ts';

export interface Control extends CutoffInputs {
  distance_km: number;
}

/** A control this close to the end of the route is at the finish. */
const AT_FINISH_KM = 0.2;

/**
 * A ride of at least this length is a brevet with a time limit at its finish. Its last control is the finish, even if
 * the lengths differ more.
 */
const BREVET_KM = 195;

/**
 * The controls on the way, in order of distance, the one at the finish if there is any, and those
 * that the route doesn't reach. Roadbooks and GPX files differ a little in length, so the last
 * control near the finish is usually the finish.
 */
export function controlsOnRoute(
  cutoffs: readonly CutoffInputs[],
  routeKm: number,
  start: NaiveDateTime | null,
): { onTheWay: Control[]; finish: Control | undefined; beyond: Control[] } {
  const toleranceKm = Math.max(AT_FINISH_KM, 0.01 * routeKm);
  const sorted = cutoffs
    .filter(hasDistance)
    .filter(({ distance_km }) => distance_km > 0)
    .toSorted((a, b) => a.distance_km - b.distance_km);
  const apartKm = ({ distance_km }: Control) => Math.abs(distance_km - routeKm);
  const last =
    sorted.findLast((control) => apartKm(control) <= toleranceKm) ??
    sorted
      .slice(-1)
      .find((control) =>
        isNominal(control) || isNamedFinish(control)
          ? apartKm(control) <= Math.min(MOST_LONGER_KM, routeKm / 10)
          : routeKm >= BREVET_KM && apartKm(control) <= 2 * toleranceKm,
      );
  const isAtFinish = (control: Control) =>
    apartKm(control) <= AT_FINISH_KM ||
    (control === last && (control.distance_km > routeKm || isMeantAsFinish(control, start)));
  const others = sorted.filter((control) => !isAtFinish(control));
  return {
    onTheWay: merged(others.filter(({ distance_km }) => distance_km < routeKm)),
    finish: sorted
      .filter(isAtFinish)
      .reduce<Control | undefined>((first, next) => (first ? together(first, next) : next), undefined),
    beyond: others.filter(({ distance_km }) => distance_km > routeKm),
  };
}

const hasDistance = (control: CutoffInputs): control is Control => typeof control.distance_km === 'number';

const isNamedFinish = ({ label }: Control): boolean => FINISH_NAME.test(label ?? '');

const isNominal = ({ distance_km: km }: Control): boolean => km >= 100 && km % 50 === 0;

/**
 * A control some way before the end of the route is only the finish if its distance,
 * its name or its time limit says so.
 */
const isMeantAsFinish = (control: Control, start: NaiveDateTime | null): boolean =>
  isNominal(control) || isNamedFinish(control) || closesWithTheBrevet(control, start);

/**
 * A control on the way closes after the time for its own distance. The finish of a brevet closes after the time for a
 * round distance, or when the organiser likes.
 */
function closesWithTheBrevet({ distance_km: km, cutoff_dt }: Control, start: NaiveDateTime | null): boolean {
  if (cutoff_dt === null) return false;
  const isDueAt = (dueKm: number) =>
    Math.abs(diffSeconds(cutoff_dt, start ?? 0) - usualHours(dueKm, brevetLimits.cutoff_dt) * 3600) <= 60;
  return isDueAt(100 * Math.round(km / 100)) || !isDueAt(km);
}

/** Merges controls at the same distance into one that opens with the last of them and closes with the first. */
function merged(controls: readonly Control[]): Control[] {
  const places: Control[] = [];
  for (const control of controls) {
    const last = places.at(-1);
    if (!last || placeOf(last.distance_km) !== placeOf(control.distance_km)) places.push(control);
    else places[places.length - 1] = together(last, control);
  }
  return places;
}

function together(a: Control, b: Control): Control {
  const closings = [a.cutoff_dt, b.cutoff_dt].filter((time) => time !== null);
  const openings = [a.open_dt, b.open_dt].filter((time) => time !== null);
  return {
    label: [a.label, b.label].filter(Boolean).join(' / ') || null,
    distance_km: a.distance_km,
    cutoff_dt: closings.length ? Math.min(...closings) : null,
    open_dt: openings.length ? Math.max(...openings) : null,
  };
}
