import type { LatLngTuple, Map as LeafletMap } from 'leaflet';

/** Pixels from the middle of the road to the middle of one direction's line. */
export const LANE = 3.5;
/** Points closer together than this don't show where the road leads. */
const LEAST_STEP = 4;
/** Lines that are this many pixels apart or less are on the same road. */
const SAME = 8;
/** A route leads back if more than this share of it is ridden in both directions. */
const LEAST_PART = 0.1;

interface Step {
  x: number;
  y: number;
  /** The direction of travel, as a vector of length 1. */
  east: number;
  south: number;
}

/** An offset of this many pixels to the right of the direction of travel. */
export const toTheRight = (headingDeg: number, pixels: number): [x: number, y: number] => [
  Math.cos((headingDeg * Math.PI) / 180) * pixels,
  Math.sin((headingDeg * Math.PI) / 180) * pixels,
];

function stepsOf(map: LeafletMap, line: readonly LatLngTuple[]): Step[] {
  const places = line.map((place) => map.latLngToLayerPoint(place));
  let last = places[0];
  const kept = places.filter((place, i) => {
    if (i > 0 && i < places.length - 1 && last && place.distanceTo(last) < LEAST_STEP) return false;
    last = place;
    return true;
  });
  return kept.map(({ x, y }, i) => {
    const [from, to] = [kept[Math.max(0, i - 1)]!, kept[Math.min(kept.length - 1, i + 1)]!];
    const length = Math.hypot(to.x - from.x, to.y - from.y) || 1;
    return { x, y, east: (to.x - from.x) / length, south: (to.y - from.y) / length };
  });
}

/** The line, moved to the right side of its road. */
export const keptRight = (map: LeafletMap, line: readonly LatLngTuple[]): LatLngTuple[] =>
  stepsOf(map, line).map(({ x, y, east, south }) => {
    const { lat, lng } = map.layerPointToLatLng([x - south * LANE, y + east * LANE]);
    return [lat, lng];
  });

/** Whether a good part of the route is ridden in both directions. */
export function leadsBack(map: LeafletMap, line: readonly LatLngTuple[]): boolean {
  const steps = stepsOf(map, line);
  const roads = new Map<string, Step>();
  const back = steps.filter((step) => {
    const [column, row] = [Math.round(step.x / SAME), Math.round(step.y / SAME)];
    const isBack = [-1, 0, 1].some((across) =>
      [-1, 0, 1].some((down) => {
        const there = roads.get(`${column + across},${row + down}`);
        return there && there.east * step.east + there.south * step.south < -0.8;
      }),
    );
    if (!isBack) roads.set(`${column},${row}`, step);
    return isBack;
  });
  return back.length > LEAST_PART * steps.length;
}
