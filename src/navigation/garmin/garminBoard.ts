import { messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { createNewest } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import type { GarminDeviceInfo } from '../../devices/garmin/garminStorage.ts';
import { cardsOf, devicesOf, type GarminCard } from '../../devices/garmin/linkedGarmin.ts';
import { decodeXml } from '../../library/formats/xmlText.ts';
import { inWorker } from '../inWorker.ts';
import { type ListOnDevice, UNREAD } from '../listOnWatch.ts';
import { type PickedGpx, pickRouteGpx } from '../pickedGpx.ts';
import { getLibraryGpx, type RouteLibraryEntry } from '../routeLibrary.ts';
import { whileBusy } from '../whileBusy.ts';
import type { EtrexMode } from './etrexGpx.ts';
import {
  type ExportedFile,
  exportGarminGpxFiles,
  type GarminExportProgress,
  type IsWanted,
} from './garminGpx.ts';
import { mostTrackPoints, type OnCard, sendToCard, thinnedText, writeToCard } from './sendToCard.ts';

interface Board<Item> extends ListOnDevice<Item> {
  info: GarminDeviceInfo;
  cards: readonly GarminCard[];
  sending: 'idle' | 'picking' | 'uploading' | 'done' | 'error';
  sendError: string;
  /** The last file that was sent, as it is on the card. */
  sent: OnCard | null;
  /** The memory card that gets the files. */
  volumeIndex: number | undefined;
  /** The outcome of sending a route with direction pins. */
  pinsText: string;
  exporting: GarminExportProgress | { phase: 'idle' };
  exported: readonly ExportedFile[];
  /** The one whose button was pressed. */
  saving: Item | null;
}

/** What differs between routes and places. */
export interface GarminKind<Item> {
  isWanted: IsWanted;
  /** Rejects a GPX text that has none of them. */
  check(gpx: string): Promise<unknown>;
  list(info: GarminDeviceInfo): Promise<Item[]>;
  /** Saves a picked file on the phone too. */
  keep?(file: PickedGpx): Promise<unknown>;
  /** Saves one of them to the phone's Downloads. */
  save(item: Item): Promise<unknown>;
}

export const isGarminBusy = ({
  sending,
  exporting,
}: Pick<Board<unknown>, 'sending' | 'exporting'>): boolean =>
  sending === 'picking' || sending === 'uploading' || exporting.phase === 'reading';

/** The card that gets the files. */
export const cardOf = ({ cards, volumeIndex }: Pick<Board<unknown>, 'cards' | 'volumeIndex'>) =>
  cards.find((card) => card.volumeIndex === volumeIndex);

/** Whether the screen must say which device gets the files. */
export const hasChoice = ({ info, cards }: Pick<Board<unknown>, 'info' | 'cards'>): boolean =>
  cards.length > 1 || (cards.length > 0 && devicesOf(info).length > 1);

/** Keeps the card that was chosen before, if it is still there. */
function devicesIn(info: GarminDeviceInfo, chosen?: number) {
  const cards = cardsOf(info);
  const { volumeIndex } = cardOf({ cards, volumeIndex: chosen }) ?? cards[0] ?? {};
  return { info, cards, volumeIndex };
}

/** What a screen shows about the drives of a Garmin device, and everything it can do with them. */
export function createGarminBoard<Item>(opened: GarminDeviceInfo, kind: GarminKind<Item>) {
  const store = createStore<Board<Item>>({
    ...UNREAD,
    ...devicesIn(opened),
    sending: 'idle',
    sendError: '',
    sent: null,
    pinsText: '',
    exporting: { phase: 'idle' },
    exported: [],
    saving: null,
  });
  const reads = createNewest();

  async function refresh(): Promise<void> {
    const isNewest = reads.begin();
    store.set({ isReading: true, readError: '' });
    try {
      const items = await kind.list(store.get().info);
      if (isNewest()) store.set({ items });
    } catch (error) {
      if (isNewest()) store.set({ readError: messageOf(error) || t.unknownError });
    }
    if (isNewest()) store.set({ isReading: false });
  }

  /** Sends a route from the library, or else a file that the user picks. */
  async function send(
    entry: RouteLibraryEntry | undefined,
    card: GarminCard | undefined,
    upload: (file: GpxText, card: GarminCard) => Promise<Partial<Board<Item>>>,
  ): Promise<void> {
    if (!card || isGarminBusy(store.get())) return;
    store.set({ sending: 'picking', sendError: '', pinsText: '' });
    try {
      const picked = entry ? null : await pickRouteGpx();
      if (picked) await kind.keep?.(picked).catch(() => {});
      const file = entry ? await libraryText(entry) : picked && textOf(picked);
      if (file) store.set({ sending: 'uploading' });
      store.set(file ? await upload(file, card) : { sending: 'idle' });
      if (file) refresh();
    } catch (error) {
      store.set({ sending: 'error', sendError: messageOf(error) || t.unknownError });
    }
  }

  return {
    ...store,
    /** Switches to the devices that are connected now. The outcome of the last transfer stays on the screen. */
    follow(info: GarminDeviceInfo): void {
      if (info === store.get().info) return;
      store.set(devicesIn(info, store.get().volumeIndex));
      refresh();
    },
    chooseCard: (volumeIndex: number): void => store.set({ volumeIndex, sending: 'idle', pinsText: '' }),
    /** `card`: the one that was selected when the user was asked. */
    sendFile: (entry?: RouteLibraryEntry, card = cardOf(store.get())): Promise<void> =>
      send(entry, card, async ({ name, gpx }, card) => {
        await kind.check(gpx);
        return { sending: 'done', sent: await sendToCard(card, gpx, { name, isChosen: !!entry }) };
      }),
    /** Sends the route with direction pins, in the given form. */
    sendPinned: (mode: EtrexMode, entry?: RouteLibraryEntry, card = cardOf(store.get())): Promise<void> =>
      send(entry, card, async ({ name, gpx }, card) => {
        const maxTrack = mostTrackPoints(card);
        const built = await inWorker('buildEtrexGpx', gpx, { mode, name: entry?.name, maxTrack });
        const { pins, junctions, pointsIn, waypointsDropped } = built.stats;
        const fileName = await writeToCard(card.volumeIndex, `${name}_etrex_${mode}`, built.gpx);
        const notes = [
          t.garminEtrexDone(fileName, pins, junctions),
          waypointsDropped > 0 && droppedText(waypointsDropped),
          mode === 'track' && pointsIn > maxTrack && thinnedText(pointsIn, maxTrack),
        ];
        return { sending: 'idle', pinsText: notes.filter(Boolean).join(' ') };
      }),
    async exportAll(): Promise<void> {
      if (isGarminBusy(store.get())) return;
      store.set({ exported: [] });
      const exported = await exportGarminGpxFiles(store.get().info, kind.isWanted, (exporting) =>
        store.set({ exporting }),
      );
      store.set({ exported });
    },
    refresh,
    saveOne: (item: Item): Promise<void> => whileBusy(store, 'saving', item, () => kind.save(item)),
  };
}

const droppedText = (count: number): string =>
  either(`There was no room for ${count} more.`, `Il n’y avait pas de place pour ${count} de plus.`);

interface GpxText {
  name: string;
  gpx: string;
}

const libraryText = async ({ id, name }: RouteLibraryEntry): Promise<GpxText> => ({
  name,
  gpx: await getLibraryGpx(id),
});

const textOf = ({ name, bytes }: PickedGpx): GpxText => ({ name, gpx: decodeXml(bytes) });

export type GarminBoard<Item> = ReturnType<typeof createGarminBoard<Item>>;
