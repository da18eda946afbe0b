import { createStore } from '../../base/store.ts';
import { perPhone } from '../../phone/phone.ts';
import type { GarminDeviceInfo, GarminVolume } from './garminStorage.ts';

/** The handheld whose drives Home has opened, told for other screens. */
export const linkedGarmin = perPhone(() => createStore<{ info: GarminDeviceInfo | null }>({ info: null }));

/** The first memory card. The device's own memory is never written to. */
export const cardOf = (info: GarminDeviceInfo | null) =>
  info?.volumes.find(({ hasGarminDeviceXml }) => !hasGarminDeviceXml);

/** The own memory of each device, which tells what it is. */
export function devicesOf({ volumes }: GarminDeviceInfo): GarminVolume[] {
  const devices = volumes.filter(({ hasGarminDeviceXml }) => hasGarminDeviceXml);
  return devices.length ? devices : volumes.slice(0, 1);
}
