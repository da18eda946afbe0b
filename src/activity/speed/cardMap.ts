/*
 * Draws the map section of the result card onto the shared canvas of cardPen.ts. frameOf picks a
 * zoom, scale and height that make the track fit, and that frame must be passed unchanged to
 * loadTiles and drawMap, because tiles and track are both placed by it. loadTiles returns either
 * the complete set of tiles or none, and without tiles drawMap leaves a plain dark ground. The
 * track is drawn as curved legs coloured by speed, with a legend in the same two end colours.
 */
import { clamp } from '../../base/figures.ts';
import { boundsOf } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { TILE_SIZE, tileColumn, worldX, worldY } from '../../maps/projection.ts';
import { BACKGROUND, EDGE, GREY, pen, roundedBox, write } from './cardPen.ts';
import type { CardTrackPoint } from './resultCard.ts';

/** The position and width of the map on the card. */
const LEFT = 40;
export const MAP_TOP = 132;
const WIDTH = 1000;
const TILES_WAIT_MS = 6000;
const MOST_TILES = 30;

type Box = ReturnType<typeof boundsOf>;

/** The position of the track on the map: world pixels relative to the centre, multiplied by the scale. */
interface Frame {
  zoom: number;
  scale: number;
  centreX: number;
  centreY: number;
  height: number;
}

/**
 * The column is the one counted across the map, before tileColumn is applied, because darkMap
 * computes the tile's position from it.
 */
interface MapTile {
  image: HTMLImageElement;
  column: number;
  row: number;
}

const sizeAt = ({ west, east, north, south }: Box, zoom: number) => ({
  width: worldX(east, zoom) - worldX(west, zoom),
  height: worldY(south, zoom) - worldY(north, zoom),
});

export function frameOf(track: readonly CardTrackPoint[]): Frame {
  if (track.length < 2) return { zoom: 2, scale: 1, centreX: 0, centreY: 0, height: 520 };
  const box = boundsOf(track.map(([lat, lon]) => ({ lat, lon })));
  const shape = sizeAt(box, 15);
  // The height follows the track's proportions plus a tenth, within 380 to 700. A track twice as
  // wide as it is high gives 1000 * 0.5 * 1.1 = 550; a square one would give 1100 and gets 700. A
  // track without width or height gets 520.
  const height =
    shape.width > 0 && shape.height > 0
      ? clamp(Math.round(((WIDTH * shape.height) / shape.width) * 1.1), 380, 700)
      : 520;
  const roomX = WIDTH * 0.88;
  const roomY = height * 0.88;
  let zoom = 18;
  // Takes the closest zoom at which the box fits into 88% of the map in both directions, so that
  // the line keeps a margin.
  while (zoom > 2 && (sizeAt(box, zoom).width > roomX || sizeAt(box, zoom).height > roomY)) zoom--;
  const size = sizeAt(box, zoom);
  // Whole zoom levels leave room unused, which the scale fills up to twofold. For a track that
  // never moves, both divisions give Infinity and the scale stays 1.
  const fit = Math.min(roomX / size.width, roomY / size.height);
  return {
    zoom,
    scale: Number.isFinite(fit) ? clamp(fit, 1, 2) : 1,
    centreX: (worldX(box.west, zoom) + worldX(box.east, zoom)) / 2,
    centreY: (worldY(box.north, zoom) + worldY(box.south, zoom)) / 2,
    height,
  };
}

/** All tiles of the map. Empty when one fails, when there are too many, or when they take too long. */
export async function loadTiles(
  { zoom, scale, centreX, centreY, height }: Frame,
  server: string,
): Promise<MapTile[]> {
  const tileAt = (pixel: number) => Math.floor(pixel / TILE_SIZE);
  const wanted: { column: number; row: number }[] = [];
  // The map shows height / scale world pixels, so at scale 2 only half as many are needed in each
  // direction as at scale 1.
  const lastRow = tileAt(centreY + height / (2 * scale));
  const lastColumn = tileAt(centreX + WIDTH / (2 * scale));
  for (let row = tileAt(centreY - height / (2 * scale)); row <= lastRow; row++) {
    for (let column = tileAt(centreX - WIDTH / (2 * scale)); column <= lastColumn; column++) {
      wanted.push({ column, row });
    }
  }
  if (wanted.length > MOST_TILES) return [];
  const loading = wanted.map(
    ({ column, row }) =>
      new Promise<MapTile>((resolve, reject) => {
        const image = new Image();
        // Must be set before src. Without it, tiles from another origin would taint the canvas,
        // and getImageData in darkMap would throw.
        image.crossOrigin = 'anonymous';
        image.onload = () => resolve({ image, column, row });
        image.onerror = reject;
        image.src = `${server}/${zoom}/${tileColumn(column, zoom)}/${row}.png`;
      }),
  );
  const tooLate = new Promise<MapTile[]>((resolve) => setTimeout(() => resolve([]), TILES_WAIT_MS));
  // One failed tile rejects Promise.all, which the catch turns into an empty list. The timer
  // resolves to the same empty list, so callers never have to handle a rejection or a partial map.
  return Promise.race([Promise.all(loading), tooLate]).catch(() => []);
}

