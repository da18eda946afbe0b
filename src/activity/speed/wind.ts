import { angleDiff, bearing, degrees360, distancesGeo, distGeo } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { leastBy } from '../../base/lists.ts';
import type { TimedPoint } from './cleaning.ts';
import { closeTest, moyenneCirc } from './headings.ts';
import { analyserVirage } from './turnShape.ts';

export interface WindChoice {
  /** The direction from which the wind comes; null when it is unknown. */
  dir: number | null;
  source: string;
  /** "Sûr": whether the direction is certain. */
  sur: boolean;
}

export interface TrackWindEstimate {
  /** "Candidats": the two directions across the sailing axis. */
  candidats: [number, number];
  /** "Côté": the candidate from which the wind comes; null when that isn't clear. */
  cote: number | null;
  /** "Confiance": how clear the side is, from 0 to 1. */
  confiance: number;
}

const SAILING_KTS = 12;
const MIN_LEG_M = 1;
const MIN_LEGS = 20;
const MIN_AXIS = 0.25;
const MIN_SIDE = 0.12;
const SECTOR_DEGREES = 5;
const SECTOR_M = 50;

interface Leg {
  heading: number;
  length: number;
  speed: number;
}

/** The legs that were sailed at speed. */
function sailingLegs(points: readonly TimedPoint[]): Leg[] {
  const legs: Leg[] = [];
  for (let i = 0; i + 1 < points.length; i++) {
    const from = points[i]!;
    const speed = from.speed ?? 0;
    if (speed < SAILING_KTS) continue;
    const to = points[i + 1]!;
    const length = distGeo(from, to);
    if (length >= MIN_LEG_M) legs.push({ heading: bearing(from, to), length, speed });
  }
  return legs;
}

/** Returns the first only if it is strictly closer to the direction. */
const nearer = ([first, second]: [number, number], direction: number): number =>
  angleDiff(first, direction) < angleDiff(second, direction) ? first : second;

const across = (axis: number): [number, number] => [degrees360(axis + 90), degrees360(axis + 270)];

/**
 * Boards go back and forth across the wind, so the axis of the legs gives the wind's axis. Its side is less clear.
 */
function estimerVentTrace(points: readonly TimedPoint[]): TrackWindEstimate | null {
  const legs = sailingLegs(points);
  if (legs.length < MIN_LEGS) return null;
  const doubled = moyenneCirc(legs.map(({ heading, length }) => [(2 * heading) % 360, length]));
  if (doubled.dir === null || doubled.r < MIN_AXIS) return null;
  const axis = doubled.dir / 2;
  const candidats = across(axis);

  const headings = (isAlong: boolean) =>
    legs
      .filter(({ heading }) => angleDiff(heading, axis) <= 90 === isAlong)
      .map(({ heading, length }): [number, number] => [heading, length]);
  const there = moyenneCirc(headings(true)).dir;
  const back = moyenneCirc(headings(false)).dir;
  if (there === null || back === null) return { candidats, cote: null, confiance: 0 };
  const side = moyenneCirc([
    [there, 1],
    [back, 1],
  ]);
  const isClear = side.dir !== null && side.r >= MIN_SIDE;
  return { candidats, cote: isClear ? nearer(candidats, side.dir!) : null, confiance: side.r };
}

/** The wind direction across the fastest heading, on the side of the slowest one. */
function slowSectorEstimate(points: readonly TimedPoint[]): number | null {
  const sectors = Array.from({ length: 360 / SECTOR_DEGREES }, (_, at) => ({
    centre: (at + 0.5) * SECTOR_DEGREES,
    length: 0,
    weighted: 0,
  }));
  for (const { heading, length, speed } of sailingLegs(points)) {
    const sector = sectors[Math.floor(heading / SECTOR_DEGREES) % sectors.length]!;
    sector.length += length;
    sector.weighted += speed * length;
  }
  const sailed = sectors
    .filter(({ length }) => length >= SECTOR_M)
    .map(({ centre, length, weighted }) => ({ centre, mean: weighted / length }));
  const slowest = leastBy(sailed, ({ mean }) => mean);
  const quickest = leastBy(sailed, ({ mean }) => -mean);
  return slowest && quickest ? nearer(across(quickest.centre), slowest.centre) : null;
}

const U_TURN_MIN_M = 150;
const U_TURN_MAX_M = 500;
const U_TURN_MS = 120_000;
const MIN_U_TURNS = 4;

/** The side that makes most U-turns go through downwind, and the share of U-turns that do. */
function sideByUTurns(
  points: readonly TimedPoint[],
  [first, second]: [number, number],
): { dir: number; ratio: number } | null {
  const path = distancesGeo(points);
  const areClose = closeTest(points);
  const endOfUTurn = (i: number, from: number): number | null => {
    for (let j = from; j < points.length; j++) {
      if (path[j]! - path[i]! > U_TURN_MAX_M || points[j]!.time - points[i]!.time > U_TURN_MS) return null;
      if (areClose(i, j)) return j;
    }
    return null;
  };
  let downwind = 0;
  let upwind = 0;
  let from = 0;
  for (let i = 0; i < points.length; i++) {
    from = Math.max(from, i + 1);
    while (from < points.length && path[from]! - path[i]! < U_TURN_MIN_M) from++;
    const end = endOfUTurn(i, from);
    if (end === null) continue;
    if (analyserVirage(points, i, end, first).empannage) downwind++;
    else upwind++;
    i = end - 1;
  }
  const total = downwind + upwind;
  if (total < MIN_U_TURNS) return null;
  return upwind <= downwind
    ? { dir: first, ratio: downwind / total }
    : { dir: second, ratio: upwind / total };
}

/** The wind direction according to the track and the forecast, and how it was found. */
export function choisirVent(points: readonly TimedPoint[], forecastDir: number | null): WindChoice {
  const track = estimerVentTrace(points);
  if (!track) {
    if (forecastDir !== null) return { dir: forecastDir, source: either('forecast', 'météo'), sur: false };
    const dir = slowSectorEstimate(points);
    return {
      dir,
      source: dir === null ? '' : either('track (approx.), unconfirmed', 'trace (approx.), à vérifier'),
      sur: false,
    };
  }
  if (forecastDir !== null) {
    const dir = nearer(track.candidats, forecastDir);
    return angleDiff(dir, forecastDir) <= 60
      ? { dir, source: either('track + forecast', 'trace + météo'), sur: true }
      : {
          dir: forecastDir,
          source: either('forecast (the track differs)', 'météo (trace différente)'),
          sur: false,
        };
  }
  const side = sideByUTurns(points, track.candidats);
  if (side && side.ratio >= 0.6) {
    const sur = side.ratio >= 0.75;
    const percent = Math.round(side.ratio * 100);
    const source = either(
      `track (${percent}% of the turns downwind)`,
      `trace (${percent} % des demi-tours vent arrière)`,
    );
    return { dir: side.dir, source: sur ? source : source + either(', unconfirmed', ', à vérifier'), sur };
  }
  if (track.cote !== null)
    return { dir: track.cote, source: either('track, unconfirmed', 'trace, à vérifier'), sur: false };
  const slow = slowSectorEstimate(points);
  return slow === null
    ? { dir: track.candidats[0], source: either('unconfirmed', 'à vérifier'), sur: false }
    : {
        dir: nearer(track.candidats, slow),
        source: either('track, unconfirmed', 'trace, à vérifier'),
        sur: false,
      };
}
