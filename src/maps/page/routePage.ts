import type { LatLngTuple, Layer } from 'leaflet';
import { L, pageSettings } from './pageHead.ts';
import { scrolledMap } from './scrolledMap.ts';
import { addTileLayers, type PageTiles } from './tileLayers.ts';

export interface RoutePageSettings {
  tiles: PageTiles[];
  provider: string;
  trackColor: string;
}

declare global {
  interface Window {
    RoutePage?: { show(line: LatLngTuple[]): void };
  }
}

const { tiles, provider, trackColor } = pageSettings<RoutePageSettings>();
document.documentElement.style.setProperty('--track', trackColor);

const map = scrolledMap('bottomleft', () => fit());

let shown: Layer[] = [];
let fit = () => {};

const end = (at: LatLngTuple, className: string) =>
  L.marker(at, {
    icon: L.divIcon({ className: `dot ${className}`, iconSize: [14, 14] }),
    interactive: false,
    keyboard: false,
  });

window.RoutePage = {
  show(line) {
    const [first, last] = [line[0], line.at(-1)];
    for (const layer of shown) layer.remove();
    if (!first || !last) return;
    const isNew = !shown.length;
    const track = L.polyline(line, { color: trackColor, weight: 3, opacity: 0.95, interactive: false });
    // The layer switcher covers the map's upper edge, and pins stand above their places.
    fit = () =>
      map.fitBounds(track.getBounds(), {
        paddingTopLeft: [24, 70],
        paddingBottomRight: [24, 24],
        maxZoom: 17,
        animate: false,
      });
    if (isNew) map.setView(first, 13, { animate: false });
    fit();
    if (isNew) addTileLayers(map, tiles, provider);
    shown = [track, end(first, 'start'), end(last, 'end')];
    for (const layer of shown) layer.addTo(map);
  },
};
