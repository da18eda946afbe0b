import { RAD } from '../base/geodesy.ts';

/** Where a place lies on the square map of the world from which tiles are cut: from 0 to 1, from the west and the north. */

export const mapX = (lon: number): number => (lon + 180) / 360;

/** The projection runs to infinity at the poles. */
const LAST_LATITUDE = 89.9;

export function mapY(lat: number): number {
  const phi = Math.max(-LAST_LATITUDE, Math.min(LAST_LATITUDE, lat)) * RAD;
  return (1 - Math.log(Math.tan(phi) + 1 / Math.cos(phi)) / Math.PI) / 2;
}
