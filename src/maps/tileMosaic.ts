import { boundsOf, longitudeBeside, type TrackPlace } from '../base/geodesy.ts';
import { TILE_SIZE, tileColumn, worldSize, worldX, worldY } from './projection.ts';

export type PreviewPoint = TrackPlace;

export interface MosaicTile {
  /** Column and row at the mosaic's zoom. */
  x: number;
  y: number;
  /** Position and edge length in the picture, in display points. */
  left: number;
  top: number;
  size: number;
}

export interface TileMosaic {
  z: number;
  contentWidth: number;
  contentHeight: number;
  tiles: MosaicTile[];
  /** Returns the position of a coordinate in the picture, in display points from its top left corner. */
  project(lat: number, lon: number): { x: number; y: number };
}

export interface FitBoundsOptions {
  padding?: number;
  maxZoom?: number;
  maxTiles?: number;
  /** The largest height when it follows from the points. */
  maxAutoHeight?: number;
  /** A fixed height. Without it, the height follows from the points. */
  targetHeight?: number;
}

interface Frame {
  z: number;
  /** World pixels at `z`. */
  center: { x: number; y: number };
  spanX: number;
  spanY: number;
  width: number;
  height?: number;
  padding: number;
}

/** The tiles around one point, at their own size. */
export const centeredPointMosaic = (
  lat: number,
  lon: number,
  width: number,
  height: number,
  zoom = 15,
): TileMosaic =>
  buildMosaic({
    z: zoom,
    center: { x: worldX(lon, zoom), y: worldY(lat, zoom) },
    spanX: width,
    spanY: height,
    width,
    height,
    padding: 0,
  });

/** The tiles behind all points, at the closest zoom that shows them in few enough tiles. */
export function fitBoundsMosaic(
  points: readonly PreviewPoint[],
  width: number,
  options: FitBoundsOptions = {},
): TileMosaic {
  const { maxZoom = 18, maxTiles = 12, maxAutoHeight = 420, targetHeight } = options;
  const { padding = Math.min(20, targetHeight ? targetHeight / 7 : 20) } = options;
  const { south, north, west, east } = boundsOf(points);
  const spansAt = (z: number) => ({
    x: worldX(east, z) - worldX(west, z),
    y: worldY(south, z) - worldY(north, z),
  });
  const widthLimit = Math.max(width - 2 * padding, 30);
  const heightLimit = targetHeight === undefined ? Infinity : Math.max(targetHeight - 2 * padding, 30);
  const tilesAcross = (span: number) => Math.ceil((span + 2 * padding) / TILE_SIZE) + 1;
  const fits = (z: number) => {
    const { x, y } = spansAt(z);
    return x <= widthLimit && y <= heightLimit && tilesAcross(x) * tilesAcross(y) <= maxTiles;
  };

  let z = maxZoom;
  while (z > 0 && !fits(z)) z--;

  const spans = spansAt(z);
  const spanX = Math.max(spans.x, 1);
  const spanY = Math.max(spans.y, 1);
  const freeHeight = spanY * scaleFor(spanX, width, padding) + 2 * padding;
  return buildMosaic({
    z,
    center: { x: worldX((west + east) / 2, z), y: worldY((south + north) / 2, z) },
    spanX,
    spanY,
    width,
    height: targetHeight ?? (freeHeight > maxAutoHeight ? maxAutoHeight : undefined),
    padding,
  });
}

/** Tiles that are enlarged further would look coarse. */
const LARGEST_SCALE = 2.5;

const scaleFor = (span: number, room: number, padding: number): number =>
  Math.min(LARGEST_SCALE, Math.max(room - 2 * padding, 30) / span);

function buildMosaic({ z, center, spanX, spanY, width, height, padding }: Frame): TileMosaic {
  const scaleX = scaleFor(spanX, width, padding);
  const scale = height === undefined ? scaleX : Math.min(scaleX, scaleFor(spanY, height, padding));
  const contentHeight = height ?? spanY * scale + 2 * padding;
  const originX = center.x - width / 2 / scale;
  const originY = center.y - contentHeight / 2 / scale;

  const last = 2 ** z - 1;
  const tileAt = (worldPixel: number) => Math.floor(worldPixel / TILE_SIZE);
  // A picture wider than the world shows the world once, around the middle.
  const firstColumn = Math.max(tileAt(originX), Math.round(center.x / TILE_SIZE - 2 ** z / 2));
  const lastColumn = Math.min(firstColumn + last, tileAt(originX + width / scale));
  const lastRow = Math.min(last, tileAt(originY + contentHeight / scale));
  const tiles: MosaicTile[] = [];
  for (let y = Math.max(0, tileAt(originY)); y <= lastRow; y++) {
    for (let x = firstColumn; x <= lastColumn; x++) {
      tiles.push({
        x: tileColumn(x, z),
        y,
        left: (TILE_SIZE * x - originX) * scale,
        top: (TILE_SIZE * y - originY) * scale,
        size: TILE_SIZE * scale,
      });
    }
  }
  const middle = (center.x / worldSize(z)) * 360 - 180;
  return {
    z,
    contentWidth: width,
    contentHeight,
    tiles,
    project: (lat, lon) => ({
      x: (worldX(longitudeBeside(lon, middle), z) - originX) * scale,
      y: (worldY(lat, z) - originY) * scale,
    }),
  };
}
