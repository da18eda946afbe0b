import type { Map as LeafletMap } from 'leaflet';
import { L } from './pageHead.ts';

export interface PagePoi {
  lat: number;
  lon: number;
  name: string;
}

declare global {
  interface Window {
    showPois?(pois: PagePoi[] | null): void;
  }
}

const PIN = `<svg width="16" height="22" viewBox="0 0 16 22"><path d="M8 21C8 21 15 12.4 15 8A7 7 0 0 0 1 8C1 12.4 8 21 8 21Z" fill="#F28C28" stroke="#fff" stroke-width="1.5"/><circle cx="8" cy="8" r="2.4" fill="#fff"/></svg>`;

export const pinIcon = () =>
  L.divIcon({ className: 'pin', html: PIN, iconSize: [16, 22], iconAnchor: [8, 21], popupAnchor: [0, -18] });

/** Lets the app show the watch's points of interest on the map. */
export function offerPois(map: LeafletMap): void {
  const pins = L.layerGroup().addTo(map);
  const icon = pinIcon();
  window.showPois = (pois) => {
    pins.clearLayers();
    for (const { lat, lon, name } of pois ?? []) {
      L.marker([lat, lon], { icon, title: name || 'POI' })
        // Keeps the popup clear of the layer switcher.
        .bindPopup(plainText(name || 'POI'), { maxWidth: 240, autoPanPaddingTopLeft: [8, 50] })
        .addTo(pins);
    }
  };
}

/** Names come from other people's files and must not be read as markup. */
function plainText(text: string): HTMLElement {
  const element = document.createElement('span');
  element.textContent = text;
  return element;
}
