import type { LatLng, LatLngBounds, LatLngTuple, Layer, Marker, Polyline } from 'leaflet';
import type { Place } from '../../../base/geodesy.ts';
import { addTo } from '../../../base/lists.ts';
import { dotMarker, L, pageSettings } from '../../../maps/page/pageHead.ts';
import { offerPois } from '../../../maps/page/pois.ts';
import { addTileLayers, type TileSettings } from '../../../maps/page/tileLayers.ts';
import { TRACK_COLOR } from '../../../maps/trackColor.ts';
import { postToApp } from '../../../phone/pageMessages.ts';
import type { ColouredSegment } from '../../panel/mapHooks.ts';
import { followPlayer, PLAYER_EDGE } from './followPlayer.ts';
import { watchMoves } from './moves.ts';
import { createReplayPlayer, type ReplayTrack } from './replayPlayer.ts';
import type { TrackPosition } from './trackPosition.ts';

declare global {
  interface Window {
    Replay?: {
      init(track: ReplayTrack): void;
      play(speed: number): void;
      pause(): void;
      setSpeed(speed: number): void;
      seek(value: number): void;
    };
    ActivityOverlay?: {
      setColoured(segments: ColouredSegment[]): void;
      setCursor(position: Place | null): void;
      setHighlight(coords: LatLngTuple[] | null): void;
      fitCoords(coords: LatLngTuple[]): void;
      fitTrack(): void;
    };
  }
}

const tiles = pageSettings<TileSettings>();

const map = L.map('map', {
  zoomControl: false,
  trackResize: false,
  // With finer zoom steps, the track fills the view better.
  zoomSnap: 0.25,
  renderer: L.canvas({ padding: 0.5 }),
});
map.attributionControl.setPrefix(false);
offerPois(map);

const moves = watchMoves(map, () => {
  const view = map.getBounds();
  postToApp({
    type: 'MAP_VIEW',
    payload: {
      minLat: view.getSouth(),
      maxLat: view.getNorth(),
      minLon: view.getWest(),
      maxLon: view.getEast(),
    },
  });
});

/** The cursor and the player move often, so they aren't drawn on the same canvas as the lines. */
map.createPane('cursor').style.zIndex = '620';
const cursorRenderer = L.svg({ pane: 'cursor' });

let hasView = false;
let line: Polyline | null = null;
/** The track in one colour, with its light outline. */
let plain: Polyline[] = [];
let player: Marker | null = null;
let trackMarks: Layer[] = [];
let coloured: Layer[] = [];
let cursor: Layer | null = null;
let highlight: Polyline | null = null;
let waitingColours: ColouredSegment[] | null = null;

/** Wide enough to stand out among roads, together with its light outline. */
const LINE = { weight: 3, interactive: false };
const CASING = { color: '#fff', weight: 5.5, interactive: false };

/** The layer switcher at the top and the app's buttons at the bottom cover part of the map. */
const COVERED = { above: 31, below: 50 };

/** All providers have tiles up to this zoom. */
const CLOSEST_FIT = 18;

/** Below this height, margins get smaller. */
const COMMON_HEIGHT = 300;

function fit(bounds: LatLngBounds, margin: number, { edge = 0, animate = false } = {}): void {
  const size = map.getSize();
  const { x, y } = size.multiplyBy(edge);
  const room = Math.min(1, size.y / COMMON_HEIGHT);
  moves.byPage(() =>
    map.fitBounds(bounds, {
      // The switcher has the same height on a low map.
      paddingTopLeft: [Math.max(x, margin), Math.max(y, margin * room + COVERED.above)],
      paddingBottomRight: [Math.max(x, margin), Math.max(y, (margin + COVERED.below) * room)],
      maxZoom: CLOSEST_FIT,
      animate,
    }),
  );
}

/** Fits the last shown part again after the view has changed its size. */
let fitAgain = () => {};

/** Shows the whole track, with enough margin that the map needn't move while the player runs along it. */
function showWhole(track: Polyline, animate = false): void {
  fitAgain = () => showWhole(track);
  fit(track.getBounds(), 30, { edge: PLAYER_EDGE + 0.005, animate });
}

function showPart(coords: LatLngTuple[], animate = false): void {
  fitAgain = () => showPart(coords);
  fit(L.latLngBounds(coords), 24, { animate });
}

const follow = followPlayer(map, moves);

