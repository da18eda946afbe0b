import type { LatLngTuple, Layer, Point } from 'leaflet';
import { L, pageSettings } from '../../../maps/page/pageHead.ts';
import { clearOfButtons, scrolledMap } from '../../../maps/page/scrolledMap.ts';
import { type PageTiles, tileLayer } from '../../../maps/page/tileLayers.ts';
import { keptRight, LANE, leadsBack, toTheRight } from './lanes.ts';

export interface WeatherPageSettings {
  tiles: PageTiles;
}

export interface PageSegment {
  color: string;
  coords: LatLngTuple[];
}

export interface PageWind {
  lat: number;
  lon: number;
  /** Where the wind comes from, and where the route leads. */
  windDirDeg: number;
  headingDeg: number;
  color: string;
}

/** When the rider passes a place, and what it is like there. */
export interface PageHour {
  lat: number;
  lon: number;
  eta: string;
  headingDeg: number;
  isWet: boolean;
  isDark: boolean;
}

declare global {
  interface Window {
    WeatherPage?: { show(segments: PageSegment[], winds: PageWind[], hours: PageHour[]): void };
  }
}

const { tiles } = pageSettings<WeatherPageSettings>();

const map = scrolledMap('topleft', fit);

const LETTER = Number.parseFloat(getComputedStyle(map.getContainer()).fontSize);
/** Pixels between the centres of two arrows, and the room that an arrow and a time take. */
const ARROWS_APART = 30;
const ARROW = 19;
const TIME = { width: 3.8 * LETTER, height: 1.8 * LETTER };
const MARGIN = TIME.height;

const track = L.featureGroup();
const signs = L.layerGroup();
let way: PageSegment[] = [];
let line: LatLngTuple[] = [];
/** If the route leads back over itself, each direction keeps to its right, so that both are visible. */
let isBothWays = false;
let winds: PageWind[] = [];
let hours: PageHour[] = [];

const LINE = { weight: 5, opacity: 0.95, interactive: false };
/** Without this edge, mild temperatures would be as pale as the map. */
const EDGE = { weight: 7, color: '#3D4656', opacity: 0.7, interactive: false };

function drawTrack(): void {
  track.clearLayers();
  const lines = way.map(({ color, coords }, i) => {
    const before = way[i - 1]?.coords.at(-1);
    // Neighbours share no point, so each line starts at the end of the one before.
    const whole = before ? [before, ...coords] : coords;
    return { color, places: isBothWays ? keptRight(map, whole) : whole };
  });
  for (const { places } of lines) L.polyline(places, EDGE).addTo(track);
  for (const { places, color } of lines) L.polyline(places, { ...LINE, color }).addTo(track);
  const end = (at: LatLngTuple, fillColor: string) =>
    L.circleMarker(at, {
      radius: 6,
      color: '#fff',
      weight: 2,
      fillColor,
      fillOpacity: 1,
      interactive: false,
    });
  const [first, last] = [line[0], line.at(-1)];
  if (first) end(first, '#2e9e6b').addTo(track);
  if (last) end(last, '#d73027').addTo(track);
}

/** Whether the zoom buttons would cover a time with this centre. */
function isUnderButtons(middle: Point): boolean {
  const buttons = map.zoomControl.getContainer()?.getBoundingClientRect();
  if (!buttons) return false;
  const { x, y } = map.layerPointToContainerPoint(middle);
  const [aside, above] = [TIME.width / 2, TIME.height / 2];
  return (
    x > buttons.left - aside &&
    x < buttons.right + aside &&
    y > buttons.top - above &&
    y < buttons.bottom + above
  );
}

