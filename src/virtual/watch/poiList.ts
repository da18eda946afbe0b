import { concat, le32 } from '../../base/bytes.ts';
import { e7, textZ } from './byteParts.ts';
import { decodeSbem, encodeSbem, entry } from './sbem.ts';

const POI = 85;
const LONGEST_NAME = 48;
export const MOST_POIS = 250;

/** Adds a place to the list. As on the watch, a name that is too long leaves an empty entry. */
export function withPoi(image: Uint8Array, name: string, latitude: number, longitude: number, type: number) {
  const payload = concat(
    textZ(name),
    textZ(''),
    textZ(''),
    [type, 0, 0, 0, 0],
    e7(latitude),
    e7(longitude),
    le32(0),
  );
  const fits = textZ(name).length <= LONGEST_NAME;
  return encodeSbem([...(decodeSbem(image) ?? []), fits ? entry(POI, payload) : entry(POI)]);
}

/** The number of places in the list, without empty entries. Null if the image isn't a list. */
export function countPois(image: Uint8Array): number | null {
  if (!image.length) return 0;
  const entries = decodeSbem(image);
  return entries?.filter(({ id, payload }) => id === POI && payload.length).length ?? null;
}
