import type * as Leaflet from 'leaflet';
import { TRACK_COLOR } from '../trackColor.ts';

declare global {
  interface Window {
    L: typeof Leaflet;
    settings: unknown;
  }
}

/** The map library, which a map page runs before its own script. */
export const L = window.L;
// Whoever tabs past the pins keeps the view.
L.Marker.mergeOptions({ autoPanOnFocus: false });
document.documentElement.style.setProperty('--track', TRACK_COLOR);

/** A round mark that nobody taps; its look stands in `map.css`. */
export const dotMarker = (at: Leaflet.LatLngExpression, className: string, size = 14, zIndexOffset = 0) =>
  L.marker(at, {
    icon: L.divIcon({ className: `dot ${className}`, iconSize: [size, size] }),
    interactive: false,
    keyboard: false,
    zIndexOffset,
  });

/** What the app wrote into the page. */
export const pageSettings = <T>(): T => window.settings as T;
