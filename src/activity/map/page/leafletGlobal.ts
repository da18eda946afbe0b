import type * as Leaflet from 'leaflet';

declare global {
  interface Window {
    /** The map library, which a map page runs before its own script. */
    L: typeof Leaflet;
  }
}

export const L = window.L;
