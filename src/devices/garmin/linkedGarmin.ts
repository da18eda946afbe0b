import { either } from '../../base/language.ts';
import { createStore } from '../../base/store.ts';
import { perPhone } from '../../phone/phone.ts';
import type { GarminDeviceInfo, GarminVolume } from './garminStorage.ts';

/** The handheld whose drives Home has opened, for use by other screens. */
export const linkedGarmin = perPhone(() => createStore<{ info: GarminDeviceInfo | null }>({ info: null }));

/** A memory card that files can be written to. The devices' internal memory is never written to. */
export interface GarminCard {
  volumeIndex: number;
  /** The model of its device; "" if unknown. */
  model: string;
  /** Named after its device or, if that isn't known, after the card's own label. */
  name: string;
}

/** The first memory card of each device, and all cards whose device isn't known. */
export function cardsOf(info: GarminDeviceInfo | null): GarminCard[] {
  const volumes = info?.volumes ?? [];
  const [device, ...others] = volumes.filter(({ hasGarminDeviceXml }) => hasGarminDeviceXml);
  const served = new Set<GarminVolume>();
  const cards: GarminCard[] = [];
  for (const { volumeIndex, hasGarminDeviceXml, holder, label } of volumes) {
    if (hasGarminDeviceXml) continue;
    const its = others.length ? volumes.find((volume) => volume.volumeIndex === holder) : device;
    if (its && served.has(its)) continue;
    if (its) served.add(its);
    const model = its?.model ?? '';
    const name = its
      ? model || 'Garmin'
      : `${either('Memory card', 'Carte mémoire')} ${label || cards.length + 1}`;
    // Two devices of the same model are numbered in order, as on Home.
    const twins = cards.filter((card) => its && card.model === model).length;
    cards.push({ volumeIndex, model, name: twins ? `${name} (${twins + 1})` : name });
  }
  return cards;
}

/** The internal memory of each device, which identifies it. */
export function devicesOf({ volumes }: GarminDeviceInfo): GarminVolume[] {
  const devices = volumes.filter(({ hasGarminDeviceXml }) => hasGarminDeviceXml);
  return devices.length ? devices : volumes.slice(0, 1);
}
