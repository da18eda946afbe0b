import { clamp, hoursAndMinutes, written } from '../../base/figures.ts';
import { haversineM } from '../../base/geodesy.ts';
import { dateLocale } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import type { SpeedPoint } from '../../library/formats/speedPoints.ts';
import { serviceAddress } from '../../phone/serviceAddresses.ts';
import type { SpeedSessionStats } from './analyseSession.ts';
import drawingScript from './resultCardPage.ts?page';
import { preparerSegments } from './windows.ts';

/** Latitude, longitude, knots, and whether the track continues from the previous point. */
export type CardTrackPoint = [number, number, number, boolean];

export interface SpeedCardTile {
  label: string;
  value: string;
  unit: string;
  /** The colour group. */
  cls: 'k1' | 'k2' | 'k3' | 'k4';
}

/** Everything that the card shows. Its page needs nothing else. */
export interface SpeedCardData {
  title: string;
  date: string;
  sub: string;
  tiles: SpeedCardTile[];
  track: CardTrackPoint[];
  foot2: string;
  tileServer: string;
}

const MOST_POINTS = 1400;
const TOP_KTS = 60;
/** Knots in a metre per second, more precise than in the analysis. */
const CARD_KNOTS = 1.943844;

/** The track for the card with fewer points, and the speed at each. */
export function captureTrack(points: readonly SpeedPoint[]): CardTrackPoint[] {
  const placed = points.filter(({ lat, lon }) => Number.isFinite(lat) && Number.isFinite(lon));
  if (placed.length < 2) return [];
  const step = Math.max(1, Math.floor(placed.length / MOST_POINTS));
  const { blk } = preparerSegments(placed, false);
  return placed.flatMap((point, i): CardTrackPoint[] => {
    if (i % step) return [];
    const speed = point.dopplerSpeed ?? speedAround(placed, blk, i);
    const knots = clamp(speed * CARD_KNOTS, 0, TOP_KTS);
    return [[round(point.lat, 6), round(point.lon, 6), round(knots, 1), blk[i] === blk[i - step]]];
  });
}

const round = (value: number, decimals: number): number => Number(value.toFixed(decimals));

/** The speed in m/s from two points before to two points after this one, without crossing a gap. */
function speedAround(points: readonly SpeedPoint[], blk: Int32Array, i: number): number {
  const near = [i - 2, i - 1, i, i + 1, i + 2].filter((at) => blk[at] === blk[i]);
  const [a, b] = [points[near[0]!]!, points[near.at(-1)!]!];
  const seconds = (b.time - a.time) / 1000;
  return seconds > 0 ? haversineM(a.lat, a.lon, b.lat, b.lon) / seconds : 0;
}

function cardData(result: SpeedSessionStats, track: CardTrackPoint[], title: string): SpeedCardData {
  const distance = written(result.distanceM / 1000, 2);
  const speed = (label: string, cls: SpeedCardTile['cls'], knots: number): SpeedCardTile => ({
    label,
    value: knots > 0 ? written(knots, 2) : '--',
    unit: 'kts',
    cls,
  });
  return {
    title,
    date: new Date(result.date).toLocaleDateString(dateLocale, {
      day: 'numeric',
      month: 'long',
      year: 'numeric',
    }),
    sub: `${hoursAndMinutes(result.durationMs / 1000)} · ${distance} km`,
    tiles: [
      speed('Vmax', 'k1', result.vmax),
      speed('V10s', 'k1', result.v10s),
      speed('Top 5 × 10s', 'k1', result.top5x10s),
      speed('V100m', 'k2', result.v100m),
      speed('V500m', 'k2', result.v500m),
      speed('V1000m', 'k2', result.v1000m),
      speed('V1852m', 'k2', result.v1852m),
      speed('V5 km', 'k2', result.v5000m),
      speed('V10 km', 'k2', result.v10000m),
      speed('Alpha 250', 'k3', result.a250),
      speed('Alpha 500', 'k3', result.a500),
      { label: 'Distance', value: distance, unit: 'km', cls: 'k4' },
    ],
    track,
    foot2: `Distance ${distance} km · ${counted(result.turns, 'turn', 'demi-tour')}`,
    tileServer: serviceAddress('tilesOsm'),
  };
}

/**
 * A page that draws the card once. It answers with "PNG:" and the picture in base64, or with "ERR:" and the reason.
 */
export function buildCaptureHtml(result: SpeedSessionStats, track: CardTrackPoint[], title: string): string {
  const data = JSON.stringify(cardData(result, track, title)).replaceAll('<', '\\u003c');
  return `<!doctype html>
<html><head><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
<style>body{margin:0;background:#1d1e22}</style></head>
<body><canvas></canvas><script>window.cardData=${data};</script><script>${drawingScript}</script></body></html>`;
}
