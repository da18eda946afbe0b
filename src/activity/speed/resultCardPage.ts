/** Runs inside the card's page: lays the card out, draws it on a canvas and answers the picture. */
import type { CardTrackPoint, SpeedCardData, SpeedCardTile } from './resultCard.ts';

declare global {
  interface Window {
    cardData: SpeedCardData;
  }
}

const WIDTH = 1080;
const MARGIN = 40;
const MAP_WIDTH = WIDTH - 2 * MARGIN;
const MAP_TOP = 132;
const COLUMNS = 3;
const TILE_HEIGHT = 150;
const GAP = 14;
const TILE_WIDTH = (MAP_WIDTH - (COLUMNS - 1) * GAP) / COLUMNS;
const GRID_HEIGHT = 4 * TILE_HEIGHT + 3 * GAP;
const TILES_WAIT_MS = 6000;
const MOST_TILES = 30;

const BACKGROUND = '#1d1e22';
const GREY = '#9aa0a8';
const EDGE = '#3a3d44';
const FONT = '"Segoe UI", Roboto, Arial, sans-serif';
const GROUPS: Record<SpeedCardTile['cls'], { value: string; border: string }> = {
  k1: { value: '#ef4a62', border: '#5a2a33' },
  k2: { value: '#6bb6ee', border: '#2a4558' },
  k3: { value: '#eab34a', border: '#58471f' },
  k4: { value: '#f1f3f5', border: EDGE },
};

interface Box {
  west: number;
  east: number;
  north: number;
  south: number;
}

/** How the track lies on the map: world pixels around the centre times the scale. */
interface Frame {
  zoom: number;
  scale: number;
  centreX: number;
  centreY: number;
  height: number;
}

interface MapTile {
  image: HTMLImageElement;
  column: number;
  row: number;
}

const worldX = (lon: number, zoom: number): number => ((lon + 180) / 360) * 2 ** zoom * 256;

function worldY(lat: number, zoom: number): number {
  const sin = Math.sin((lat * Math.PI) / 180);
  return (0.5 - Math.log((1 + sin) / (1 - sin)) / (4 * Math.PI)) * 2 ** zoom * 256;
}

function boxOf(track: readonly CardTrackPoint[]): Box {
  const box = { west: 180, east: -180, north: -90, south: 90 };
  for (const [lat, lon] of track) {
    box.west = Math.min(box.west, lon);
    box.east = Math.max(box.east, lon);
    box.north = Math.max(box.north, lat);
    box.south = Math.min(box.south, lat);
  }
  return box;
}

const sizeAt = ({ west, east, north, south }: Box, zoom: number) => ({
  width: worldX(east, zoom) - worldX(west, zoom),
  height: worldY(south, zoom) - worldY(north, zoom),
});

const clamp = (value: number, low: number, high: number): number => Math.min(high, Math.max(low, value));

function frameOf(track: readonly CardTrackPoint[]): Frame {
  if (track.length < 2) return { zoom: 2, scale: 1, centreX: 0, centreY: 0, height: 520 };
  const box = boxOf(track);
  const shape = sizeAt(box, 15);
  const height =
    shape.width > 0 && shape.height > 0
      ? clamp(Math.round(((MAP_WIDTH * shape.height) / shape.width) * 1.1), 380, 700)
      : 520;
  const roomX = MAP_WIDTH * 0.88;
  const roomY = height * 0.88;
  let zoom = 18;
  while (zoom > 2 && (sizeAt(box, zoom).width > roomX || sizeAt(box, zoom).height > roomY)) zoom--;
  const size = sizeAt(box, zoom);
  const fit = Math.min(
    size.width > 0 ? roomX / size.width : Number.POSITIVE_INFINITY,
    size.height > 0 ? roomY / size.height : Number.POSITIVE_INFINITY,
  );
  return {
    zoom,
    scale: Number.isFinite(fit) ? clamp(fit, 1, 2) : 1,
    centreX: (worldX(box.west, zoom) + worldX(box.east, zoom)) / 2,
    centreY: (worldY(box.north, zoom) + worldY(box.south, zoom)) / 2,
    height,
  };
}

