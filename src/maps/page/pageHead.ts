import type * as Leaflet from 'leaflet';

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

/** What the app wrote into the page. */
export const pageSettings = <T>(): T => window.settings as T;
