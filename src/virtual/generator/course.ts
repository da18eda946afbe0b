/*
 * Turns a course of a few waypoints into a path that can be asked for the position at any covered
 * distance. The waypoints are laid out in metres around the first one, joined by a smooth curve,
 * and the curve is divided into equal steps. Equal steps let a lookup compute its index directly
 * instead of searching. The returned conversion leads back to degrees around the same origin.
 */
import type { Course, Waypoint } from './places.ts';

const METRES_PER_DEGREE = 111195;

/** Converts between degrees and metres east and north of a place. Valid within a few kilometres. */
export function localPlane(latitude: number, longitude: number) {
  // Degrees of longitude narrow towards the poles: at 60° one is about 55.6 km. The value at the
  // origin serves the whole plane.
  const east = METRES_PER_DEGREE * Math.cos((latitude * Math.PI) / 180);
  return {
    toMetres: (lat: number, lon: number) => ({
      x: (lon - longitude) * east,
      y: (lat - latitude) * METRES_PER_DEGREE,
    }),
    toDegrees: (x: number, y: number) => ({
      latitude: latitude + y / METRES_PER_DEGREE,
      longitude: longitude + x / east,
    }),
  };
}

export interface PathPoint {
  x: number;
  y: number;
  altitudeM: number;
}

/** A smooth path through the course's waypoints. `at` returns the point after a covered distance. */
export function walkCourse(course: Course, plannedM: number) {
  const [first] = course.waypoints;
  const plane = localPlane(first![0], first![1]);
  const corners = course.waypoints.map(([lat, lon, altitudeM]: Waypoint) => ({
    ...plane.toMetres(lat, lon),
    altitudeM,
  }));
  const { points, stepM } = evenly(smooth(corners, course.loop));
  const length = (points.length - 1) * stepM;
  // An open course is walked out and back, turning at half the planned distance or at its end,
  // whichever comes first.
  const turnM = Math.min(length, plannedM / 2);

  const at = (coveredM: number): PathPoint => {
    // A loop starts over after its length. Otherwise the distance folds at the turn: with a turn
    // at 3000 m, 4000 m covered is 2000 m along the path.
    const along = course.loop ? coveredM % length : turnM - Math.abs(turnM - (coveredM % (2 * turnM)));
    // At the very end the index would be the last point, which has no successor. Held one lower,
    // it makes `part` 1 instead.
    const index = Math.min(Math.floor(along / stepM), points.length - 2);
    const part = along / stepM - index;
    const [a, b] = [points[index]!, points[index + 1]!];
    // The number of waves is whole, so that a loop closes without a step.
    const wave = (count: number) => Math.sin((2 * Math.PI * along * count) / length);
    const rolling = wave(Math.ceil(length / 2200)) + 0.3 * wave(Math.ceil(length / 700));
    return {
      x: a.x + (b.x - a.x) * part,
      y: a.y + (b.y - a.y) * part,
      altitudeM: a.altitudeM + (b.altitudeM - a.altitudeM) * part + course.rollingM * rolling,
    };
  };
  return { at, toDegrees: plane.toDegrees };
}

/** A Catmull-Rom curve through the corners. */
function smooth(corners: readonly PathPoint[], loop: boolean): PathPoint[] {
  const last = corners.length - 1;
  // The curve needs a neighbour on either side of a segment. A loop wraps around for it, and an
  // open course repeats its end corner.
  const corner = (i: number) =>
    loop ? corners[(i + corners.length) % corners.length]! : corners[Math.min(Math.max(i, 0), last)]!;
  const points: PathPoint[] = [];
  for (let i = 0; i < (loop ? corners.length : last); i++) {
    const [p0, p1, p2, p3] = [corner(i - 1), corner(i), corner(i + 1), corner(i + 2)];
    const bend = (t: number, key: 'x' | 'y') =>
      0.5 *
      (2 * p1[key] +
        (p2[key] - p0[key]) * t +
        (2 * p0[key] - 5 * p1[key] + 4 * p2[key] - p3[key]) * t * t +
        (3 * p1[key] - p0[key] - 3 * p2[key] + p3[key]) * t * t * t);
    for (let step = 0; step < 40; step++) {
      const t = step / 40;
      // Altitude eases between the two corners instead of following the curve, so it can't
      // overshoot them.
      const ease = t * t * (3 - 2 * t);
      points.push({
        x: bend(t, 'x'),
        y: bend(t, 'y'),
        altitudeM: p1.altitudeM + (p2.altitudeM - p1.altitudeM) * ease,
      });
    }
  }
  // Segments leave out their end at t = 1, where the next one begins, so the last end is added
  // here.
  points.push(corner(loop ? 0 : last));
  return points;
}

/** Divides the curve into equal steps of about ten metres. */
function evenly(curve: readonly PathPoint[]) {
  const legM = (i: number) => Math.hypot(curve[i]!.x - curve[i - 1]!.x, curve[i]!.y - curve[i - 1]!.y);
  let totalM = 0;
  for (let i = 1; i < curve.length; i++) totalM += legM(i);
  // A curve of 1234 m gets 123 steps of 10.03 m. At least one step avoids a division by zero.
  const count = Math.max(1, Math.round(totalM / 10));
  const stepM = totalM / count;

  const points = [curve[0]!];
  let passedM = 0;
  for (let i = 1; i < curve.length; i++) {
    const leg = legM(i);
    // Stops one point short, because the exact end of the curve is added after the loop. Rounding
    // errors therefore can't drop or double it.
    for (let next = points.length * stepM; next <= passedM + leg && points.length < count; next += stepM) {
      const [a, b, part] = [curve[i - 1]!, curve[i]!, (next - passedM) / leg];
      points.push({
        x: a.x + (b.x - a.x) * part,
        y: a.y + (b.y - a.y) * part,
        altitudeM: a.altitudeM + (b.altitudeM - a.altitudeM) * part,
      });
    }
    passedM += leg;
  }
  points.push(curve.at(-1)!);
  return { points, stepM };
}
