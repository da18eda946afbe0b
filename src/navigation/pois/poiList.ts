import { t } from '../../app/texts/texts.ts';
import { viewOf } from '../../base/bytes.ts';
import { endOfText, readWatchText } from '../../devices/watch/watchText.ts';
import { encodeEntry, SBEM_MAGIC, sbemEntries } from '../../watchconfig/sbem.ts';
import type { WatchPoi } from '../cachedPois.ts';

/** The watch's list of places: a header, then an entry for each. */

/** Ends with the container's magic. */
const HEADER_LENGTH = 14;
const POI_ID = 85;
/** The bytes between the texts and the coordinates. */
const UNREAD_LENGTH = 5;

export interface PoiListEntry {
  /** Offsets of the payload in the image. */
  start: number;
  end: number;
  /** Null when the payload is too short for one. */
  poi: WatchPoi | null;
}

export const poiEntries = (image: Uint8Array): PoiListEntry[] =>
  sbemEntries(image, HEADER_LENGTH - SBEM_MAGIC.length)
    .filter(({ id }) => id === POI_ID)
    .map(({ start, end }) => ({ start, end, poi: readPoi(image, start, end) }));

function readPoi(image: Uint8Array, start: number, end: number): WatchPoi | null {
  const nameEnd = endOfText(image, start, end);
  // Two more texts follow.
  const textsEnd = endOfText(image, endOfText(image, nameEnd + 1, end) + 1, end);
  const at = textsEnd + 1 + UNREAD_LENGTH;
  if (at + 8 > end) return null;
  const view = viewOf(image);
  return {
    name: readWatchText(image, start, nameEnd) || 'POI',
    lat: view.getInt32(at, true) / 1e7,
    lon: view.getInt32(at + 4, true) / 1e7,
  };
}

/** The watch stores an empty entry when a name is too long for it. */
export const isEmptyEntry = ({ start, end }: PoiListEntry): boolean => start === end;

/** All entries except the empty ones and those of the given places. */
export function poisToKeep(entries: readonly PoiListEntry[], removed: readonly WatchPoi[]) {
  const chosen = new Set<PoiListEntry>();
  for (const poi of removed) {
    const entry = entries.find((one) => !chosen.has(one) && one.poi && isSame(one.poi, poi));
    if (!entry) throw new Error(t.poiRemoveNotFound(poi.name));
    chosen.add(entry);
  }
  return {
    keep: entries.filter((entry) => !chosen.has(entry) && !isEmptyEntry(entry)),
    empty: entries.filter(isEmptyEntry).length,
  };
}

const isSame = (a: WatchPoi, b: WatchPoi): boolean => a.name === b.name && a.lat === b.lat && a.lon === b.lon;

/** A list without places doesn't have a header either. */
export function buildPoiList(image: Uint8Array, keep: readonly PoiListEntry[]): Uint8Array {
  if (!keep.length) return new Uint8Array();
  const parts = [
    image.subarray(0, HEADER_LENGTH),
    ...keep.map(({ start, end }) => encodeEntry(POI_ID, image.subarray(start, end))),
  ];
  return new Uint8Array(parts.flatMap((part) => [...part]));
}
