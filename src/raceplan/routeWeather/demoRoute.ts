/*
 * Builds a small route that runs due east from one place, so only longitude and height change.
 */
import { wholeNumber } from '../../base/figures.ts';
import { RAD } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import type { RoutePoint } from '../engine/routePoints.ts';

const PLACE = { name: 'Chamonix', lat: 45.9237, lon: 6.8694 };
const POINTS = 41;
const STEP_M = 150;
const PASS_M = 3000;
/**
 * A degree of longitude shrinks with the cosine of the latitude, hence the division below.
 */
const M_PER_DEGREE = 111_320;

/** Something to try the screen with: three kilometres up to a pass and three down. */
export const demoRoute = () => ({
  name: either(`Demo route (${PLACE.name})`, `Itinéraire de démonstration (${PLACE.name})`),
  points: Array.from({ length: POINTS }, (_, i): RoutePoint => {
    // The 41 points end at 6000 m. Both slopes give 1520 at the pass.
    const eastM = i * STEP_M;
    return {
      lat: PLACE.lat,
      lon: PLACE.lon + eastM / (M_PER_DEGREE * Math.cos(PLACE.lat * RAD)),
      ele: wholeNumber(eastM < PASS_M ? 1100 + 0.14 * eastM : 1520 - 0.12 * (eastM - PASS_M)),
    };
  }),
});
