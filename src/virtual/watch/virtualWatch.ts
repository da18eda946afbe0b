/*
 * Creates the watch's whole state, adds activities to it, and turns it into text and back. A new
 * watch gets its settings, modes, places and routes according to its generation, and then its
 * earlier activities one by one through storeLog. Activities recorded later take the same path,
 * which keeps the list of logs and a Dedozev's track memory in step. Model, memory and byte arrays
 * need a form of their own in the saved text, while the other fields pass through as they are.
 */
import { base64ToBytes, bytesToBase64 } from '../../base/bytes.ts';
import { DAY_MS } from '../../base/calendarDays.ts';
import type { DeviceInfo } from '../../phone/modules/ambitUsb.ts';
import { phone } from '../../phone/phone.ts';
import type { SportKind } from '../generator/activities.ts';
import { courseLine } from '../generator/onCourse.ts';
import { encodeLegacyRoute } from './legacyRoutes.ts';
import { legacyWaypoint } from './legacyWaypoints.ts';
import { createMemory, type FlatMemory } from './memory.ts';
import {
  type Codename,
  DEDOZEV_TRACK,
  LEGACY_ROUTES,
  LEGACY_SPORT_MODES,
  ROUTES,
  WAYPOINTS,
  type WatchModel,
  watchModels,
} from './models.ts';
import { encodeRoutes, encodeWaypoints } from './navigationMemory.ts';
import { initialPersonalSettings } from './personalSettings.ts';
import { withPoi } from './poiList.ts';
import { initialSettings } from './settingsObject.ts';
import { encodeLegacySportModes, encodeSportModes } from './sportModeRegion.ts';
import { trackRecords } from './travelHistory.ts';
import { earlierLogs, newLog, type WatchLog } from './watchLogs.ts';

/** A watch with everything that it remembers. */
export interface VirtualWatch {
  readonly model: WatchModel;
  readonly serial: string;
  /** Its Bluetooth address. */
  readonly address: string;
  readonly memory: FlatMemory;
  /** When the watch was first worn. */
  readonly bornMs: number;
  fwVersion: string;
  inBootloader: boolean;
  battery: number;
  /** How far the watch's clock is off. */
  clockOffMs: number;
  bonded: boolean;
  logs: WatchLog[];
  /** The app's last changes, newest first. */
  changes: string[];
  /** The settings object, or the settings block of a first-generation watch. */
  settings: Uint8Array;
  pois: Uint8Array;
  /** Only on first-generation watches. */
  waypoints: Uint8Array;
  /** The offset of the next track record from the start of the region. */
  trackEnd: number;
  /** Called after each change. */
  onChange: (() => Promise<void> | void) | null;
}

export interface WatchOptions {
  serial?: string;
  /** The activities already on the watch. By default, those that are usual for the model. */
  logs?: WatchLog[];
}

/**
 * Counts the watches created without a serial number of their own, which gives each a different
 * one. The count starts again when the module is loaded anew.
 */
let made = 0;

/** Creates a watch that has been worn for a while. */
export function createVirtualWatch(codename: Codename = 'Emu', options: WatchOptions = {}): VirtualWatch {
  const model = watchModels[codename];
  const nowMs = phone().clock.now();
  // The first watch without a given serial number gets the product ID, an A and 00000001.
  const serial = options.serial ?? `${model.productId}A${String(++made).padStart(8, '0')}`;
  const bornMs = nowMs - 200 * DAY_MS;
  const watch: VirtualWatch = {
    model,
    serial,
    address: addressOf(serial),
    memory: createMemory(),
    bornMs,
    fwVersion: model.fwVersion,
    inBootloader: false,
    battery: 76,
    clockOffMs: -134000,
    bonded: false,
    logs: [],
    changes: [],
    settings: model.generation === 'first' ? initialPersonalSettings() : initialSettings(model),
    pois: new Uint8Array(),
    waypoints: new Uint8Array(),
    trackEnd: 1,
    onChange: null,
  };
  // The generations keep navigation in different places: the first has its route at a fixed
  // address and its waypoints in a list, and a Dedozev gets neither places nor a route here.
  if (model.generation === 'first') {
    watch.memory.write(LEGACY_SPORT_MODES.base, encodeLegacySportModes(model));
    watch.memory.write(
      LEGACY_ROUTES.base,
      encodeLegacyRoute('To the cove', courseLine('hike', 3, 2600, 50), 2600),
    );
    watch.waypoints = legacyWaypoint('Home', 45.899, 6.129, 17, bornMs);
  } else if (model.generation !== 'dedozev') {
    watch.pois = withPoi(watch.pois, 'Home', 45.899, 6.129, 17);
    watch.pois = withPoi(watch.pois, 'Harbour', 47.4842, -3.1202, 12);
    writeFirstRoute(watch);
  }
  if (model.regions.CustomModes) {
    watch.memory.write(model.regions.CustomModes.base, encodeSportModes(model, bornMs));
  }
  // Has to come after the watch is built, because storeLog uses its memory and trackEnd. An empty
  // list in the options gives a watch without activities, as only a missing list falls back to the
  // earlier ones.
  for (const log of options.logs ?? earlierLogs(model.sports, serial, nowMs)) storeLog(watch, log);
  return watch;
}

