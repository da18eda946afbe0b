import { either } from '../../base/language.ts';
import { createStore } from '../../base/store.ts';
import { perPhone } from '../../phone/phone.ts';
import type { GarminDeviceInfo, GarminVolume } from './garminStorage.ts';

/** The handheld whose drives Home has opened, told for other screens. */
export const linkedGarmin = perPhone(() => createStore<{ info: GarminDeviceInfo | null }>({ info: null }));

/** Where files can go. The devices' own memory is never written to. */
export interface GarminCard {
  volumeIndex: number;
  /** Of its device; "" where that isn't known. */
  model: string;
  /** By its device, or else by what the computer calls it. */
  name: string;
}

/** The first memory card of each device, and those of which nobody knows in which one they are. */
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
    // Two of one model are told apart by their order, as Home lists them.
    const twins = cards.filter((card) => its && card.model === model).length;
    cards.push({ volumeIndex, model, name: twins ? `${name} (${twins + 1})` : name });
  }
  return cards;
}

/** The own memory of each device, which tells what it is. */
export function devicesOf({ volumes }: GarminDeviceInfo): GarminVolume[] {
  const devices = volumes.filter(({ hasGarminDeviceXml }) => hasGarminDeviceXml);
  return devices.length ? devices : volumes.slice(0, 1);
}
