import { base64ToBytes, bytesToBase64, sameBytes } from '../../base/bytes.ts';
import type { Both } from '../../base/defineTexts.ts';
import { either } from '../../base/language.ts';
import {
  readCustomModesRaw,
  readLegacyNav,
  readLegacyRegion,
  readPoiListRaw,
  readRegion,
  setPoiListRaw,
  writeCustomModesRaw,
  writeLegacyRegion,
  writeLegacyWaypoints,
  writeRegion,
} from './connector.ts';
import { encodeWaypoints, listedWaypoints } from './legacyPlaces.ts';

/** Something that a watch accepts only as a whole. Everything here needs an open link. */
interface WatchPart {
  /** The name that people know. */
  name: Both<string>;
  /** Reads `length` bytes of a region, starting at the address. Reads a list to its end. */
  read(address: number, length: number): Promise<Uint8Array>;
  /** False when the watch refuses. */
  write(image: Uint8Array, address: number, held: Uint8Array): Promise<boolean>;
  /** Whether the watch has kept what it accepted. Not everything comes back byte for byte. */
  isKept(held: Uint8Array, image: Uint8Array): boolean;
  /**
   * A list instead of a region: it is as long as what was written, and the watch's
   * owner may add to it while out and about.
   */
  isList?: boolean;
}

/** Rejects an answer that was cut short, because it could be mistaken for something else. */
async function whole(reading: Promise<string>, length: number): Promise<Uint8Array> {
  const bytes = base64ToBytes((await reading) || '');
  if (bytes.length >= length) return bytes.subarray(0, length);
  throw new Error(
    either(
      'The watch sent only part of its memory. Connect it again.',
      'La montre n’a envoyé qu’une partie de sa mémoire. Reconnectez-la.',
    ),
  );
}

const region: Omit<WatchPart, 'name'> = {
  read: (address, length) => whole(readRegion(address, length), length),
  write: (image, address) => writeRegion(address, bytesToBase64(image), image.length),
  isKept: sameBytes,
};

/** First-generation watches accept a write only with this value. */
const WRITE_VALUE = 0xffffffff;

const legacyRegion: Omit<WatchPart, 'name'> = {
  read: (address, length) => whole(readLegacyRegion(address, length), length),
  write: (image, address) => writeLegacyRegion(address, bytesToBase64(image), WRITE_VALUE),
  isKept: sameBytes,
};

/** Bytes, up to and including the number of routes. */
const ROUTES_HEAD = 6;

const ROUTE_NAME = ['routes', 'itinéraires'] as const;
const POI_NAME = ['POIs', 'POI'] as const;
const MODE_NAME = ['sport modes', 'modes sport'] as const;

/**
 * The keys also name the copies on the phone. The order is the one in which parts are restored: writing a new list of
 * places makes a watch lose its routes.
 */
export const watchParts = {
  LegacyPlaces: {
    name: POI_NAME,
    read: async () => encodeWaypoints(listedWaypoints(await readLegacyNav())),
    write: async (list) => (await writeLegacyWaypoints(bytesToBase64(list))) >= 0,
    isKept: (held, list) => held.length === list.length,
    isList: true,
  },
  LegacyRoutes: {
    ...legacyRegion,
    name: ROUTE_NAME,
    isKept: (held, image) => sameBytes(held.subarray(0, ROUTES_HEAD), image.subarray(0, ROUTES_HEAD)),
  },
  LegacySportModes: { ...legacyRegion, name: MODE_NAME },
  Waypoints: { ...region, name: ROUTE_NAME },
  Routes: { ...region, name: ROUTE_NAME },
  POIs: {
    name: POI_NAME,
    read: async () => base64ToBytes((await readPoiListRaw()) || ''),
    write: async (list, _, held) => {
      await setPoiListRaw(bytesToBase64(held), bytesToBase64(list));
      return true;
    },
    isKept: () => true,
    isList: true,
  },
  Apps: { ...region, name: ['apps and workouts', 'apps et séances'] },
  CustomModes: {
    name: MODE_NAME,
    read: async () => base64ToBytes(await readCustomModesRaw()),
    write: (image) => writeCustomModesRaw(bytesToBase64(image)),
    isKept: sameBytes,
  },
  TrainingProgram: { ...region, name: ['planned workouts', 'séances prévues'] },
} satisfies Record<string, WatchPart>;

export type PartName = keyof typeof watchParts;

export const watchPart = (name: PartName): WatchPart => watchParts[name];

/** A part that is about to be written. */
export interface PartWrite {
  part: PartName;
  address: number;
  before: Uint8Array;
  /** Written one after the other. */
  images: Uint8Array[];
}
