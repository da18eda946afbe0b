import type { DeviceGroup, GroupSurroundings } from '../allDevices.ts';
import type { DeskDevice } from '../desk.ts';
import { placeWatch, type WatchPlace } from './placeWatch.ts';
import { createWatchPort } from './watchPort.ts';

const places: readonly WatchPlace[] = [
  { id: 'watch-1', about: 'Activities of all kinds, GLONASS, steps, apps.', models: ['Emu', 'Kaka'] },
  { id: 'watch-2', about: 'A second watch of the family, for two at once.', models: ['Finch', 'Ibisbill'] },
  { id: 'watch-3', about: 'Hikes and trails, few sport modes.', models: ['Jabiru', 'Loon'] },
  { id: 'watch-4', about: 'Keeps its travels, and one long track.', models: ['Hoopoe'] },
  {
    id: 'watch-5',
    about: 'First generation, with its own formats.',
    models: ['Duck', 'Colibri', 'Greentit', 'Bluebird'],
  },
];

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
