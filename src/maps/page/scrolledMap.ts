import type { ControlPosition, Map as LeafletMap } from 'leaflet';
import { L } from './pageHead.ts';
import { offerPois } from './pois.ts';

/**
 * A map inside a screen that scrolls: there one finger is for the screen, two are for the map. `fit` brings its content
 * into view again when the map has got another size.
 */
export function scrolledMap(zoomButtons: ControlPosition, fit: () => void): LeafletMap {
  const map = L.map('map', {
    trackResize: false,
    zoomSnap: 0.25,
    dragging: !matchMedia('(pointer: coarse)').matches,
    scrollWheelZoom: false,
    zoomControl: false,
    renderer: L.canvas({ padding: 0.5 }),
  });
  L.control.zoom({ position: zoomButtons }).addTo(map);
  map.attributionControl.setPrefix(false);
  offerPois(map);
  // A frame may get its size only after its scripts have run.
  new ResizeObserver(() => {
    map.invalidateSize({ animate: false });
    fit();
  }).observe(map.getContainer());
  return map;
}
