import type { ControlPosition, LatLngExpression, Map as LeafletMap } from 'leaflet';
import { leastBy } from '../../base/lists.ts';
import { L } from './pageHead.ts';
import { offerPois } from './pois.ts';

/**
 * Creates a map inside a screen that scrolls: one finger moves the screen, two fingers move the map. `fit` brings the
 * content back into view when the map's size has changed.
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
  map.zoomControl = L.control.zoom({ position: zoomButtons }).addTo(map);
  map.attributionControl.setPrefix(false);
  offerPois(map);
  // A frame may only get its size after its scripts have run.
  new ResizeObserver(() => {
    map.invalidateSize({ animate: false });
    fit();
  }).observe(map.getContainer());
  return map;
}

const CORNERS = ['topleft', 'topright', 'bottomleft'] as const;
/** The space that the buttons take up, including the margin around them. */
const BUTTONS = { width: 80, height: 110 };

/** Moves the zoom buttons to the corner where they cover the least of a track. Its ends count most. */
export function clearOfButtons(map: LeafletMap, track: readonly LatLngExpression[]): void {
  const { x: width, y: height } = map.getSize();
  const places = track.map((place) => map.latLngToContainerPoint(place));
  const covered = (corner: (typeof CORNERS)[number]) =>
    places.filter(
      ({ x, y }) =>
        (corner.endsWith('left') ? x : width - x) < BUTTONS.width &&
        (corner.startsWith('top') ? y : height - y) < BUTTONS.height,
    );
  const cost = (corner: (typeof CORNERS)[number]) => {
    const hidden = covered(corner);
    const ends = [places[0], places.at(-1)].filter((end) => end && hidden.includes(end)).length;
    return hidden.length + ends * places.length;
  };
  map.zoomControl.setPosition(leastBy(CORNERS, cost)!);
}
