import { base64ToBytes, bytesToBase64, sameBytes } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import type { AmbitUsbModule } from '../../phone/modules/ambitUsb.ts';
import { CodedError } from '../../phone/nativeModules.ts';
import { phone } from '../../phone/phone.ts';
import { toFit } from '../generator/encodeFit.ts';
import { toGpx } from '../generator/encodeGpx.ts';
import { toSml } from '../generator/encodeSml.ts';
import type { Line } from '../line.ts';
import { u32 } from './byteParts.ts';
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

/** What each operation does on the watch at the other end of the link. */
export type WatchOperations = {
  [Name in LinkOperation]-?: (
    link: WatchLink,
    ...args: Parameters<NonNullable<AmbitUsbModule[Name]>>
  ) => Awaited<ReturnType<NonNullable<AmbitUsbModule[Name]>>> | ReturnType<NonNullable<AmbitUsbModule[Name]>>;
};

const unsupported = (what: string) => new CodedError('NOT_SUPPORTED', `This watch has no ${what}`);

const CHANGES_TOLD = 3;

/** After each change; the desk tells the last ones that have a text. */
async function kept(watch: VirtualWatch, ...changes: string[]): Promise<void> {
  const others = watch.changes.filter((change) => !changes.includes(change));
  watch.changes = [...changes, ...others].slice(0, CHANGES_TOLD);
  await watch.onChange?.();
}

function regionOf({ model }: VirtualWatch, name: string): Region {
  const region = model.regions[name];
  if (!region?.size) throw unsupported(`region ${name}`);
  return region;
}

const firstGeneration = ({ model }: VirtualWatch) => model.generation === 'first';

function expectGeneration(watch: VirtualWatch, first: boolean, what: string): void {
  if (firstGeneration(watch) !== first) throw unsupported(what);
}

const legacyRegionAt = (address: number, length: number) =>
  [LEGACY_SPORT_MODES, LEGACY_ROUTES].find(
    ({ base, size }) => address >= base && address + length <= base + size,
  );

/** The first generation confirms a write only with this value. */
const LEGACY_WRITE = 0xffffffff;

export interface OperationOptions {
  onProgress(current: number, total: number): void;
  /** Between two moves. */
  rest(): Promise<void>;
}