/** All the map's tiles, or none when one fails, there are too many, or they take too long. */
async function loadTiles(
  { zoom, scale, centreX, centreY, height }: Frame,
  server: string,
): Promise<MapTile[]> {
  const tileAt = (pixel: number) => Math.floor(pixel / 256);
  const wanted: { column: number; row: number }[] = [];
  const lastRow = tileAt(centreY + height / (2 * scale));
  const lastColumn = tileAt(centreX + MAP_WIDTH / (2 * scale));
  for (let row = tileAt(centreY - height / (2 * scale)); row <= lastRow; row++) {
    for (let column = tileAt(centreX - MAP_WIDTH / (2 * scale)); column <= lastColumn; column++) {
      wanted.push({ column, row });
    }
  }
  if (wanted.length > MOST_TILES) return [];
  const columns = 2 ** zoom;
  const loading = wanted.map(
    ({ column, row }) =>
      new Promise<MapTile>((resolve, reject) => {
        const image = new Image();
        image.crossOrigin = 'anonymous';
        image.onload = () => resolve({ image, column, row });
        image.onerror = reject;
        image.src = `${server}/${zoom}/${((column % columns) + columns) % columns}/${row}.png`;
      }),
  );
  const tooLate = new Promise<MapTile[]>((resolve) => setTimeout(() => resolve([]), TILES_WAIT_MS));
  return Promise.race([Promise.all(loading), tooLate]).catch(() => []);
}

const canvas = document.querySelector('canvas') as HTMLCanvasElement;
const pen = canvas.getContext('2d') as CanvasRenderingContext2D;

interface TextStyle {
  size: number;
  weight?: number;
  color: string;
  align?: CanvasTextAlign;
}

/** Writes a text and tells how wide it came out. */
function write(text: string, x: number, y: number, { size, weight = 400, color, align = 'left' }: TextStyle) {
  pen.font = `${weight} ${size}px ${FONT}`;
  pen.fillStyle = color;
  pen.textAlign = align;
  pen.fillText(text, x, y);
  return pen.measureText(text).width;
}

function roundedBox(x: number, y: number, width: number, height: number, radius: number): void {
  pen.beginPath();
  pen.moveTo(x + radius, y);
  pen.arcTo(x + width, y, x + width, y + height, radius);
  pen.arcTo(x + width, y + height, x, y + height, radius);
  pen.arcTo(x, y + height, x, y, radius);
  pen.arcTo(x, y, x + width, y, radius);
  pen.closePath();
}

function drawHeader({ title, date, sub }: SpeedCardData): void {
  write('ANALYSE DE VITESSE', MARGIN, 56, { size: 15, weight: 600, color: GREY });
  write(title, MARGIN, 100, { size: 34, weight: 700, color: '#ef4a62' });
  write(date, WIDTH - MARGIN, 72, { size: 18, color: GREY, align: 'right' });
  write(sub, WIDTH - MARGIN, 98, { size: 18, color: GREY, align: 'right' });
}

function drawMap(track: readonly CardTrackPoint[], frame: Frame, tiles: readonly MapTile[]): void {
  const { zoom, scale, centreX, centreY, height } = frame;
  const toX = (pixel: number) => MARGIN + MAP_WIDTH / 2 + (pixel - centreX) * scale;
  const toY = (pixel: number) => MAP_TOP + height / 2 + (pixel - centreY) * scale;
  pen.save();
  roundedBox(MARGIN, MAP_TOP, MAP_WIDTH, height, 22);
  pen.clip();
  pen.fillStyle = '#25292c';
  pen.fillRect(MARGIN, MAP_TOP, MAP_WIDTH, height);
  if (tiles.length) {
    const edge = 256 * scale + 1;
    pen.filter = 'invert(1) hue-rotate(180deg) grayscale(0.55) brightness(0.78) contrast(0.9)';
    for (const { image, column, row } of tiles) {
      pen.drawImage(image, toX(column * 256), toY(row * 256), edge, edge);
    }
    pen.filter = 'none';
    pen.globalAlpha = 0.25;
    pen.fillStyle = BACKGROUND;
    pen.fillRect(MARGIN, MAP_TOP, MAP_WIDTH, height);
    pen.globalAlpha = 1;
  }
  drawTrack(
    track,
    (lon) => toX(worldX(lon, zoom)),
    (lat) => toY(worldY(lat, zoom)),
  );
  drawLegend(MAP_TOP + height);
  pen.restore();
  roundedBox(MARGIN, MAP_TOP, MAP_WIDTH, height, 22);
  pen.lineWidth = 1.5;
  pen.strokeStyle = EDGE;
  pen.stroke();
}