function showPlayer(position: TrackPosition, ahead: ((seconds: number) => TrackPosition) | null): void {
  const at: LatLngTuple = [position.lat, position.lon];
  player ??= dotMarker(at, 'player', 18, 1000).addTo(map);
  player.setLatLng(at);
  // The library rounds to whole pixels, which makes a slow player stutter.
  const element = player.getElement();
  if (element) L.DomUtil.setPosition(element, map.latLngToLayerPoint(at));
  follow(position, ahead);
}

const replay = createReplayPlayer({
  now: () => performance.now(),
  nextFrame: (draw) => requestAnimationFrame(draw),
  onPosition: showPlayer,
  onTick: (val, dist) => postToApp({ type: 'REPLAY_TICK', payload: { val, dist } }),
  onEnd: () => postToApp({ type: 'REPLAY_END' }),
});

function showTrack(track: ReplayTrack): void {
  replay.load(track);
  for (const mark of trackMarks) mark.remove();
  trackMarks = [];
  line = null;
  player?.remove();
  player = null;
  const { lat, lon } = track.points;
  const coords = Array.from(lat, (value, at) => new L.LatLng(value, lon[at]!));
  const [first, last] = [coords[0], coords.at(-1)];
  if (!first || !last) return;

  const opacity = coloured.length || waitingColours ? 0 : 1;
  const edges = [0, ...(track.starts ?? []), coords.length];
  const stretches = edges.slice(1).map((to, at) => coords.slice(edges[at], to));
  const casing = L.polyline(stretches, { ...CASING, opacity });
  line = L.polyline(stretches, { ...LINE, color: TRACK_COLOR, opacity });
  moves.byPage(() => {
    // Only a map with a view can be measured again, and until now the frame may have had no size.
    if (!hasView) map.setView(first, 13, { animate: false });
    map.invalidateSize({ animate: false });
  });
  // The whole track may replace a sketch of it. If the user has moved the map meanwhile, it stays.
  if (!moves.userMoved()) showWhole(line);
  // Tiles and lines are added last, so that none are requested or laid out for nothing.
  if (!hasView) addTileLayers(map, tiles);
  hasView = true;
  plain = [casing, line];
  trackMarks = [...plain, dotMarker(first, 'start'), dotMarker(last, 'end')];
  for (const mark of trackMarks) mark.addTo(map);

  const waiting = waitingColours;
  waitingColours = null;
  if (waiting) showColours(waiting);
}

function showColours(segments: ColouredSegment[]): void {
  if (!hasView) {
    waitingColours = segments;
    return;
  }
  for (const layer of coloured) layer.remove();
  for (const one of plain) one.setStyle({ opacity: segments.length ? 0 : 1 });
  // One line for all sections of a colour, because hundreds of lines would take long to draw.
  const byColour = new Map<string, LatLng[][]>();
  for (const { color, coords } of segments) {
    const places = coords.map(([lat, lon]) => new L.LatLng(lat, lon));
    addTo(byColour, color, places);
  }
  coloured = [
    L.polyline([...byColour.values()].flat(), CASING),
    ...Array.from(byColour, ([color, lines]) => L.polyline(lines, { ...LINE, color })),
  ];
  for (const layer of coloured) layer.addTo(map);
}

window.Replay = { ...replay, init: showTrack };

window.ActivityOverlay = {
  setColoured: showColours,
  setCursor(position) {
    if (!hasView) return;
    cursor?.remove();
    cursor =
      position &&
      L.circleMarker([position.lat, position.lon], {
        renderer: cursorRenderer,
        radius: 8,
        color: '#fff',
        weight: 3,
        fillColor: '#B5652F',
        fillOpacity: 1,
        interactive: false,
      }).addTo(map);
  },
  setHighlight(coords) {
    if (!hasView) return;
    highlight?.remove();
    highlight = null;
    if (!coords || coords.length < 2) return;
    highlight = L.polyline(coords, { color: '#1a1d22', opacity: 0.3, weight: 8, interactive: false }).addTo(
      map,
    );
    highlight.bringToBack();
  },
  fitCoords(coords) {
    if (coords.length > 1) showPart(coords, true);
  },
  fitTrack: () => line && showWhole(line, true),
};

// A frame may get its size only after its scripts have run, and the window doesn't always report that.
new ResizeObserver(() => {
  if (!hasView) return;
  moves.byPage(() => map.invalidateSize({ animate: false }));
  if (!moves.userMoved()) fitAgain();
}).observe(map.getContainer());
