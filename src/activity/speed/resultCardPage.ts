/** Runs on the card's page: arranges the card, draws it on a canvas and sends the picture. */
import { either } from '../../base/language.ts';
import { drawMap, frameOf, loadTiles, MAP_TOP } from './cardMap.ts';
import { BACKGROUND, canvas, EDGE, GREY, pen, roundedBox, write } from './cardPen.ts';
import type { SpeedCardData, SpeedCardTile } from './resultCard.ts';

/**
 * The script element before this one sets it, so it is there when this script starts.
 */
declare global {
  interface Window {
    cardData: SpeedCardData;
  }
}

const WIDTH = 1080;
const MARGIN = 40;
const COLUMNS = 3;
const TILE_HEIGHT = 150;
const GAP = 14;
/**
 * The margins and two gaps leave 1080 - 80 - 28 = 972, so a tile is 324 wide.
 */
const TILE_WIDTH = (WIDTH - 2 * MARGIN - (COLUMNS - 1) * GAP) / COLUMNS;
/**
 * Fixed at four rows, 642 high, which is room for twelve tiles. A thirteenth would run into the
 * footer.
 */
const GRID_HEIGHT = 4 * TILE_HEIGHT + 3 * GAP;

const GROUPS: Record<SpeedCardTile['cls'], { value: string; border: string }> = {
  k1: { value: '#ef4a62', border: '#5a2a33' },
  k2: { value: '#6bb6ee', border: '#2a4558' },
  k3: { value: '#eab34a', border: '#58471f' },
  k4: { value: '#f1f3f5', border: EDGE },
};

/**
 * The date and the line below it are written first, because the wider of them decides how much
 * room the title has. At a width of 300, that is 1040 - 300 - 30 - 40 = 670.
 */
function drawHeader({ title, date, sub }: SpeedCardData): void {
  const right = WIDTH - MARGIN;
  const dateWidth = write(date, right, 72, { size: 18, color: GREY, align: 'right' });
  const subWidth = write(sub, right, 98, { size: 18, color: GREY, align: 'right' });
  const room = right - Math.max(dateWidth, subWidth) - 30 - MARGIN;
  write(either('SPEED ANALYSIS', 'ANALYSE DE VITESSE'), MARGIN, 56, { size: 15, weight: 600, color: GREY });
  write(title, MARGIN, 100, { size: 34, weight: 700, color: '#ef4a62', room });
}

function drawTiles(tiles: readonly SpeedCardTile[], gridTop: number): void {
  tiles.forEach(({ label, value, unit, cls }, i) => {
    const x = MARGIN + (i % COLUMNS) * (TILE_WIDTH + GAP);
    // Tiles fill row by row: the fifth (i = 4) stands in the second column at x = 378, and 164
    // below the top of the grid.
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
  // Setting a canvas's size erases it and resets the pen, so this must come before any drawing.
  canvas.width = WIDTH;
  canvas.height = gridTop + GRID_HEIGHT + 26 + 60;
  pen.fillStyle = BACKGROUND;
  pen.fillRect(0, 0, canvas.width, canvas.height);
  drawHeader(data);
  const tiles = data.track.length < 2 ? [] : await loadTiles(frame, data.tileServer);
  drawMap(data.track, frame, tiles);
  drawTiles(data.tiles, gridTop);
  const baseline = gridTop + GRID_HEIGHT + 44;
  // The map's credit is left out when no tiles were loaded, as for a track with fewer than two
  // points.
  const credit = tiles.length ? ' · © OpenStreetMap contributors' : '';
  write(`dravik · Speed${credit}`, MARGIN, baseline, { size: 14, color: '#7b8088' });
  write(data.foot2, WIDTH - MARGIN, baseline, { size: 14, color: '#7b8088', align: 'right' });
}

/**
 * Does nothing when the page isn't open in a React Native web view.
 */
const answer = (text: string): void =>
  (window as { ReactNativeWebView?: { postMessage(text: string): void } }).ReactNativeWebView?.postMessage(
    text,
  );

// The catch comes last, so a failure to export the canvas is answered as "ERR:" too.
drawCard(window.cardData)
  .then(() => answer(`PNG:${canvas.toDataURL('image/png').replace(/^data:[^,]*,/, '')}`))
  .catch((error) => answer(`ERR:${error instanceof Error ? error.message : error}`));