export function drawMap(track: readonly CardTrackPoint[], frame: Frame, tiles: readonly MapTile[]): void {
  const { zoom, scale, centreX, centreY, height } = frame;
  const toX = (pixel: number) => LEFT + WIDTH / 2 + (pixel - centreX) * scale;
  const toY = (pixel: number) => MAP_TOP + height / 2 + (pixel - centreY) * scale;
  // Everything up to restore is clipped to the rounded box, so tiles, track and legend can't spill
  // onto the rest of the card.
  pen.save();
  roundedBox(LEFT, MAP_TOP, WIDTH, height, 22);
  pen.clip();
  pen.fillStyle = '#25292c';
  pen.fillRect(LEFT, MAP_TOP, WIDTH, height);
  if (tiles.length) {
    pen.drawImage(darkMap(frame, tiles), LEFT, MAP_TOP);
    pen.globalAlpha = 0.25;
    pen.fillStyle = BACKGROUND;
    pen.fillRect(LEFT, MAP_TOP, WIDTH, height);
    // Has to go back to 1, or the track would be drawn at a quarter of its strength.
    pen.globalAlpha = 1;
  }
  drawTrack(
    track.map(([lat, lon, knots, goesOn]) => ({
      x: toX(worldX(lon, zoom)),
      y: toY(worldY(lat, zoom)),
      knots,
      goesOn,
    })),
  );
  drawLegend(MAP_TOP + height);
  pen.restore();
  // The box is traced again because drawLegend has replaced the current path, which restore
  // doesn't bring back. Stroking after restore keeps the outer half of the border, which the clip
  // would cut off.
  roundedBox(LEFT, MAP_TOP, WIDTH, height, 22);
  pen.lineWidth = 1.5;
  pen.strokeStyle = EDGE;
  pen.stroke();
}

/** The tiles with light and dark swapped, and paler colours. Safari's canvas has no filters for this. */
function darkMap({ scale, centreX, centreY, height }: Frame, tiles: readonly MapTile[]): HTMLCanvasElement {
  const map = document.createElement('canvas');
  Object.assign(map, { width: WIDTH, height });
  const mapPen = map.getContext('2d') as CanvasRenderingContext2D;
  // One pixel more than the scaled tile, so that neighbours overlap and no seams show at
  // fractional positions.
  const edge = TILE_SIZE * scale + 1;
  for (const { image, column, row } of tiles) {
    const x = WIDTH / 2 + (column * TILE_SIZE - centreX) * scale;
    const y = height / 2 + (row * TILE_SIZE - centreY) * scale;
    mapPen.drawImage(image, x, y, edge, edge);
  }
  const picture = mapPen.getImageData(0, 0, WIDTH, height);
  const { data } = picture;
  for (let at = 0; at < data.length; at += 4) {
    const light = 0.21 * data[at]! + 0.72 * data[at + 1]! + 0.07 * data[at + 2]!;
    // Subtracting the lightness inverts it, while adding a third of the channel keeps a hint of
    // its colour. White becomes about 14 and black 192. The pixel array clamps results to 0 to
    // 255, and alpha isn't touched.
    for (let part = at; part < at + 3; part++) data[part] = 192 - 1.02 * light + 0.32 * data[part]!;
  }
  mapPen.putImageData(picture, 0, 0);
  return map;
}

interface DrawnPoint {
  x: number;
  y: number;
  knots: number;
  goesOn: boolean;
}

