import type { ControlPosition, LatLngExpression, Map as LeafletMap } from 'leaflet';
import { leastBy } from '../../base/lists.ts';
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
  map.zoomControl = L.control.zoom({ position: zoomButtons }).addTo(map);
  map.attributionControl.setPrefix(false);
  offerPois(map);
  // A frame may get its size only after its scripts have run.
  new ResizeObserver(() => {
    map.invalidateSize({ animate: false });
    fit();
  }).observe(map.getContainer());
  return map;
}

const CORNERS = ['topleft', 'topright', 'bottomleft'] as const;
/** Room that the buttons take, with the margin around them. */
const BUTTONS = { width: 80, height: 110 };

/** Puts the zoom buttons into the corner where they cover the least of a track; its ends count most. */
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
