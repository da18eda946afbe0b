/*
 * Carries out what the app asks of a watch over a link: reading logs, settings and memory, and
 * writing them back. Writes go through take, which cuts them into pieces, checks the link before
 * each and reports the change even if the link breaks midway. Memory regions and lists differ only
 * in how a piece is kept. Log operations build on each other: getLogs remembers what it returned,
 * and the FIT and SML copies and the marking as synced use that list. What a watch doesn't support
 * throws NOT_SUPPORTED, while refused content gives an error or a value such as false.
 */
import { base64ToBytes, bytesToBase64, concat, le32, sameBytes } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import type { AmbitUsbModule } from '../../phone/modules/ambitUsb.ts';
import { CodedError } from '../../phone/nativeModules.ts';
import { phone } from '../../phone/phone.ts';
import { toFit } from '../generator/encodeFit.ts';
import { toGpx } from '../generator/encodeGpx.ts';
import { toSml } from '../generator/encodeSml.ts';
import type { Line } from '../line.ts';
import { encodeDailyActivity } from './dailyActivity.ts';
import { isWaypointList, legacyNavigation, legacyWaypoint } from './legacyWaypoints.ts';
import { encodeMemoryMap, regionAround } from './memoryMap.ts';
import { LEGACY_ROUTES, LEGACY_SPORT_MODES, type Region } from './models.ts';
import { encodeRoutes, encodeWaypoints, routesFit, routeWaypoints } from './navigationMemory.ts';
import { personalSettingsText, writePersonal } from './personalSettings.ts';
import { countPois, MOST_POIS, withPoi } from './poiList.ts';
import { changedSettings, writtenSettings } from './settingsObject.ts';
import { customModeId } from './sportModeRegion.ts';
import { encodeDeviceLog, encodeTravelHistory } from './travelHistory.ts';
import { deviceInfo, type VirtualWatch, watchTime } from './virtualWatch.ts';
import { activityOf, logId, type WatchLog } from './watchLogs.ts';

export interface WatchLink extends Line {
  readonly watch: VirtualWatch;
  readonly over: 'usb' | 'bluetooth';
}

/**
 * The operations that need a link to a watch. Those listed here are excluded, so WatchOperations
 * doesn't define them.
 */
type LinkOperation = Exclude<
  keyof AmbitUsbModule,
  | 'on'
  | 'connect'
  | 'disconnect'
  | 'detectAttachedDeviceType'
  | 'listDevices'
  | 'selectDevice'
  | 'wasLaunchedViaUsbAttach'
  | 'eventTypes'
  | 'firmwareFlash'
>;

/** Defines what each operation does on the watch at the other end of the link. */
export type WatchOperations = {
  /**
   * The -? requires each operation even where the module has it as optional, so adding one to the
   * module fails to compile until it is defined here or excluded above. An operation may answer
   * directly or with a promise.
   */
  [Name in LinkOperation]-?: (
    link: WatchLink,
    ...args: Parameters<NonNullable<AmbitUsbModule[Name]>>
  ) => Awaited<ReturnType<NonNullable<AmbitUsbModule[Name]>>> | ReturnType<NonNullable<AmbitUsbModule[Name]>>;
};

const unsupported = (what: string) => new CodedError('NOT_SUPPORTED', `This watch has no ${what}`);

const CHANGES_TOLD = 3;

/** Called after each change. The desk shows the last changes that have a text. */
async function kept(watch: VirtualWatch, ...changes: string[]): Promise<void> {
  // New changes go first, and a repeated one moves to the front: Places added to Routes, Places,
  // Sport modes gives Places, Routes, Sport modes. Changes without a text are dropped before the
  // list is cut to three.
  watch.changes = [...new Set([...changes, ...watch.changes])].filter(Boolean).slice(0, CHANGES_TOLD);
  await watch.onChange?.();
}

function regionOf({ model }: VirtualWatch, name: string): Region {
  const region = model.regions[name];
  // A region of size zero counts as absent, just like one that the model doesn't list.
  if (!region?.size) throw unsupported(`region ${name}`);
  return region;
}

const firstGeneration = ({ model }: VirtualWatch) => model.generation === 'first';

/**
 * With first set to true, only first-generation watches pass, and with false only the others. The
 * operations call it before they touch the watch.
 */
function expectGeneration(watch: VirtualWatch, first: boolean, what: string): void {
  if (firstGeneration(watch) !== first) throw unsupported(what);
}

const legacyRegionAt = (address: number, length: number) =>
  [LEGACY_SPORT_MODES, LEGACY_ROUTES].find(
    ({ base, size }) => address >= base && address + length <= base + size,
  );

/** First-generation watches accept a write only with this value. */
const LEGACY_WRITE = 0xffffffff;

