import { written } from '../../base/figures.ts';
import { haversineM } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { addTo } from '../../base/lists.ts';
import { counted } from '../../base/plurals.ts';
import { attempt, type Outcome, refusal } from './outcome.ts';
import type { PlaceCategory } from './placeKinds.ts';
import { type GapSummary, gaps } from './refillGaps.ts';
import { resample } from './resample.ts';
import { roundHalfEven } from './rounding.ts';
import { parsePitstopperGpx, type RoutePlace } from './routePlaces.ts';
import { cumulativeDistances, type GivenRoute, pointsOf, type RoutePoint } from './routePoints.ts';

/** Where along the route there is water, food, shelter and help. */

export interface ResupplyRequest extends GivenRoute {
  /** A route service's export: the route with its places as waypoints. */
  poi_gpx?: string;
  custom_tag?: string;
  /** The route is ridden from its end to its start. */
  reverse?: boolean;
  water_l_per_100km?: number;
  carry_l?: number;
}

/** One place at one distance. A place that the route passes twice is listed twice. */
export interface ResupplyPoi {
  name: string;
  km: number;
  lat: number;
  lon: number;
  subtype: string;
  kind: string;
  group: string;
  cyclist: boolean;
  hours?: string;
}

interface Listed {
  /** In route order. */
  pois: ResupplyPoi[];
}

export interface ResupplyCategories {
  water: Listed &
    GapSummary & { longest_gap_litres: number; carry_l: number; longest_gap_over_carry: boolean };
  food: Listed & GapSummary;
  cemetery?: Listed & { count: number };
  bike?: Listed & { count: number };
  shelter?: Listed & { count: number };
  safety?: Listed & { count: number };
  other?: Listed & { count: number; kinds: Record<string, number> };
}

export interface ResupplyAnalysis {
  ok: true;
  total_km: number;
  categories: ResupplyCategories;
  summary: string[];
  /** Places of each group in the file. */
  groups: Record<string, number>;
  /** Places in the file. */
  imported: number;
}

const WATER_L_PER_100KM = 2;
const CARRY_L = 1.5;
/** Other programs may measure a route this much longer or shorter. */
const MEASURED_APART = 0.02;

export const resupplyFromBody = (body: ResupplyRequest): Outcome<ResupplyAnalysis> =>
  attempt(() => {
    if (!body.poi_gpx) return refusal('poi_gpx (a PitStopper GPX export) is required');
    const places = parsePitstopperGpx(body.poi_gpx, body.custom_tag);
    const points = pointsOf(body);
    return analyzeWaypoints(body.reverse ? points.toReversed() : points, places, body);
  });

type Drinking = Pick<ResupplyRequest, 'water_l_per_100km' | 'carry_l'>;

export function analyzeWaypoints(
  points: readonly RoutePoint[],
  places: readonly RoutePlace[],
  { reverse, ...drinking }: Drinking & Pick<ResupplyRequest, 'reverse'> = {},
): Outcome<ResupplyAnalysis> {
  if (points.length < 2) return refusal('route needs >= 2 points');
  const totalKm = cumulativeDistances(points).totalM / 1000;
  const apartKm = 1 + totalKm * MEASURED_APART;
  const kmsNear = placeFinder(points);
  const listed = new Map<PlaceCategory, ResupplyPoi[]>();
  const passed = new Set<RoutePlace>();
  const seen = new Set<string>();
  for (const place of places) {
    const stated = reverse ? place.kms.map((km) => totalKm - km) : place.kms;
    for (const exact of stated.length ? stated : kmsNear(place)) {
      // The route may have been shortened after its places were found.
      if (exact < -apartKm || exact > totalKm + apartKm) continue;
      const km = roundHalfEven(exact, 1);
      const key = [place.cat, roundHalfEven(place.lat, 5), roundHalfEven(place.lon, 5), km].join();
      if (seen.has(key)) continue;
      seen.add(key);
      passed.add(place);
      const { name, lat, lon, sub, kind, group, cyclist, hours } = place;
      addTo(listed, place.cat, {
        name,
        km,
        lat,
        lon,
        subtype: sub,
        kind,
        group,
        cyclist,
        ...(hours && { hours }),
      });
    }
  }
  for (const pois of listed.values()) pois.sort((a, b) => a.km - b.km);
  return {
    ok: true,
    total_km: roundHalfEven(totalKm, 1),
    ...buildOutput(listed, [...passed], totalKm, drinking),
    groups: countsOf(places.map(({ group }) => group || 'Other')),
    imported: places.length,
  };
}

/** In order of first appearance. */
function countsOf(names: readonly string[]): Record<string, number> {
  const counts = new Map<string, number>();
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1);
  return Object.fromEntries(counts);
}

const CELL_DEGREES = 0.01;

/** Routes may have no point for kilometres where the road is straight. */
const STEP_M = 50;

/** The route also passes a place where it is only this much farther from it than at its nearest point. */
const DETOUR_M = 150;
/** After this much more of the route, coming near the same place counts as passing it again. */
const NEXT_PASSING_M = 2000;

/**
 * Finds the kilometres at which the route passes a place: several if it returns on the same road, crosses itself or
 * goes in laps. Only looks at the road around the place, if there is any.
 */
