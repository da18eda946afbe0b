import type * as Leaflet from 'leaflet';
import { TRACK_COLOR } from '../trackColor.ts';

declare global {
  interface Window {
    L: typeof Leaflet;
    settings: unknown;
  }
}

/** The map library, which runs before a map page's own script. */
export const L = window.L;
// Tabbing through the pins must not move the map.
L.Marker.mergeOptions({ autoPanOnFocus: false });
document.documentElement.style.setProperty('--track', TRACK_COLOR);

/** A round mark that can't be tapped. `map.css` defines its look. */
export const dotMarker = (at: Leaflet.LatLngExpression, className: string, size = 14, zIndexOffset = 0) =>
  L.marker(at, {
    icon: L.divIcon({ className: `dot ${className}`, iconSize: [size, size] }),
    interactive: false,
    keyboard: false,
    zIndexOffset,
  });

/** The settings that the app wrote into the page. */
export const pageSettings = <T>(): T => window.settings as T;
