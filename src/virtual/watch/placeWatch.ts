import type { DeskAction, DeskDevice } from '../desk.ts';
import { keep, readKept } from '../keptFiles.ts';
import { recordActions } from '../recordActions.ts';
import { appContents } from './appsMemory.ts';
import { heldRoutes, placeCount } from './heldRoutes.ts';
import { heldSportModes } from './heldSportModes.ts';
import type { Codename } from './models.ts';
import { watchModels } from './models.ts';
import {
  createVirtualWatch,
  recordActivity,
  type VirtualWatch,
  watchFromText,
  watchToText,
} from './virtualWatch.ts';
import type { WatchPort } from './watchPort.ts';

export interface WatchPlace {
  id: string;
  about: string;
  /** The models that can be in this place, one at a time. */
  models: readonly Codename[];
}

interface Kept {
  codename: Codename;
  plugged: boolean;
}

/** Creates a place on the desk for one watch of a family. */
export async function placeWatch(
  place: WatchPlace,
  port: WatchPort,
  changed: () => void,
): Promise<DeskDevice> {
  const { id, about, models } = place;
  const lay = async (codename: Codename) => {
    const kept = await readKept(`${id}-${codename}`, watchFromText);
    const serial = `${id.replace(/\D/g, '')}60418${watchModels[codename].productId}`;
    const laid = kept ?? createVirtualWatch(codename, { serial });
    laid.onChange = () => {
      changed();
      return keep(`${id}-${codename}`, () => watchToText(laid));
    };
    if (!kept) void laid.onChange();
    port.know(laid);
    return laid;
  };
  const kept = await readKept(id, (text): Kept => JSON.parse(text));
  let watch = await lay(models.find((each) => each === kept?.codename) ?? models[0]!);
  if (kept?.plugged) port.plugIn(watch);
  const keepPlace = () =>
    keep(id, () => JSON.stringify({ codename: watch.model.codename, plugged: port.isPlugged(watch) }));

  const act = (action: () => unknown) => async () => {
    await action();
    changed();
    await keepPlace();
  };
  const bluetooth = (): DeskAction[] => {
    if (watch.model.generation === 'first') return [];
    const near = port.isOffering(watch) || port.isLinked(watch);
    return [
      near
        ? { id: 'leave', label: 'Lose Bluetooth', run: act(() => port.loseBluetooth(watch)) }
        : {
            id: 'offer',
            label: 'Pair by Bluetooth',
            run: act(() => port.offerBluetooth(watch)),
          },
      { id: 'sync', label: 'Sync now', disabled: !watch.bonded, run: act(() => port.requestSync(watch)) },
    ];
  };

  return {
    id,
    get name() {
      return watch.model.name.replace('Suunto ', '');
    },
    about,
    group: 'Watches',
    status: () => watchStatus(watch, port),
    contents: () => [...heldRoutes(watch), ...heldSportModes(watch), ...appContents(watch)],
    actions() {
      const plugged = port.isPlugged(watch);
      const next = models[(models.indexOf(watch.model.codename) + 1) % models.length]!;
      return [
        plugged
          ? { id: 'unplug', label: 'Unplug', run: act(() => port.unplug(watch)) }
          : { id: 'plug', label: 'Plug in', run: act(() => port.plugIn(watch)) },
        ...bluetooth(),
        ...recordActions((sport) => recordActivity(watch, sport), watch.model.recordsOnly),
        {
          id: 'bootloader',
          label: watch.inBootloader ? 'Restart normally' : 'Restart in its bootloader',
          menu: 'More',
          run: act(async () => {
            port.unplug(watch);
            watch.inBootloader = !watch.inBootloader;
            if (plugged) port.plugIn(watch);
            await watch.onChange?.();
          }),
        },
        ...(models.length > 1
          ? [
              {
                id: 'next',
                label: `Swap for ${watchModels[next].name.replace('Suunto ', '')}`,
                disabled: plugged || port.isLinked(watch),
                menu: 'More',
                run: act(async () => {
                  port.loseBluetooth(watch);
                  watch = await lay(next);
                }),
              },
            ]
          : []),
      ];
    },
  };
}

function watchStatus(watch: VirtualWatch, port: WatchPort): string[] {
  const { logs, clockOffMs, fwVersion, battery, inBootloader, changes } = watch;
  const links = [
    port.isPlugged(watch) && 'On the cable',
    port.isLinked(watch) && 'Linked over Bluetooth',
    !port.isLinked(watch) && port.isOffering(watch) && 'Waiting for Bluetooth',
  ].filter((line) => line !== false);
  const unsynced = logs.filter(({ synced }) => !synced).length;
  const minutesOff = Math.round(clockOffMs / 60000);
  return [
    ...(links.length ? links : ['Not connected']),
    ...(inBootloader ? ['In its bootloader'] : []),
    `${logs.length} activities${unsynced < logs.length ? `, ${unsynced} not marked as synced` : ''}`,
    minutesOff ? `Clock ${Math.abs(minutesOff)} min ${minutesOff < 0 ? 'slow' : 'fast'}` : 'Clock is right',
    `Firmware ${fwVersion}, battery ${battery}%`,
    `${placeCount(watch)} place${placeCount(watch) === 1 ? '' : 's'}`,
    ...changes.map((change) => `Changed: ${change}`),
    // The app leaves a watch alone for a minute after each sync.
    ...(port.isLinked(watch) ? ['“Sync now” works once a minute'] : []),
  ];
}