/** Draws as many arrows and times as there is room for. Zooming in shows more of them. */
function drawSigns(): void {
  signs.clearLayers();
  const pick = <T extends { lat: number; lon: number }>(
    all: T[],
    isTooNear: (x: number, y: number) => boolean,
    taken: Point[],
    offset: (one: T) => Offset,
  ) =>
    all.filter((one) => {
      const at = map.latLngToLayerPoint([one.lat, one.lon]).add(offset(one));
      const isFree =
        !isUnderButtons(at) &&
        !taken.some((other) => isTooNear(Math.abs(at.x - other.x), Math.abs(at.y - other.y)));
      if (isFree) taken.push(at);
      return isFree;
    });
  // The marks for start and finish stay visible.
  const ends = [line[0]!, line.at(-1)!].map((place) => map.latLngToLayerPoint(place));
  const apart = isBothWays ? ARROW + 3 : ARROWS_APART;
  for (const wind of pick(winds, (x, y) => Math.hypot(x, y) < apart, ends, arrowOffset)) {
    windSign(wind).addTo(signs);
  }
  const overlap = (x: number, y: number) => x < TIME.width && y < TIME.height;
  for (const hour of pick(hours, overlap, [], timeOffset)) hourSign(hour).addTo(signs);
}

type Offset = [x: number, y: number];

/** From the middle of the line to the centre of an arrow. */
const arrowOffset = ({ headingDeg }: { headingDeg: number }): Offset =>
  isBothWays ? toTheRight(headingDeg, LANE + ARROW / 2) : [0, 0];

/**
 * Keeps a time off the line: it goes beside a line that leads north or south, and above any other. If the route leads
 * back, it goes on the side of its own direction.
 */
function timeOffset({ headingDeg }: PageHour): Offset {
  const [right, down] = toTheRight(headingDeg, 1);
  const isBeside = Math.abs(right) > Math.SQRT1_2;
  if (!isBothWays) return isBeside ? [TIME.width / 2 + 11, 0] : [0, -TIME.height / 2 - 12];
  const clear = LANE + ARROW + 2;
  return isBeside
    ? [Math.sign(right) * (clear + TIME.width / 2), 0]
    : [0, Math.sign(down) * (clear + TIME.height / 2)];
}

const moved = (element: HTMLElement, [x, y]: Offset, turn = '') => {
  element.style.transform = `translate(${x}px, ${y}px) ${turn}`;
};

const sign = (
  { lat, lon }: { lat: number; lon: number },
  html: HTMLElement,
  size: number,
  zIndexOffset = 0,
) =>
  L.marker([lat, lon], {
    icon: L.divIcon({ className: '', html, iconSize: [size, size] }),
    interactive: false,
    keyboard: false,
    zIndexOffset,
  });

const ARROW_ICON =
  '<svg viewBox="0 0 15 15"><path d="M7.5 2v11M3 8.5 7.5 13 12 8.5" fill="none" stroke="#fff" stroke-width="2.6"/></svg>';

/** Points where the wind blows. Its colour shows how the wind meets the rider. */
function windSign(wind: PageWind): Layer {
  const arrow = document.createElement('div');
  arrow.className = 'wind';
  arrow.innerHTML = ARROW_ICON;
  arrow.style.background = wind.color;
  moved(arrow, arrowOffset(wind), `rotate(${wind.windDirDeg}deg)`);
  return sign(wind, arrow, ARROW);
}

function hourSign(hour: PageHour): Layer {
  const time = document.createElement('div');
  time.className = 'hour';
  time.classList.toggle('night', hour.isDark);
  time.classList.toggle('wet', hour.isWet);
  time.textContent = hour.eta;
  moved(time, timeOffset(hour), 'translate(-50%, -50%)');
  return sign(hour, time, 0, 1000);
}

function fit(): void {
  if (!line.length) return;
  map.fitBounds(L.latLngBounds(line), { padding: [MARGIN, MARGIN], maxZoom: 17, animate: false });
  clearOfButtons(map, line);
}

function draw(): void {
  drawTrack();
  drawSigns();
}

let isOpen = false;

window.WeatherPage = {
  show(segments, newWinds, newHours) {
    way = segments;
    line = segments.flatMap(({ coords }) => coords);
    [winds, hours] = [newWinds, newHours];
    fit();
    isBothWays = leadsBack(map, line);
    if (!isOpen) {
      isOpen = true;
      for (const layer of [tileLayer(tiles), track, signs]) layer.addTo(map);
      map.on('zoomend', draw);
    }
    draw();
  },
};
