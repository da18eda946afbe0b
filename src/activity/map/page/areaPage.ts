import type { LatLngTuple, TileLayer } from 'leaflet';
import { L, pageSettings } from '../../../maps/page/pageHead.ts';
import { offerPois } from '../../../maps/page/pois.ts';
import { type PageTiles, tileLayer } from '../../../maps/page/tileLayers.ts';
import { postToApp } from '../../../phone/pageMessages.ts';

export interface AreaPageSettings {
  tiles: PageTiles[];
  provider: string;
  /** The providers whose maps may be downloaded. */
  framed: string[];
  /** The distance of the frame from the map's edges, as a share of its size. */
  inset: number;
  /** The places shown first. If there are none, the map shows south-western Europe. */
  places: LatLngTuple[];
}

declare global {
  interface Window {
    AreaPage?: {
      setProvider(key: string): void;
      flyToBox(minLat: number, minLon: number, maxLat: number, maxLon: number): void;
    };
  }
}

const { tiles, provider, framed, inset, places } = pageSettings<AreaPageSettings>();

document.documentElement.style.setProperty('--inset', `${inset * 100}%`);

const map = L.map('map', {
  trackResize: false,
  zoomControl: false,
  // Without this, longitudes would continue beyond the date line, where there are no tiles.
  worldCopyJump: true,
});
L.control.zoom({ position: 'bottomleft' }).addTo(map);
map.attributionControl.setPrefix(false);

/** Reports the area inside the frame, not the whole visible map. */
function reportFrame(): void {
  const { x, y } = map.getSize();
  const corners = [inset, 1 - inset].map((part) => map.containerPointToLatLng([x * part, y * part]));
  const frame = L.latLngBounds(corners);
  postToApp({
    type: 'BOUNDS',
    minLat: frame.getSouth(),
    maxLat: frame.getNorth(),
    minLon: frame.getWest(),
    maxLon: frame.getEast(),
    zoom: map.getZoom(),
  });
}
map.on('moveend zoomend', reportFrame);
map.whenReady(reportFrame);

/** A frame may get its size only after its scripts have run. */
let isPlaced = false;
new ResizeObserver(([entry]) => {
  map.invalidateSize({ animate: false });
  if (isPlaced || !entry?.contentRect.height) return;
  isPlaced = true;
  if (places.length) map.fitBounds(places, { maxZoom: 14, padding: [30, 30], animate: false });
}).observe(map.getContainer());

let layer: TileLayer | null = null;
function setProvider(key: string): void {
  const found = tiles.find((one) => one.key === key);
  if (!found) return;
  layer?.remove();
  layer = tileLayer(found).addTo(map);
  document.querySelector<HTMLElement>('.frame')!.hidden = !framed.includes(key);
}

map.setView([40, -3], 4);
setProvider(provider);
offerPois(map);

window.AreaPage = {
  setProvider,
  flyToBox: (minLat, minLon, maxLat, maxLon) =>
    map.fitBounds(
      [
        [minLat, minLon],
        [maxLat, maxLon],
      ],
      { padding: [30, 30] },
    ),
};
