import type { DeviceGroup, GroupSurroundings } from '../allDevices.ts';
import type { DeskAction, DeskDevice } from '../desk.ts';
import { type SportKind, sportKinds } from '../generator/activities.ts';
import { keep, readKept } from '../keptFiles.ts';
import { recordActions } from '../recordActions.ts';
import { createHandheld, MOST_CARDS } from './handheld.ts';
import { createMtpWatch } from './mtpWatch.ts';

interface GarminDevice {
  plugIn(): void;
  unplug(): void;
  isPlugged(): boolean;
  record(sport: SportKind): void;
}

interface GarminGroup extends DeviceGroup<'GarminModule' | 'GarminMtp'> {
  /** What the phone's cable finds of them. */
  attached(): string;
}

export async function placeGarmin({ eventsOf, changed }: GroupSurroundings): Promise<GarminGroup> {
  const keepDevices = () => {
    changed();
    void keep('garmin-handheld', () => JSON.stringify(handheld.state));
    void keep('garmin-watch', () => JSON.stringify(mtpWatch.state));
  };
  const keptHandheld = await readKept('garmin-handheld', JSON.parse);
  const keptWatch = await readKept('garmin-watch', JSON.parse);
  const handheld = createHandheld({
    events: eventsOf('GarminModule'),
    mountSeconds: 3,
    onChange: keepDevices,
    kept: keptHandheld,
  });
  const mtpWatch = createMtpWatch({
    onChange: keepDevices,
    kept: keptWatch,
  });
  // What they recorded before they came here happened once, however often the page is loaded.
  if (!keptHandheld || !keptWatch) keepDevices();
  const onCable = new Set(await readKept('garmin-cable', (text) => text.split(' ')));
  if (onCable.has('garmin-handheld')) handheld.plugIn();
  if (onCable.has('garmin-watch')) mtpWatch.plugIn();

  const place = (
    id: string,
    device: GarminDevice,
    sports: readonly SportKind[],
    rest: Pick<DeskDevice, 'name' | 'about' | 'status'>,
    more: () => DeskAction[] = () => [],
  ): DeskDevice => {
    const plug = (on: boolean) => async () => {
      if (on) device.plugIn();
      else device.unplug();
      changed();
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
        ...recordActions(device.record, sports),
        ...more(),
      ],
    };
  };
  const cardText = (count: number) => (count ? `${count} SD card${count > 1 ? 's' : ''}` : 'No SD card');
  const cable = (device: GarminDevice) => (device.isPlugged() ? 'On the cable' : 'Lies on the desk');
  return {
    modules: { GarminModule: handheld.module, GarminMtp: mtpWatch.module },
    devices: [
      place(
        'garmin-handheld',
        handheld,
        ['hike'],
        {
          name: 'eTrex 32x',
          about: 'A handheld that shows itself as drives.',
          status: () => [cable(handheld), `${handheld.trackCount()} tracks`, cardText(handheld.state.cards)],
        },
        () =>
          Array.from({ length: MOST_CARDS + 1 }, (_, count) => ({
            id: `cards-${count}`,
            label: cardText(count),
            enabled: !handheld.isPlugged() && handheld.state.cards !== count,
            menu: 'Cards',
            run: async () => handheld.holdCards(count),
          })),
      ),
      place('garmin-watch', mtpWatch, sportKinds, {
        name: 'Forerunner 945',
        about: 'A watch whose files are copied over MTP.',
        status: () => [cable(mtpWatch), `${mtpWatch.fileCount()} activity files`],
      }),
    ],
    isInUse: () => handheld.isPlugged() || mtpWatch.isPlugged(),
    attached: () => (mtpWatch.isPlugged() ? 'garmin' : handheld.isPlugged() ? 'garmin-storage' : 'none'),
  };
}