function drawTrack(track: readonly DrawnPoint[]): void {
  const sorted = track.map(({ knots }) => knots).sort((a, b) => a - b);
  // The full colour is reached at the 95th percentile, so a few extreme speeds don't turn the rest
  // grey. With 200 points, this is the value at index 190. The minimum of 1 avoids dividing by
  // zero when the track stands still.
  const top = Math.max(1, sorted[Math.floor(sorted.length * 0.95)] ?? 1);
  const legs = roundedLegs(track);
  // Drawn in one stroke, because single legs would leave dark dots where they meet.
  const shadow = new Path2D();
  for (const leg of legs) if (leg) shadow.addPath(leg);
  pen.lineCap = 'round';
  pen.lineJoin = 'round';
  pen.lineWidth = 7;
  pen.strokeStyle = 'rgba(0,0,0,0.55)';
  pen.stroke(shadow);
  pen.lineWidth = 4;
  // Leg i joins points i and i + 1. Interrupted legs stay in the list as null to keep these
  // indexes matched.
  legs.forEach((leg, i) => {
    if (!leg) return;
    pen.strokeStyle = speedColor((track[i]!.knots + track[i + 1]!.knots) / 2 / top);
    pen.stroke(leg);
  });
}

/**
 * The curve from each point to the next. It is bent near its ends, because a turn has few points but should have no
 * corners. Null where the track is interrupted.
 */
function roundedLegs(track: readonly DrawnPoint[]): (Path2D | null)[] {
  const length = track.slice(1).map(({ x, y }, i) => Math.hypot(x - track[i]!.x, y - track[i]!.y));
  // Each bend runs parallel to the line between the two neighbours and is a third as long as the
  // shorter adjoining leg. With legs of 30 and 12 and neighbours 40 apart, the share is 12 / 3 /
  // 40 = 0.1, so the bend is 4 long. A neighbour across an interruption is replaced by the point
  // itself, and the first and last points get no bend.
  const bends = track.map((point, i) => {
    const before = (point.goesOn && track[i - 1]) || point;
    const after = (track[i + 1]?.goesOn && track[i + 1]) || point;
    const across = Math.hypot(after.x - before.x, after.y - before.y) || 1;
    const share = Math.min(length[i - 1] ?? 0, length[i] ?? 0) / 3 / across;
    return { x: (after.x - before.x) * share, y: (after.y - before.y) * share };
  });
  return track.slice(1).map((to, i) => {
    if (!to.goesOn) return null;
    const from = track[i]!;
    const out = bends[i]!;
    const back = bends[i + 1]!;
    const leg = new Path2D();
    leg.moveTo(from.x, from.y);
    // The same bend is added when leaving a point and subtracted when arriving, so two legs meet
    // in one direction without a corner.
    leg.bezierCurveTo(from.x + out.x, from.y + out.y, to.x - back.x, to.y - back.y, to.x, to.y);
    return leg;
  });
}

/**
 * Blends from grey at 0 to red at 1; a share of 0.5 gives rgb(170,99,114). The end colours equal
 * those of the legend's gradient and must be changed together with them.
 */
function speedColor(share: number): string {
  const t = clamp(share, 0, 1);
  const blend = (slow: number, fast: number) => Math.round(slow + (fast - slow) * t);
  return `rgb(${blend(139, 200)},${blend(145, 52)},${blend(153, 74)})`;
}

function drawLegend(mapBottom: number): void {
  const left = LEFT + WIDTH - 16 - 230;
  const top = mapBottom - 14 - 40;
  roundedBox(left, top, 230, 40, 12);
  pen.globalAlpha = 0.88;
  pen.fillStyle = BACKGROUND;
  pen.fill();
  pen.globalAlpha = 1;
  pen.lineWidth = 1;
  pen.strokeStyle = EDGE;
  pen.stroke();
  write(either('slow', 'lent'), left + 14, top + 25, { size: 13, color: GREY });
  // Gradient coordinates belong to the canvas, not to the bar, so they must span the same 110
  // pixels as the rectangle below.
  const bar = pen.createLinearGradient(left + 52, 0, left + 162, 0);
  bar.addColorStop(0, '#8b9199');
  bar.addColorStop(1, '#c8344a');
  pen.fillStyle = bar;
  pen.fillRect(left + 52, top + 16, 110, 8);
  write(either('fast', 'rapide'), left + 172, top + 25, { size: 13, color: GREY });
}