function drawTrack(
  track: readonly CardTrackPoint[],
  x: (lon: number) => number,
  y: (lat: number) => number,
): void {
  const sorted = track.map(([, , knots]) => knots).sort((a, b) => a - b);
  const top = Math.max(1, sorted[Math.floor(sorted.length * 0.95)] ?? 1);
  pen.lineCap = 'round';
  pen.lineJoin = 'round';
  const eachLeg = (width: number, colorOf: (knots: number) => string) => {
    pen.lineWidth = width;
    track.slice(1).forEach((to, i) => {
      const from = track[i] as CardTrackPoint;
      pen.strokeStyle = colorOf((from[2] + to[2]) / 2);
      pen.beginPath();
      pen.moveTo(x(from[1]), y(from[0]));
      pen.lineTo(x(to[1]), y(to[0]));
      pen.stroke();
    });
  };
  eachLeg(7, () => 'rgba(0,0,0,0.55)');
  eachLeg(4, (knots) => speedColor(knots / top));
}

function speedColor(share: number): string {
  const t = clamp(share, 0, 1);
  const blend = (slow: number, fast: number) => Math.round(slow + (fast - slow) * t);
  return `rgb(${blend(139, 200)},${blend(145, 52)},${blend(153, 74)})`;
}

function drawLegend(mapBottom: number): void {
  const left = MARGIN + MAP_WIDTH - 16 - 230;
  const top = mapBottom - 14 - 40;
  roundedBox(left, top, 230, 40, 12);
  pen.globalAlpha = 0.88;
  pen.fillStyle = BACKGROUND;
  pen.fill();
  pen.globalAlpha = 1;
  pen.lineWidth = 1;
  pen.strokeStyle = EDGE;
  pen.stroke();
  write('lent', left + 14, top + 25, { size: 13, color: GREY });
  const bar = pen.createLinearGradient(left + 52, 0, left + 162, 0);
  bar.addColorStop(0, '#8b9199');
  bar.addColorStop(1, '#c8344a');
  pen.fillStyle = bar;
  pen.fillRect(left + 52, top + 16, 110, 8);
  write('rapide', left + 172, top + 25, { size: 13, color: GREY });
}

function drawTiles(tiles: readonly SpeedCardTile[], gridTop: number): void {
  tiles.forEach(({ label, value, unit, cls }, i) => {
    const x = MARGIN + (i % COLUMNS) * (TILE_WIDTH + GAP);
    const y = gridTop + Math.floor(i / COLUMNS) * (TILE_HEIGHT + GAP);
    roundedBox(x, y, TILE_WIDTH, TILE_HEIGHT, 18);
    pen.fillStyle = '#262a30';
    pen.fill();
    pen.lineWidth = 1.5;
    pen.strokeStyle = GROUPS[cls].border;
    pen.stroke();
    write(label.toUpperCase(), x + 22, y + 38, { size: 15, weight: 600, color: GREY });
    const width = write(value, x + 22, y + 104, { size: 52, weight: 800, color: GROUPS[cls].value });
    if (value !== '--') write(unit, x + 22 + width + 8, y + 104, { size: 20, weight: 600, color: GREY });
  });
}

async function drawCard(data: SpeedCardData): Promise<void> {
  const frame = frameOf(data.track);
  const gridTop = MAP_TOP + frame.height + 26;
  canvas.width = WIDTH;
  canvas.height = gridTop + GRID_HEIGHT + 26 + 60;
  pen.fillStyle = BACKGROUND;
  pen.fillRect(0, 0, canvas.width, canvas.height);
  drawHeader(data);
  const tiles = data.track.length < 2 ? [] : await loadTiles(frame, data.tileServer);
  drawMap(data.track, frame, tiles);
  drawTiles(data.tiles, gridTop);
  const baseline = gridTop + GRID_HEIGHT + 44;
  const credit = tiles.length ? ' · © OpenStreetMap contributors' : '';
  write(`Garmin dravik · Speed${credit}`, MARGIN, baseline, { size: 14, color: '#7b8088' });
  write(data.foot2, WIDTH - MARGIN, baseline, { size: 14, color: '#7b8088', align: 'right' });
}

const answer = (text: string): void =>
  (window as { ReactNativeWebView?: { postMessage(text: string): void } }).ReactNativeWebView?.postMessage(
    text,
  );

drawCard(window.cardData)
  .then(() => answer(`PNG:${canvas.toDataURL('image/png').replace(/^data:[^,]*,/, '')}`))
  .catch((error) => answer(`ERR:${error instanceof Error ? error.message : error}`));