function placeFinder(points: readonly RoutePoint[]): (place: RoutePlace) => number[] {
  const road = resample(points, STEP_M);
  const cell = (degrees: number) => Math.trunc(degrees / CELL_DEGREES);
  const keyOf = (row: number, column: number) => row * 100_000 + column;
  let cells: Map<number, number[]> | undefined;
  const cellsOfRoute = () => {
    const found = new Map<number, number[]>();
    road.forEach(({ lat, lon }, i) => {
      addTo(found, keyOf(cell(lat), cell(lon)), i);
    });
    return found;
  };
  const pointsAround = ({ lat, lon }: RoutePlace): number[] => {
    cells ??= cellsOfRoute();
    const [row, column] = [cell(lat), cell(lon)];
    const keys = [-1, 0, 1].flatMap((north) => [-1, 0, 1].map((east) => keyOf(row + north, column + east)));
    const around = keys.flatMap((key) => cells?.get(key) ?? []);
    return around.length ? around.sort((a, b) => a - b) : [...road.keys()];
  };
  return (place) => {
    const near = pointsAround(place).map((at) => {
      const { lat, lon, distM } = road[at]!;
      return { alongM: distM, offM: haversineM(place.lat, place.lon, lat, lon) };
    });
    const leastM = near.reduce((least, { offM }) => Math.min(least, offM), Number.POSITIVE_INFINITY);
    const passings: { fromM: number; nearest: (typeof near)[number] }[] = [];
    for (const point of near) {
      if (point.offM > leastM + DETOUR_M) continue;
      const last = passings.at(-1);
      if (!last || point.alongM > last.fromM + leastM + NEXT_PASSING_M)
        passings.push({ fromM: point.alongM, nearest: point });
      else if (point.offM < last.nearest.offM) last.nearest = point;
    }
    return passings.map(({ nearest }) => nearest.alongM / 1000);
  };
}

const categoryLabel = (category: 'cemetery' | 'bike' | 'shelter' | 'safety'): string =>
  ({
    cemetery: either('Cemeteries (likely water): ', 'Cimetières (sans doute de l’eau) : '),
    bike: either('Bike shops and repair: ', 'Magasins et réparation de vélos : '),
    shelter: either('Beds: ', 'Hébergements : '),
    safety: either('Services: ', 'Services : '),
  })[category];

/** The categories, with a line about each. */
function buildOutput(
  listed: ReadonlyMap<PlaceCategory, ResupplyPoi[]>,
  places: readonly RoutePlace[],
  totalKm: number,
  { water_l_per_100km, carry_l }: Drinking,
): Pick<ResupplyAnalysis, 'categories' | 'summary'> {
  const poisOf = (category: PlaceCategory) => listed.get(category) ?? [];
  const placesOf = (category: PlaceCategory) => places.filter(({ cat }) => cat === category);
  const kmsOf = (...categories: PlaceCategory[]) => categories.flatMap(poisOf).map(({ km }) => km);
  // Places with food have something to drink, too.
  const refills = gaps(kmsOf('water', 'cemetery', 'food'), totalKm);
  const meals = gaps(kmsOf('food'), totalKm);
  const litres = roundHalfEven(((water_l_per_100km || WATER_L_PER_100KM) * refills.longest_gap_km) / 100, 1);
  const carriedL = carry_l || CARRY_L;
  const categories: ResupplyCategories = {
    water: {
      pois: poisOf('water'),
      ...refills,
      longest_gap_litres: litres,
      carry_l: carriedL,
      longest_gap_over_carry: litres > carriedL,
    },
    food: { pois: poisOf('food'), ...meals },
  };
  const summary = [
    refills.count
      ? `${either('Longest stretch with no refill: ', 'Plus longue distance sans ravitaillement : ')}${gapText(refills)}`
      : either(
          'No refill (water/café/shop) found on this route.',
          'Aucun ravitaillement (eau, café, magasin) trouvé sur cet itinéraire.',
        ),
    meals.count
      ? `${either('Longest stretch with no food: ', 'Plus longue distance sans rien à manger : ')}${gapText(meals)}`
      : either('No food found on this route.', 'Rien à manger trouvé sur cet itinéraire.'),
  ];
  for (const category of ['cemetery', 'bike', 'shelter', 'safety'] as const) {
    const pois = poisOf(category);
    if (!pois.length) continue;
    const count = placesOf(category).length;
    categories[category] = { pois, count };
    summary.push(categoryLabel(category) + count);
  }
  const others = poisOf('other');
  if (others.length) {
    const kinds = countsOf(placesOf('other').map(({ kind, sub }) => kind || sub || 'Other'));
    categories.other = { pois: others, count: placesOf('other').length, kinds };
    summary.push(either('Also on the route: ', 'Aussi sur l’itinéraire : ') + commonest(kinds));
  }
  return { categories, summary };
}

function gapText({ longest_gap_km, longest_gap_after_km }: GapSummary): string {
  const [length, after] = [written(longest_gap_km), written(longest_gap_after_km)];
  return either(`${length} km (after km ${after})`, `${length} km (après le km ${after})`);
}

function commonest(kinds: Record<string, number>): string {
  const sorted = Object.entries(kinds).sort(([, a], [, b]) => b - a);
  const named = sorted.slice(0, 4).map(([kind, count]) => `${kind} ${count}`);
  return [
    ...named,
    ...(sorted.length > 4
      ? [`+${counted(sorted.length - 4, 'more type', 'autre sorte|autres sortes')}`]
      : []),
  ].join(' · ');
}
