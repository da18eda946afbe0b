import type { LatLngTuple } from 'leaflet';
import { L, pageSettings } from '../../../maps/page/pageHead.ts';
import { pinIcon } from '../../../maps/page/pois.ts';
import { addTileLayers, type TileSettings } from '../../../maps/page/tileLayers.ts';
import { postToApp } from '../../../phone/pageMessages.ts';

export interface CoordinatePageSettings extends TileSettings {
  start: LatLngTuple;
}

const { start, ...tiles } = pageSettings<CoordinatePageSettings>();

const isSomewhere = start.some((degrees) => degrees !== 0);

const map = L.map('map', { trackResize: false, worldCopyJump: true });
map.attributionControl.setPrefix(false);
map.setView(start, isSomewhere ? 13 : 2);
addTileLayers(map, tiles);
// A frame may get its size only after its scripts have run.
new ResizeObserver(() => map.invalidateSize({ animate: false })).observe(map.getContainer());

const pin = L.marker(start, { icon: pinIcon(), interactive: false, keyboard: false }).addTo(map);
map.on('click', ({ latlng }) => {
  pin.setLatLng(latlng);
  // A tap beyond the date line gives a longitude that doesn't exist.
  const { lat, lng } = latlng.wrap();
  postToApp({ type: 'PICK', lat, lon: lng });
});
