import type { AllDevices, DeskDevice, DeskEvents } from './desk.ts';
import { placeWatch, recordActions, type WatchPlace } from './deskWatch.ts';
import { createHandheld } from './garmin/handheld.ts';
import { createMtpWatch } from './garmin/mtpWatch.ts';
import type { SportKind } from './generator/activities.ts';
import { keep, readKept } from './keptFiles.ts';
import { createWatchPort } from './watch/watchPort.ts';

export interface DeskSurroundings {
  events: DeskEvents;
  /** Something on the desk looks different now. */
  changed(): void;
  /** Whether the app finds a device at its next start. */
  setInUse(on: boolean): void;
}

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

export async function createAllDevices({ events, changed, setInUse }: DeskSurroundings): Promise<AllDevices> {
  const keepGarmin = () => {
    changed();
    void keep('garmin-handheld', () => JSON.stringify(handheld.state));
    void keep('garmin-watch', () => JSON.stringify(mtpWatch.state));
  };
  const handheld = createHandheld({
    events: events.GarminModule,
    mountSeconds: 3,
    onChange: keepGarmin,
    kept: await readKept('garmin-handheld', JSON.parse),
  });
  const mtpWatch = createMtpWatch({ onChange: keepGarmin, kept: await readKept('garmin-watch', JSON.parse) });
  const port = createWatchPort({
    usbEvents: events.AmbitUsbModule,
    bleEvents: events.AmbitBleModule,
    delayMs: 40,
    otherAttached: () => (mtpWatch.isPlugged() ? 'garmin' : handheld.isPlugged() ? 'garmin-storage' : 'none'),
  });
  const onCable = new Set(await readKept('garmin-cable', (text) => text.split(' ')));
  if (onCable.has('garmin-handheld')) handheld.plugIn();
  if (onCable.has('garmin-watch')) mtpWatch.plugIn();

  const devices: DeskDevice[] = [];
  const noteUse = () => {
    changed();
    setInUse(port.inUse() || handheld.isPlugged() || mtpWatch.isPlugged());
  };
  for (const place of places) devices.push(await placeWatch(place, port, noteUse));

  const garmin = (
    id: string,
    device: GarminDevice,
    rest: Pick<DeskDevice, 'name' | 'about' | 'status'>,
  ): DeskDevice => {
    const plug = (on: boolean) => async () => {
      if (on) device.plugIn();
      else device.unplug();
      noteUse();
      const attached = [handheld.isPlugged() && 'garmin-handheld', mtpWatch.isPlugged() && 'garmin-watch'];
      await keep('garmin-cable', () => attached.filter(Boolean).join(' '));
    };
    return {
      id,
      group: 'Garmin',
      ...rest,
      actions: () => [
        device.isPlugged()
          ? { id: 'unplug', label: 'Unplug', enabled: true, run: plug(false) }
          : { id: 'plug', label: 'Plug in', enabled: true, run: plug(true) },
        ...recordActions(device.record),
      ],
    };
  };
  const cable = (device: GarminDevice) => (device.isPlugged() ? 'On the cable' : 'Lies on the desk');
  devices.push(
    garmin('garmin-handheld', handheld, {
      name: 'eTrex 32x',
      about: 'A handheld that shows itself as two drives.',
      status: () => [cable(handheld), `${handheld.trackCount()} tracks`],
    }),
    garmin('garmin-watch', mtpWatch, {
      name: 'Forerunner 945',
      about: 'A watch whose files are copied over MTP.',
      status: () => [cable(mtpWatch), `${mtpWatch.fileCount()} activity files`],
    }),
  );
  return {
    modules: {
      AmbitUsbModule: port.usb,
      AmbitBleModule: port.ble,
      GarminModule: handheld.module,
      GarminMtp: mtpWatch.module,
    },
    devices,
  };
}

interface GarminDevice {
  plugIn(): void;
  unplug(): void;
  isPlugged(): boolean;
  record(sport: SportKind): void;
}
