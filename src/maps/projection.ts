import { clamp, wrapped } from '../base/figures.ts';
import { RAD } from '../base/geodesy.ts';

/** Position on the square world map from which tiles are cut: 0 to 1, from west to east and from north to south. */

export const mapX = (lon: number): number => (lon + 180) / 360;

/** At the poles, the projection goes to infinity. */
const LAST_LATITUDE = 89.9;

export function mapY(lat: number): number {
  const phi = clamp(lat, -LAST_LATITUDE, LAST_LATITUDE) * RAD;
  return (1 - Math.log(Math.tan(phi) + 1 / Math.cos(phi)) / Math.PI) / 2;
}

/** The column of a tile. Past the date line, the columns start again. */
export const tileColumn = (column: number, zoom: number): number => wrapped(column, 2 ** zoom);

/** The edge of a tile in world pixels. */
export const TILE_SIZE = 256;

/** The edge of the whole map at a zoom, in pixels. */
export const worldSize = (zoom: number): number => TILE_SIZE * 2 ** zoom;

/** The same position in world pixels. */
export const worldX = (lon: number, zoom: number): number => worldSize(zoom) * mapX(lon);
export const worldY = (lat: number, zoom: number): number => worldSize(zoom) * mapY(lat);
