import type { DeviceGroup, GroupSurroundings } from '../allDevices.ts';
import type { DeskDevice } from '../desk.ts';
import type { Codename } from './models.ts';
import { placeWatch, type WatchPlace } from './placeWatch.ts';
import { createWatchPort } from './watchPort.ts';

/** The places on the desk. Each holds one model at a time. */
const abouts = {
  'watch-1': 'Activities of all kinds, GLONASS, steps, apps.',
  'watch-2': 'A second watch of the same family, to use two at once.',
  'watch-3': 'Hikes and trails, few sport modes.',
  'watch-4': 'Keeps a travel history and one long track.',
  'watch-5': 'First generation, with its own formats.',
};
type PlaceId = keyof typeof abouts;

/** The first model of a place is there until somebody chooses another. */
const placeOf: Record<Codename, PlaceId> = {
  Emu: 'watch-1',
  Kaka: 'watch-1',
  Finch: 'watch-2',
  Ibisbill: 'watch-2',
  Jabiru: 'watch-3',
  Loon: 'watch-3',
  Hoopoe: 'watch-4',
  Duck: 'watch-5',
  Colibri: 'watch-5',
  Greentit: 'watch-5',
  Bluebird: 'watch-5',
};

const codenames = Object.keys(placeOf) as Codename[];
const places = (Object.keys(abouts) as PlaceId[]).map((id): WatchPlace => {
  const models = codenames.filter((codename) => placeOf[codename] === id);
  return { id, about: abouts[id], models };
});

export async function placeWatches(
  { eventsOf, changed }: GroupSurroundings,
  otherAttached: () => string,
): Promise<DeviceGroup<'AmbitUsbModule' | 'AmbitBleModule'>> {
  const port = createWatchPort({
    usbEvents: eventsOf('AmbitUsbModule'),
    bleEvents: eventsOf('AmbitBleModule'),
    delayMs: 40,
    otherAttached,
  });
  const devices: DeskDevice[] = [];
  for (const place of places) devices.push(await placeWatch(place, port, changed));
  return {
    modules: { AmbitUsbModule: port.usb, AmbitBleModule: port.ble },
    devices,
    isInUse: port.inUse,
  };
}
