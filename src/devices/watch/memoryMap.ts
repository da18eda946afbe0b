import { base64ToBytes, viewOf } from '../../base/bytes.ts';
import { readMemoryMapRaw } from './connector.ts';
import {
  AMBIT3_ROUTE_BASE,
  AMBIT3_ROUTE_REGION_SIZE,
  AMBIT3_WAYPOINT_BASE,
  AMBIT3_WAYPOINT_REGION_SIZE,
} from './navigationRegions.ts';
import { endOfText } from './watchText.ts';

/** Finds the named memory regions of a watch. Every call reads the map again and needs an open link. */

const REGION_NAMES = [
  'Waypoints',
  'Routes',
  'Rules',
  'GpsSGEE',
  'GlonassSGEE',
  'CustomModes',
  'TrainingProgram',
  'ExerciseLog',
  'EventLog',
  'BlePairingInfo',
  'Apps',
  'TrackLog',
] as const;

export type RegionName = (typeof REGION_NAMES)[number];

export interface MemoryRegion {
  base: number;
  size: number;
}

export type MemoryMap = Partial<Record<RegionName, MemoryRegion>>;

export interface NavBases {
  waypointBase: number;
  waypointSize: number;
  routeBase: number;
  routeSize: number;
}

/** Never rejects: a map that can't be read comes back empty. */
export const readMemoryMap = (): Promise<MemoryMap> => readMap().catch(() => ({}));

const readMap = async () => parseMemoryMap(base64ToBytes((await readMemoryMapRaw()) || ''));

export function parseMemoryMap(bytes: Uint8Array): MemoryMap {
  const map: MemoryMap = {};
  for (const name of REGION_NAMES) {
    const region = findRegion(bytes, name);
    if (region) map[name] = region;
  }
  return map;
}

/** A record holds the name, a second text, the base and the size. Each text ends with a zero byte. */
function findRegion(bytes: Uint8Array, name: string): MemoryRegion | null {
  const spelled = new TextEncoder().encode(`${name}\0`);
  for (let at = 0; at + spelled.length <= bytes.length; at++) {
    if (!spelled.every((byte, index) => bytes[at + index] === byte)) continue;
    const numbersAt = endOfText(bytes, at + spelled.length, bytes.length) + 1;
    if (numbersAt + 8 > bytes.length) return null;
    const view = viewOf(bytes);
    return { base: view.getUint32(numbersAt, true), size: view.getUint32(numbersAt + 4, true) };
  }
  return null;
}

/** Watches also list regions that they don't have. Those lack a base address or a size. */
export const existing = (region: MemoryRegion | undefined): MemoryRegion | null =>
  region && region.base !== 0xffffffff && region.size !== 0 ? region : null;

/**
 * Null on a watch without this region. Rejects when the map can't be read: that doesn't mean that the region is
 * missing.
 */
export const resolveRegion = async (name: RegionName): Promise<MemoryRegion | null> =>
  existing((await readMap())[name]);

export const readNavBases = async (): Promise<NavBases> => navBasesFrom(await readMemoryMap());

export function navBasesFrom({ Waypoints, Routes }: MemoryMap): NavBases {
  return {
    waypointBase: Waypoints?.base ?? AMBIT3_WAYPOINT_BASE,
    waypointSize: Waypoints?.size ?? AMBIT3_WAYPOINT_REGION_SIZE,
    routeBase: Routes?.base ?? AMBIT3_ROUTE_BASE,
    routeSize: Routes?.size ?? AMBIT3_ROUTE_REGION_SIZE,
  };
}