/**
 * Writes the codes of the last six characters in hexadecimal, so the same serial number gives the
 * same address: 000001 becomes 30:30:30:30:30:31.
 */
const addressOf = (serial: string) =>
  [...serial.padStart(6, '0').slice(-6)]
    .map((sign) => sign.charCodeAt(0).toString(16).padStart(2, '0').toUpperCase())
    .join(':');

/**
 * Writes the route and its waypoint to two separate regions. The waypoint refers to the route by
 * name, so both take it from the same object.
 */
function writeFirstRoute({ memory, bornMs }: VirtualWatch): void {
  const points = courseLine('run', 1, 6000, 100).map(({ latitude, longitude, altitude }) => ({
    lat: latitude,
    lon: longitude,
    alt: altitude,
  }));
  const [start] = points;
  const route = {
    name: 'Seafront',
    points,
    waypoints: [{ lat: start!.lat, lon: start!.lon, name: 'Start', pointIndex: 0 }],
    distanceM: 6000,
    ascentM: 12,
    descentM: 11,
    timestampSec: Math.floor(bornMs / 1000),
  };
  memory.write(ROUTES.base, encodeRoutes([route]));
  memory.write(
    WAYPOINTS.base,
    encodeWaypoints([
      { name: 'Start', routeName: route.name, latitude: start!.lat, longitude: start!.lon, rank: 0 },
    ]),
  );
}

function storeLog(watch: VirtualWatch, log: WatchLog): void {
  watch.logs.push(log);
  if (watch.model.generation !== 'dedozev') return;
  const records = trackRecords(log);
  // When the region is full, the oldest records are overwritten.
  if (watch.trackEnd + records.length > DEDOZEV_TRACK.size) watch.trackEnd = 1;
  // An outing's records stay in one piece: if they don't fit in what is left of the region,
  // writing starts again at offset 1 rather than splitting them.
  watch.memory.write(DEDOZEV_TRACK.base + watch.trackEnd, records);
  watch.trackEnd += records.length;
}

/** Records a new activity that has just ended. */
export async function recordActivity(watch: VirtualWatch, sport: SportKind): Promise<WatchLog> {
  // The number of logs gives the seed, so successive activities differ. The existing logs are
  // passed along so that the new one is moved to an earlier time if it would overlap with them.
  const log = newLog(sport, watch.logs.length + 1, watchTime(watch), watch.logs);
  storeLog(watch, log);
  // Called once the log is stored, so a listener that saves the watch includes it.
  await watch.onChange?.();
  return log;
}

/**
 * The time by the watch's own clock. With an offset of -134000, it is 134 seconds behind the
 * phone.
 */
export const watchTime = ({ clockOffMs }: VirtualWatch): number => phone().clock.now() + clockOffMs;

export function deviceInfo({ model, serial, fwVersion, inBootloader, battery }: VirtualWatch): DeviceInfo {
  const { name, codename, hwVersion } = model;
  // In the bootloader, the watch reports BSL in place of its codename, while the name and the
  // versions stay the same.
  return { name, model: inBootloader ? 'BSL' : codename, serial, fwVersion, hwVersion, battery };
}

/** Everything that survives a reload, as text. */
export function watchToText(watch: VirtualWatch): string {
  // Takes out what JSON can't carry as it is. A field added to VirtualWatch lands in rest and is
  // saved as plain JSON, so one with bytes or functions needs its own handling here and in
  // watchFromText.
  const { model, memory, settings, pois, waypoints, onChange, ...rest } = watch;
  return JSON.stringify({
    ...rest,
    codename: model.codename,
    settings: bytesToBase64(settings),
    pois: bytesToBase64(pois),
    waypoints: bytesToBase64(waypoints),
    pages: memory.pages(),
  });
}

export function watchFromText(text: string): VirtualWatch {
  const { codename, pages, ...kept } = JSON.parse(text);
  // The order matters. A saved list of changes replaces the empty one, and the lines after kept
  // replace its base64 texts with bytes; placed before it, they would be overwritten by the texts.
  return {
    changes: [],
    ...kept,
    model: watchModels[codename as Codename],
    memory: createMemory(pages),
    settings: base64ToBytes(kept.settings),
    pois: base64ToBytes(kept.pois),
    waypoints: base64ToBytes(kept.waypoints),
    onChange: null,
  };
}
