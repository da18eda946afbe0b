import { base64ToBytes, bytesToBase64, sameBytes } from '../../base/bytes.ts';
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

/** Something that a watch takes only as a whole; on a link that is open. */
interface WatchPart {
  /** Of a region, so many bytes from the address on; a list is read to its end. */
  read(address: number, length: number): Promise<Uint8Array>;
  /** False when the watch refuses. */
  write(image: Uint8Array, address: number, held: Uint8Array): Promise<boolean>;
  /** Whether the watch has what it took: not all of it comes back byte for byte. */
  isKept(held: Uint8Array, image: Uint8Array): boolean;
  /** The watch's owner adds to it on the way: that must not be lost. */
  isChangedByHand?: boolean;
}

/** What is cut short would pass for something else. */
async function whole(reading: Promise<string>, length: number): Promise<Uint8Array> {
  const bytes = base64ToBytes((await reading) || '');
  if (bytes.length >= length) return bytes.subarray(0, length);
  throw new Error(
    either(
      'The watch gave only a part of its memory. Connect it again.',
      'La montre n’a donné qu’une partie de sa mémoire. Reconnectez-la.',
    ),
  );
}

const region: WatchPart = {
  read: (address, length) => whole(readRegion(address, length), length),
  write: (image, address) => writeRegion(address, bytesToBase64(image), image.length),
  isKept: sameBytes,
};

/** The first generation takes a write only with this value. */
const WRITE_VALUE = 0xffffffff;

const legacyRegion: WatchPart = {
  read: (address, length) => whole(readLegacyRegion(address, length), length),
  write: (image, address) => writeLegacyRegion(address, bytesToBase64(image), WRITE_VALUE),
  isKept: sameBytes,
};

/** Up to the number of routes. */
const ROUTES_HEAD = 6;

/** By the names of their copies on the phone, in the order in which they are put back: a new list of places costs a watch its routes. */
export const watchParts = {
  LegacyPlaces: {
    read: async () => encodeWaypoints(listedWaypoints(await readLegacyNav())),
    write: async (list) => (await writeLegacyWaypoints(bytesToBase64(list))) >= 0,
    isKept: (held, list) => held.length === list.length,
    isChangedByHand: true,
  },
  LegacyRoutes: {
    ...legacyRegion,
    isKept: (held, image) => sameBytes(held.subarray(0, ROUTES_HEAD), image.subarray(0, ROUTES_HEAD)),
  },
  LegacySportModes: legacyRegion,
  Waypoints: region,
  Routes: region,
  POIs: {
    read: async () => base64ToBytes((await readPoiListRaw()) || ''),
    write: async (list, _, held) => {
      await setPoiListRaw(bytesToBase64(held), bytesToBase64(list));
      return true;
    },
    isKept: () => true,
    isChangedByHand: true,
  },
  Apps: region,
  CustomModes: {
    read: async () => base64ToBytes(await readCustomModesRaw()),
    write: (image) => writeCustomModesRaw(bytesToBase64(image)),
    isKept: sameBytes,
  },
  TrainingProgram: region,
} satisfies Record<string, WatchPart>;

export type PartName = keyof typeof watchParts;

export const watchPart = (name: PartName): WatchPart => watchParts[name];
