/*
 * Sets up two handhelds and a watch from their kept state, plugs in those that were on the cable
 * before, and offers them as modules for the phone and as entries on the desk. The list `all` ties
 * the storage ids to the devices and serves saving, replugging and the check for use. Device
 * contents and the cable's state are stored separately: a change in a device saves the contents,
 * while a desk plug action saves the ids on the cable.
 */
import type { DeviceGroup, GroupSurroundings } from '../allDevices.ts';
import type { DeskAction, DeskDevice } from '../desk.ts';
import { type SportKind, sportKinds } from '../generator/activities.ts';
import { keep, readKept } from '../keptFiles.ts';
import { recordActions } from '../recordActions.ts';
import { createHandheld, type Handheld, MOST_CARDS } from './handheld.ts';
import { gpsmap } from './handheldContents.ts';
import { attachedHandhelds, firstVolumeOf, joinedHandhelds } from './handhelds.ts';
import { createMtpWatch } from './mtpWatch.ts';

/**
 * The part that handhelds and the watch have in common, so that `place` can build the desk entry
 * of either.
 */
interface GarminDevice {
  plugIn(): void;
  unplug(): void;
  isPlugged(): boolean;
  record(sport: SportKind): void;
}

interface GarminGroup extends DeviceGroup<'GarminModule' | 'GarminMtp'> {
  /** Returns which of these devices the phone finds on its cable. */
  attached(): string;
}

export async function placeGarmin({ eventsOf, changed }: GroupSurroundings): Promise<GarminGroup> {
  // Reads `all`, which is declared further down, so a device must not report a change while it is
  // being created: the call would throw. The writes aren't awaited, and a change in one device
  // stores the state of all three.
  const keepDevices = () => {
    changed();
    for (const { id, device } of all) void keep(id, () => JSON.stringify(device.state));
  };
  // The names on the left follow the order of the ids, so both lists must change together.
  const [keptEtrex, keptGpsmap, keptWatch] = await Promise.all(
    ['garmin-handheld', 'garmin-gpsmap', 'garmin-watch'].map((id) => readKept(id, JSON.parse)),
  );
  const events = eventsOf('GarminModule');
  const shared = { events, mountSeconds: 3, onChange: keepDevices };
  const handheld = createHandheld({ ...shared, kept: keptEtrex });
  // Its volumes start at 10 because it stands second in the list given to `joinedHandhelds`, which
  // finds the owner by dividing the volume number by ten.
  const other = createHandheld({
    ...shared,
    model: gpsmap,
    cards: 0,
    firstVolume: firstVolumeOf(1),
    kept: keptGpsmap,
  });
  const mtpWatch = createMtpWatch({
    onChange: keepDevices,
    kept: keptWatch,
  });
  const all = [
    { id: 'garmin-handheld', device: handheld },
    { id: 'garmin-gpsmap', device: other },
    { id: 'garmin-watch', device: mtpWatch },
  ];
  // Stored at once, so that the earlier recordings stay the same, however often the page is loaded.
  if (!keptEtrex || !keptGpsmap || !keptWatch) keepDevices();
  const onCable = new Set(await readKept('garmin-cable', (text) => text.split(' ')));
  // Calls the device directly and not through the desk action, so restoring the cable doesn't
  // store it again.
  for (const { id, device } of all) if (onCable.has(id)) device.plugIn();

  const place = (
    id: string,
    device: GarminDevice,
    sports: readonly SportKind[],
    rest: Pick<DeskDevice, 'name' | 'about' | 'status' | 'contents'>,
    more: () => DeskAction[] = () => [],
  ): DeskDevice => {
    // Builds the handler for one direction. The change is announced before the write is awaited,
    // so the announcement doesn't wait for storage. The stored text lists every plugged device,
    // not just this one, because it replaces the whole earlier text.
    const plug = (on: boolean) => async () => {
      if (on) device.plugIn();
      else device.unplug();
      changed();
      const attached = all.filter(({ device }) => device.isPlugged()).map(({ id }) => id);
      await keep('garmin-cable', () => attached.join(' '));
    };
    return {
      id,
      group: 'Garmin',
      ...rest,
      // A function, so that the choice between plugging and unplugging follows the state at the
      // time of the call.
      actions: () => [
        device.isPlugged()
          ? { id: 'unplug', label: 'Unplug', run: plug(false) }
          : { id: 'plug', label: 'Plug in', run: plug(true) },
        ...recordActions(device.record, sports),
        ...more(),
      ],
    };
  };
  const cardText = (count: number) => (count ? `${count} SD card${count > 1 ? 's' : ''}` : 'No SD card');
  const cable = (device: GarminDevice) => (device.isPlugged() ? 'On the cable' : 'Not connected');
  // Adds an action for each card count from 0 to MOST_CARDS. They are disabled while the handheld
  // is plugged in, and so is the count it already holds.
  const placeHandheld = (id: string, device: Handheld, sports: readonly SportKind[], about: string) =>
    place(
      id,
      device,
      sports,
      {
        name: device.model.name,
        about,
        status: () => [cable(device), `${device.outingCount()} outings`, cardText(device.state.cards)],
        contents: device.contents,
      },
      () =>
        Array.from({ length: MOST_CARDS + 1 }, (_, count) => ({
          id: `cards-${count}`,
          label: cardText(count),
          disabled: device.isPlugged() || device.state.cards === count,
          menu: 'Cards',
          run: async () => device.holdCards(count),
        })),
    );
  return {
    modules: { GarminModule: joinedHandhelds([handheld, other]), GarminMtp: mtpWatch.module },
    devices: [
      placeHandheld(
        'garmin-handheld',
        handheld,
        ['hike'],
        'A handheld that appears as drives: a running log, saved tracks, an archive, plans and places.',
      ),
      placeHandheld('garmin-gpsmap', other, ['hike', 'ride'], 'A handheld that records FIT files.'),
      place('garmin-watch', mtpWatch, sportKinds, {
        name: 'Forerunner 945',
        about: 'A watch whose files are copied over MTP.',
        status: () => [cable(mtpWatch), `${mtpWatch.fileCount()} activity files`],
      }),
    ],
    isInUse: () => all.some(({ device }) => device.isPlugged()),
    attached() {
      // The app reads a handheld automatically, and a watch next to it only on request.
      const drives = attachedHandhelds([handheld, other]);
      // With the watch alone this is 'garmin'. Once a handheld is plugged in, its text wins and
      // the watch goes unmentioned.
      return drives === 'none' && mtpWatch.isPlugged() ? 'garmin' : drives;
    },
  };
}
