import type { LatLngTuple, Layer } from 'leaflet';
import { L, pageSettings } from './pageHead.ts';
import { offerPois } from './pois.ts';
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

// The map lies in a page that scrolls: there one finger is for the page, two are for the map.
const isTouched = matchMedia('(pointer: coarse)').matches;

const map = L.map('map', {
  trackResize: false,
  zoomSnap: 0.25,
  dragging: !isTouched,
  scrollWheelZoom: false,
  zoomControl: false,
  renderer: L.canvas({ padding: 0.5 }),
});
L.control.zoom({ position: 'bottomleft' }).addTo(map);
map.attributionControl.setPrefix(false);
offerPois(map);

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

// A frame may get its size only after its scripts have run.
new ResizeObserver(() => {
  map.invalidateSize({ animate: false });
  fit();
}).observe(map.getContainer());
