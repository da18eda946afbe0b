import { localPlane, walkCourse } from '../src/virtual/generator/course.ts';
import { type Course, courses } from '../src/virtual/generator/places.ts';
import { toMap } from './coast.ts';

const STEP_M = 80;

/** The courses of the sample activities on land, in map coordinates. The map shows a path there. */
const ways = [...courses.run, ...courses.trailRun, ...courses.ride, ...courses.hike].map((course) => {
  const way = walkCourse(course, Number.POSITIVE_INFINITY);
  return Array.from({ length: Math.ceil(lengthOf(course) / STEP_M) + 1 }, (_, step) => {
    const { x, y } = way.at(step * STEP_M);
    const { latitude, longitude } = way.toDegrees(x, y);
    return toMap(latitude, longitude);
  });
});

/** A little too long, which does no harm: a course continues from its start, or turns back. */
function lengthOf({ waypoints, loop }: Course) {
  const [first] = waypoints;
  const { toMetres } = localPlane(first![0], first![1]);
  const corners = [...waypoints, ...(loop ? [first!] : [])].map(([lat, lon]) => toMetres(lat, lon));
  const legs = corners.slice(1).map(({ x, y }, at) => Math.hypot(x - corners[at]!.x, y - corners[at]!.y));
  return legs.reduce((sum, leg) => sum + leg, 0) * 1.1;
}

/**
 * The distance of each pixel of a tile from the nearest path, in pixels, up to `reach`; null when no path is near.
 */
export function waysOfTile(zoom: number, column: number, row: number, size: number, reach: number) {
  const scale = 2 ** zoom * size;
  let distances: Float32Array | null = null;
  for (const way of ways) {
    const line = way.map(([u, v]) => [u * scale - column * size, v * scale - row * size] as const);
    for (const [at, [x1, y1]] of line.entries()) {
      const [x0, y0] = line[at - 1] ?? [x1, y1];
      const [left, right] = [Math.min(x0, x1) - reach, Math.max(x0, x1) + reach];
      const [top, bottom] = [Math.min(y0, y1) - reach, Math.max(y0, y1) + reach];
      if (right < 0 || left > size || bottom < 0 || top > size) continue;
      distances ??= new Float32Array(size * size).fill(reach);
      const [dx, dy] = [x1 - x0, y1 - y0];
      const length = dx * dx + dy * dy || 1;
      for (let y = Math.max(0, Math.ceil(top)); y < Math.min(size, bottom); y++) {
        for (let x = Math.max(0, Math.ceil(left)); x < Math.min(size, right); x++) {
          const part = Math.max(0, Math.min(1, ((x - x0) * dx + (y - y0) * dy) / length));
          const away = Math.hypot(x - x0 - part * dx, y - y0 - part * dy);
          const pixel = y * size + x;
          if (away < distances[pixel]!) distances[pixel] = away;
        }
      }
    }
  }
  return distances;
}