export interface OperationOptions {
  onProgress(current: number, total: number): void;
  /** Called between two activities. */
  rest(): Promise<void>;
  /** Called before each piece of a write, and before its answer. */
  beforePiece(link: WatchLink): Promise<void>;
  /** Whether a write that is interrupted now leaves the rest of its page erased. */
  cutsPage(): boolean;
}

/**
 * The number of bytes in a piece. The last piece of a write may be shorter.
 */
const PIECE = 512;

export function createWatchOperations({
  onProgress,
  rest,
  beforePiece,
  cutsPage,
}: OperationOptions): WatchOperations {
  /** Writes piece by piece. The watch keeps the pieces that arrived before its link broke. */
  async function take(
    link: WatchLink,
    change: string,
    length: number,
    keep: (from: number, to: number) => void,
    erase: (from: number) => void = () => {},
  ): Promise<void> {
    // The link is checked after the wait, because it can break during it. An error here stops the
    // write before the next piece is kept.
    const next = async () => {
      await beforePiece(link);
      link.check();
    };
    let from = 0;
    try {
      // Runs at least once, so that writing an empty list still empties the stored one. For 1300
      // bytes the pieces are 0 to 512, 512 to 1024 and 1024 to 1300.
      for (; from === 0 || from < length; from += PIECE) {
        await next();
        keep(from, Math.min(from + PIECE, length));
      }
      // Stands for the answer: if the link breaks here, everything is stored although the caller
      // gets an error.
      await next();
    } catch (error) {
      // At this point, from is the start of the first piece that wasn't kept. Once all pieces are
      // stored it has reached the length, and nothing is erased.
      if (from < length && cutsPage()) erase(from);
      throw error;
    } finally {
      // Runs after a failure too, since some pieces may already have changed the watch and
      // onChange has to hear of it.
      await kept(link.watch, change);
    }
  }
  const takeMemory = (link: WatchLink, change: string, address: number, bytes: Uint8Array) =>
    take(
      link,
      change,
      bytes.length,
      (from, to) => link.watch.memory.write(address + from, bytes.subarray(from, to)),
      (from) => link.watch.memory.erase(address + from),
    );
  /** If the write is interrupted, the rest of the old list stays. */
  function takeList(
    link: WatchLink,
    list: 'pois' | 'waypoints' | 'settings',
    change: string,
    next: Uint8Array,
  ) {
    const { watch } = link;
    // Remembers the old list once, as watch[list] is replaced after each piece.
    const before = watch[list];
    return take(link, change, next.length, (_, to) => {
      // With 600 new bytes over 1000 old ones, the first piece gives 512 new and 488 old bytes.
      // The last piece puts the new list in place by itself, which drops the old tail.
      watch[list] = to < next.length ? concat(next.subarray(0, to), before.subarray(to)) : next;
    });
  }

  /** The logs that the last `getLogs` returned. The FIT and SML copies belong to these. */
  let lastRead: { watch: VirtualWatch; logs: WatchLog[] } | undefined;
  // The list counts only for the watch it was read from. For another watch, or before a complete
  // reading, there are no logs, so the operations below do nothing rather than mix up watches.
  const readLogs = (watch: VirtualWatch) => (lastRead?.watch === watch ? lastRead.logs : []);

  const eachLog = async <T>(
    link: WatchLink,
    logs: readonly WatchLog[],
    give: (log: WatchLog) => T | Promise<T>,
  ) => {
    // Works through the logs one after the other, so the results have the order of the logs. If
    // the link breaks, the error discards what was gathered so far.
    const given: T[] = [];
    for (const log of logs) {
      await rest();
      link.check();
      given.push(await give(log));
    }
    return given;
  };

  return {
    getDeviceInfo: ({ watch }) => deviceInfo(watch),

    async getLogs(link, knownIds) {
      const { watch } = link;
      const known = new Set(knownIds);
      const logs = watch.logs.filter((log) => !known.has(logId(log)));
      // Forgotten until the new reading is complete. If it is interrupted, no log of it can be
      // marked as synced.
      lastRead = undefined;
      onProgress(0, logs.length);
      const texts = await eachLog(link, logs, (log) => {
        const text = toGpx(activityOf(log));
        // Reports how many logs are done, so the last call has both numbers equal.
        onProgress(logs.indexOf(log) + 1, logs.length);
        return text;
      });
      // Holds the same log objects as the watch, which is why marking them as synced later changes
      // the watch itself.
      lastRead = { watch, logs };
      return texts;
    },
    getLogFits(link) {
      const { model, serial } = link.watch;
      const maker = {
        manufacturer: 23,
        product: model.productId,
        serial: Number(serial.replace(/\D/g, '').slice(-9)),
      };
      return eachLog(link, readLogs(link.watch), (log) => bytesToBase64(toFit(activityOf(log), maker)));
    },
    async getLogSmlFiles(link, folder, modeNamesJson) {
      const names: Record<string, string> = JSON.parse(modeNamesJson);
      const { files } = phone();
      await files.makeFolder(folder);
      return eachLog(link, readLogs(link.watch), async (log) => {
        const path = `${folder}/${logId(log)}.sml`;
        // The names are keyed by the mode's ID on this watch, counted from one. If the app has no
        // name for the mode, the value is undefined.
        const name = names[customModeId(link.watch.model, log.sport)];
        await files.writeText(path, toSml(activityOf(log), name));
        return path;
      });
    },
    async markReadLogsSynced({ watch }) {
      // Logs that were synced before aren't counted, so calling this twice gives 0 the second
      // time.
      const fresh = readLogs(watch).filter(({ synced }) => !synced);
      for (const log of fresh) log.synced = true;
      await kept(watch);
      return fresh.length;
    },
    async setDateTime({ watch }) {
      // Without an offset, watchTime equals the phone's clock.
      watch.clockOffMs = 0;
      await kept(watch);
    },
    // Does nothing on the watch and only tells whether the link is over Bluetooth.
    syncDisplay: (link) => link.over === 'bluetooth',
    async updateSgee(link, path) {
      const { watch } = link;
      const bytes = await phone().files.readBytes(path);
      // Reading the file takes time, in which the link may have broken.
      link.check();
      const { base, size } = firstGeneration(watch)
        ? { base: 589824, size: 131072 }
        : regionOf(watch, 'GpsSGEE');
      // Four bytes are needed for the length in front: a region of 131072 bytes takes at most
      // 131068 bytes of data. An empty file is refused as well.
      if (!bytes.length || bytes.length + 4 > size)
        throw new Error(either('The watch refused the GPS data', 'La montre a refusé les données GPS'));
      await takeMemory(link, '', base, concat(le32(bytes.length), bytes));
    },

    readRegion({ watch }, address, length) {
      expectGeneration(watch, false, 'readable memory');
      return bytesToBase64(watch.memory.read(address, length));
    },
    async writeRegion(link, address, base64, length) {
      const { watch } = link;
      expectGeneration(watch, false, 'writable memory');
      const bytes = base64ToBytes(base64);
      // Gives the name of the region around the range, which also serves as the text of the
      // change.
      const region = regionAround(watch.model, address, length);
      // Checked before the first piece, so a refused write leaves the memory as it was.
      if (bytes.length !== length || !region) return false;
      await takeMemory(link, region, address, bytes);
      return true;
    },
    readMemoryMapRaw: ({ watch }) =>
      firstGeneration(watch) ? '' : bytesToBase64(encodeMemoryMap(watch.model)),
    readObjectRaw({ watch }, id) {
      // The daily activity is the one object that can be read, and only from an Ambit3.
      if (id !== 151 || watch.model.generation !== 'ambit3') throw unsupported(`object ${id}`);
      return bytesToBase64(encodeDailyActivity(watch.logs, watch.serial, watch.bornMs, watchTime(watch)));
    },
    readDeviceHistoryRaw: ({ watch: { model, serial, logs } }) =>
      model.generation === 'dedozev' ? bytesToBase64(encodeTravelHistory(model.name, serial, logs)) : '',
    readDeviceLogRaw: ({ watch: { model, serial, logs } }) =>
      model.generation === 'dedozev' ? bytesToBase64(encodeDeviceLog(model.name, serial, logs.at(-1))) : '',

    readSettingsRaw({ watch }) {
      expectGeneration(watch, false, 'settings object');
      return bytesToBase64(watch.settings);
    },
    async writeSettingsRaw(link, base64) {
      const { watch } = link;
      expectGeneration(watch, false, 'settings object');
      const next = writtenSettings(watch.model, watch.settings, base64ToBytes(base64));
      if (!next) throw new Error(either('The watch refused the settings', 'La montre a refusé les réglages'));
      // Worked out before the write, because takeList replaces watch.settings and the old values
      // would be gone.
      const changes = changedSettings(watch.model, watch.settings, next);
      await takeList(link, 'settings', '', next);
      // Reached only if the whole write succeeded, so an interrupted write doesn't announce these
      // changes.
      await kept(watch, ...changes);
      return true;
    },
    readPersonalSettings({ watch }) {
      expectGeneration(watch, true, 'personal settings');
      return personalSettingsText(watch.settings);
    },
    async writePersonalSetting(link, offset, width, value) {
      const { watch } = link;
      expectGeneration(watch, true, 'personal settings');
      let change: string | null = null;
      // The new value is applied once the first piece has arrived, so a link that breaks before
      // leaves the setting alone.
      await take(link, '', width, () => {
        change = writePersonal(watch.settings, offset, width, value);
      });
      if (change) await kept(watch, change);
      // Null means that writePersonal didn't accept the value, and the app gets false.
      return change !== null;
    },

    readCustomModesRaw({ watch }) {
      const { base, size } = regionOf(watch, 'CustomModes');
      return bytesToBase64(watch.memory.read(base, size));
    },
    async writeCustomModesRaw(link, base64) {
      const { base, size } = regionOf(link.watch, 'CustomModes');
      const image = base64ToBytes(base64);
      // The image has to fill the region exactly and begin with 3 and 0, the two bytes of the
      // outermost tag that encodeSportModes writes.
      if (image.length !== size || image[0] !== 3 || image[1] !== 0) return false;
      await takeMemory(link, 'Sport modes', base, image);
      return true;
    },
    readLegacyRegion({ watch }, address, length) {
      expectGeneration(watch, true, 'such memory');
      return legacyRegionAt(address, length) ? bytesToBase64(watch.memory.read(address, length)) : '';
    },
    async writeLegacyRegion(link, address, base64, value) {
      expectGeneration(link.watch, true, 'such memory');
      const bytes = base64ToBytes(base64);
      // Both the confirming value and the range are checked before anything is written.
      if (value !== LEGACY_WRITE || !legacyRegionAt(address, bytes.length)) return false;
      // The range is known to lie in one of the two regions, so its start is enough to name it.
      // This relies on the sport modes lying below the routes.
      await takeMemory(link, address < LEGACY_ROUTES.base ? 'Sport modes' : 'Routes', address, bytes);
      return true;
    },

    readPoiListRaw({ watch }) {
      expectGeneration(watch, false, 'list of places');
      return bytesToBase64(watch.pois);
    },
    async setPoiList(link, expectedBase64, nextBase64) {
      const { watch } = link;
      expectGeneration(watch, false, 'list of places');
      // The app sends the list on which it based its changes. If the watch has another one by now,
      // writing would lose a place added in the meantime, so the app has to read the list again
      // first.
      if (!sameBytes(base64ToBytes(expectedBase64), watch.pois)) {
        throw new CodedError(
          'POI_LIST_CHANGED',
          either('The POIs on the watch changed meanwhile', 'Les POI de la montre ont changé entre-temps'),
        );
      }
      const next = base64ToBytes(nextBase64);
      // A list that can't be counted is refused. This comes before the write, so the old list
      // stays.
      const count = countPois(next);
      if (count === null)
        throw new Error(either('The watch refused the list of POIs', 'La montre a refusé la liste des POI'));
      await takeList(link, 'pois', 'Places', next);
      return count;
    },
    async addPoi(link, name, latitude, longitude, type) {
      const { watch } = link;
      const full = new Error(
        either('The watch has no room for another POI', 'La montre n’a plus de place pour un autre POI'),
      );
      const made = legacyWaypoint(name, latitude, longitude, type, watchTime(watch));
      // A first-generation watch is full if its list with the new waypoint would no longer be
      // valid. The others are limited by a number of places.
      const isFull = firstGeneration(watch)
        ? !isWaypointList(concat(watch.waypoints, made))
        : (countPois(watch.pois) ?? 0) >= MOST_POIS;
      if (isFull) throw full;
      // The callback appends to the list, so it may run only once: the new waypoint has to fit in
      // a single piece.
      await take(link, 'Places', made.length, () => {
        if (firstGeneration(watch)) watch.waypoints = concat(watch.waypoints, made);
        else watch.pois = withPoi(watch.pois, name, latitude, longitude, type);
      });
    },
    readLegacyNav({ watch }) {
      expectGeneration(watch, true, 'such navigation');
      return legacyNavigation(watch.waypoints);
    },
    async writeLegacyWaypoints(link, base64) {
      expectGeneration(link.watch, true, 'such navigation');
      const list = base64ToBytes(base64);
      // The app learns of a refused list by -1, since 0 stands for an empty one.
      if (!isWaypointList(list)) return -1;
      await takeList(link, 'waypoints', 'Places', list);
      // A waypoint takes 48 bytes, so a list of 96 bytes gives 2.
      return list.length / 48;
    },
    async writeRoutes(link, routes) {
      // Both regions are looked up first, so a watch that lacks either refuses before the routes
      // are written.
      const [routeRegion, waypointRegion] = [
        regionOf(link.watch, 'Routes'),
        regionOf(link.watch, 'Waypoints'),
      ];
      if (!routesFit(routes))
        throw new Error(
          either(
            'The watch has no room for these routes',
            'La montre n’a pas assez de place pour ces itinéraires',
          ),
        );
      // The routes and their waypoints are two writes. If the link breaks during the second, the
      // new routes are already on the watch.
      await takeMemory(link, 'Routes', routeRegion.base, encodeRoutes(routes));
      await takeMemory(link, 'Routes', waypointRegion.base, encodeWaypoints(routeWaypoints(routes)));
    },
  };
}
