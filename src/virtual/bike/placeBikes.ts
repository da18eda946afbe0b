/*
 * Creates two simulated bike computers from their kept state and describes them for the desk.
 * Every change in a device runs keepDevices, which tells the desk and stores both devices. Whether
 * each one is plugged in or switched on is stored separately, after each desk action, and restored
 * at the next start. The status and action lists are functions, so they show the state at the time
 * of the call.
 */
import type { DeviceGroup, GroupSurroundings } from '../allDevices.ts';
import type { DeskAction, DeskDevice } from '../desk.ts';
import { keep, readKept } from '../keptFiles.ts';
import { recordActions } from '../recordActions.ts';
import { createBryton } from './bryton.ts';
import { createMagene } from './magene.ts';

/**
 * Each id names both the kept state and the desk device, and is a word in the space-separated
 * "bike-places", so it can't contain a space.
 */
const BRYTON = 'bike-bryton';
const MAGENE = 'bike-magene';

/** The two bike computers: one connected by cable, one over Bluetooth. */
export async function placeBikes({
  eventsOf,
  changed,
}: GroupSurroundings): Promise<DeviceGroup<'BrytonUsb' | 'MageneBle'>> {
  // Uses both devices, which are declared further down, so it may run only after both have been
  // created.
  const keepDevices = () => {
    changed();
    void keep(BRYTON, () => JSON.stringify(bryton.state));
    void keep(MAGENE, () => JSON.stringify(magene.memory));
  };
  const keptBryton = await readKept(BRYTON, JSON.parse);
  const keptMagene = await readKept(MAGENE, JSON.parse);
  const bryton = createBryton({
    onChange: keepDevices,
    delayMs: 40,
    kept: keptBryton,
  });
  const magene = createMagene({
    events: eventsOf('MageneBle'),
    onChange: keepDevices,
    delayMs: 3,
    kept: keptMagene,
  });
  // Stored at once, so that their first rides stay the same, however often the page is loaded.
  if (!keptBryton || !keptMagene) keepDevices();
  // With nothing kept, the set is empty and both devices start disconnected. For the C406 only the
  // switch is restored; the app has to connect again.
  const atApp = new Set(await readKept('bike-places', (text) => text.split(' ')));
  if (atApp.has(BRYTON)) bryton.plugIn();
  if (atApp.has(MAGENE)) magene.switchOn();

  const action = (id: string, label: string, run: () => void, menu?: string): DeskAction => ({
    id,
    label,
    menu,
    // The action has to run first, because the places are read from the devices afterwards. With
    // only the C406 switched on, "bike-magene" is stored.
    async run() {
      run();
      changed();
      const places = [bryton.isPlugged() && BRYTON, magene.isOn() && MAGENE];
      await keep('bike-places', () => places.filter(Boolean).join(' '));
    },
  });

  const devices: DeskDevice[] = [
    {
      id: BRYTON,
      name: 'Aero 60',
      about: 'A bike computer with a cable: rides, profile, data screens, routes and workouts are files.',
      group: 'Bike computers',
      status: () => [
        bryton.isPlugged() ? 'On the cable' : 'Not connected',
        ...(bryton.isGranted() ? [] : ['The app has no permission']),
        `${bryton.rideCount()} rides`,
        `FTP ${bryton.limits().ftp} W, max HR ${bryton.limits().maxHr}`,
      ],
      contents: bryton.contents,
      actions: () => [
        bryton.isPlugged()
          ? action('unplug', 'Unplug', bryton.unplug)
          : action('plug', 'Plug in', bryton.plugIn),
        ...recordActions(bryton.record, ['ride']),
        bryton.isGranted()
          ? action('deny', 'Refuse the app', () => bryton.setGranted(false), 'More')
          : action('grant', 'Let the app use it', () => bryton.setGranted(true), 'More'),
      ],
    },
    {
      id: MAGENE,
      name: 'Magene C406',
      about: 'A bike computer over Bluetooth. The app finds it while it is switched on.',
      group: 'Bike computers',
      // The FTP is spread over two profile bytes, the lower one first: 44 and 1 are 44 + 256 = 300
      // W.
      status: () => [
        magene.isLinked()
          ? 'Linked over Bluetooth'
          : magene.isOn()
            ? 'Waiting for Bluetooth'
            : 'Switched off',
        `${magene.memory.rides.length} rides`,
        `FTP ${magene.memory.profile[5]! + magene.memory.profile[6]! * 256} W, max HR ${magene.memory.profile[3]}`,
        ...(magene.memory.altitudeFixes ? ['Altitude calibrated'] : []),
      ],
      contents: magene.contents,
      actions: () => [
        magene.isOn()
          ? action('leave', 'Switch off', magene.switchOff)
          : action('offer', 'Switch on', magene.switchOn),
        ...recordActions(magene.record, ['ride']),
      ],
    },
  ];
  return {
    modules: { BrytonUsb: bryton.module, MageneBle: magene.module },
    devices,
    // A C406 that is switched on counts even without a link, as the app could connect to it.
    isInUse: () => bryton.isPlugged() || magene.isOn(),
  };
}
