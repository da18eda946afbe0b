/*
 * Draws one route at a time on a scrolling map and offers `show` on the window for replacing it.
 * The tile layers wait for the first route, which gives the map its view.
 */
import type { LatLngTuple, Layer } from 'leaflet';
import { TRACK_COLOR } from '../trackColor.ts';
import { dotMarker, L, pageSettings } from './pageHead.ts';
import { scrolledMap } from './scrolledMap.ts';
import { addTileLayers, type TileSettings } from './tileLayers.ts';

declare global {
  interface Window {
    RoutePage?: { show(line: LatLngTuple[]): void };
  }
}

const tiles = pageSettings<TileSettings>();

/**
 * The arrow reads `fit` at each resize, so it finds the function of the latest route.
 */
const map = scrolledMap('bottomleft', () => fit());

let shown: Layer[] = [];
let fit = () => {};

window.RoutePage = {
  show(line) {
    const [first, last] = [line[0], line.at(-1)];
    for (const layer of shown) layer.remove();
    // If a route was shown before, `shown` stays filled, so a later one doesn't add the tile
    // layers twice.
    if (!first || !last) return;
    const isNew = !shown.length;
    const track = L.polyline(line, { color: TRACK_COLOR, weight: 3, opacity: 0.95, interactive: false });
    // The layer switcher covers the top of the map, and pins extend above their positions.
    fit = () =>
      map.fitBounds(track.getBounds(), {
        paddingTopLeft: [24, 70],
        paddingBottomRight: [24, 24],
        maxZoom: 17,
        animate: false,
      });
    if (isNew) map.setView(first, 13, { animate: false });
    fit();
    if (isNew) addTileLayers(map, tiles);
    shown = [track, dotMarker(first, 'start'), dotMarker(last, 'end')];
    for (const layer of shown) layer.addTo(map);
  },
};