export function createWatchOperations({ onProgress, rest }: OperationOptions): WatchOperations {
  /** What the last `getLogs` gave; the FIT and SML copies go by it. */
  let lastRead: { watch: VirtualWatch; logs: WatchLog[] } | undefined;
  const readLogs = (watch: VirtualWatch) => (lastRead?.watch === watch ? lastRead.logs : []);

  const eachLog = async <T>(
    link: WatchLink,
    logs: readonly WatchLog[],
    give: (log: WatchLog) => T | Promise<T>,
  ) => {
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
      lastRead = undefined;
      onProgress(0, logs.length);
      const texts = await eachLog(link, logs, (log) => {
        const text = toGpx(activityOf(log));
        onProgress(logs.indexOf(log) + 1, logs.length);
        return text;
      });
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
        const name = names[customModeId(link.watch.model, log.sport)];
        await files.writeText(path, toSml(activityOf(log), name));
        return path;
      });
    },
    async markReadLogsSynced({ watch }) {
      const fresh = readLogs(watch).filter(({ synced }) => !synced);
      for (const log of fresh) log.synced = true;
      await kept(watch);
      return fresh.length;
    },
    async setDateTime({ watch }) {
      watch.clockOffMs = 0;
      await kept(watch);
    },
    syncDisplay: (link) => link.over === 'bluetooth',
    async updateSgee(link, path) {
      const { watch } = link;
      const bytes = await phone().files.readBytes(path);
      link.check();
      const { base, size } = firstGeneration(watch)
        ? { base: 589824, size: 131072 }
        : regionOf(watch, 'GpsSGEE');
      if (!bytes.length || bytes.length + 4 > size)
        throw new Error(either('The watch refused the GPS data', 'La montre a refusé les données GPS'));
      watch.memory.write(base, new Uint8Array([...u32(bytes.length), ...bytes]));
      await kept(watch);
    },

    readRegion({ watch }, address, length) {
      expectGeneration(watch, false, 'readable memory');
      return bytesToBase64(watch.memory.read(address, length));
    },
    async writeRegion({ watch }, address, base64, length) {
      expectGeneration(watch, false, 'writable memory');
      const bytes = base64ToBytes(base64);
      const region = regionAround(watch.model, address, length);
      if (bytes.length !== length || !region) return false;
      watch.memory.write(address, bytes);
      await kept(watch, region);
      return true;
    },
    readMemoryMapRaw: ({ watch }) =>
      firstGeneration(watch) ? '' : bytesToBase64(encodeMemoryMap(watch.model)),
    readObjectRaw({ watch }, id) {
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
    async writeSettingsRaw({ watch }, base64) {
      expectGeneration(watch, false, 'settings object');
      const next = writtenSettings(watch.model, watch.settings, base64ToBytes(base64));
      if (!next) throw new Error(either('The watch refused the settings', 'La montre a refusé les réglages'));
      const changes = changedSettings(watch.model, watch.settings, next);
      watch.settings = next;
      await kept(watch, ...changes);
      return true;
    },
    readPersonalSettings({ watch }) {
      expectGeneration(watch, true, 'personal settings');
      return personalSettingsText(watch.settings);
    },
    async writePersonalSetting({ watch }, offset, width, value) {
      expectGeneration(watch, true, 'personal settings');
      const change = writePersonal(watch.settings, offset, width, value);
      if (change) await kept(watch, change);
      return change !== null;
    },

    readCustomModesRaw({ watch }) {
      const { base, size } = regionOf(watch, 'CustomModes');
      return bytesToBase64(watch.memory.read(base, size));
    },
    async writeCustomModesRaw({ watch }, base64) {
      const { base, size } = regionOf(watch, 'CustomModes');
      const image = base64ToBytes(base64);
      if (image.length !== size || image[0] !== 3 || image[1] !== 0) return false;
      watch.memory.write(base, image);
      await kept(watch, 'Sport modes');
      return true;
    },
    readLegacyRegion({ watch }, address, length) {
      expectGeneration(watch, true, 'such memory');
      return legacyRegionAt(address, length) ? bytesToBase64(watch.memory.read(address, length)) : '';
    },
    async writeLegacyRegion({ watch }, address, base64, value) {
      expectGeneration(watch, true, 'such memory');
      const bytes = base64ToBytes(base64);
      if (value !== LEGACY_WRITE || !legacyRegionAt(address, bytes.length)) return false;
      watch.memory.write(address, bytes);
      await kept(watch, address < LEGACY_ROUTES.base ? 'Sport modes' : 'Routes');
      return true;
    },

    readPoiListRaw({ watch }) {
      expectGeneration(watch, false, 'list of places');
      return bytesToBase64(watch.pois);
    },
    async setPoiList({ watch }, expectedBase64, nextBase64) {
      expectGeneration(watch, false, 'list of places');
      if (!sameBytes(base64ToBytes(expectedBase64), watch.pois)) {
        throw new CodedError(
          'POI_LIST_CHANGED',
          either('The POIs on the watch changed meanwhile', 'Les POI de la montre ont changé entre-temps'),
        );
      }
      const next = base64ToBytes(nextBase64);
      const count = countPois(next);
      if (count === null)
        throw new Error(either('The watch refused the list of POIs', 'La montre a refusé la liste des POI'));
      watch.pois = next;
      await kept(watch, 'Places');
      return count;
    },
    async addPoi({ watch }, name, latitude, longitude, type) {
      const full = new Error(
        either('The watch has no room for another POI', 'La montre n’a plus de place pour un autre POI'),
      );
      if (firstGeneration(watch)) {
        const made = legacyWaypoint(name, latitude, longitude, type, watchTime(watch));
        const list = new Uint8Array([...watch.waypoints, ...made]);
        if (!isWaypointList(list)) throw full;
        watch.waypoints = list;
      } else {
        if ((countPois(watch.pois) ?? 0) >= MOST_POIS) throw full;
        watch.pois = withPoi(watch.pois, name, latitude, longitude, type);
      }
      await kept(watch, 'Places');
    },
    readLegacyNav({ watch }) {
      expectGeneration(watch, true, 'such navigation');
      return legacyNavigation(watch.waypoints);
    },
    async writeLegacyWaypoints({ watch }, base64) {
      expectGeneration(watch, true, 'such navigation');
      const list = base64ToBytes(base64);
      if (!isWaypointList(list)) return -1;
      watch.waypoints = list;
      await kept(watch, 'Places');
      return list.length / 48;
    },
    async writeRoutes({ watch }, routes) {
      const [routeRegion, waypointRegion] = [regionOf(watch, 'Routes'), regionOf(watch, 'Waypoints')];
      if (!routesFit(routes))
        throw new Error(
          either(
            'The watch has no room for these routes',
            'La montre n’a pas assez de place pour ces itinéraires',
          ),
        );
      watch.memory.write(routeRegion.base, encodeRoutes(routes));
      watch.memory.write(waypointRegion.base, encodeWaypoints(routeWaypoints(routes)));
      await kept(watch, 'Routes');
    },
  };
}
