import { clamp, wrapped } from '../base/figures.ts';
import { RAD } from '../base/geodesy.ts';

/** Where a place lies on the square map of the world from which tiles are cut: from 0 to 1, from the west and the north. */

export const mapX = (lon: number): number => (lon + 180) / 360;

/** The projection runs to infinity at the poles. */
const LAST_LATITUDE = 89.9;

export function mapY(lat: number): number {
  const phi = clamp(lat, -LAST_LATITUDE, LAST_LATITUDE) * RAD;
  return (1 - Math.log(Math.tan(phi) + 1 / Math.cos(phi)) / Math.PI) / 2;
}

/** The column of a tile: past the date line the same ones come again. */
export const tileColumn = (column: number, zoom: number): number => wrapped(column, 2 ** zoom);

/** Edge of a tile in world pixels. */
export const TILE_SIZE = 256;

/** Pixels of the whole map's edge at a zoom. */
export const worldSize = (zoom: number): number => TILE_SIZE * 2 ** zoom;

/** The same place in world pixels. */
export const worldX = (lon: number, zoom: number): number => worldSize(zoom) * mapX(lon);
export const worldY = (lat: number, zoom: number): number => worldSize(zoom) * mapY(lat);
