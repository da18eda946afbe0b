/*
 * Turns the base64 text of a watch's binary travel record into one plain history object. Decoding
 * finds the magic, then walks the entries after it in their stored order while readEntry fills the
 * same object step by step. Entries with a single value go through the VALUES table; places,
 * countries and sessions are lists with readers of their own. Order matters, because a country is
 * attached to the place read last.
 */
import { base64ToBytes, viewOf } from '../../base/bytes.ts';
import { endOfText, readWatchText } from '../../devices/watch/watchText.ts';
import { findMagic, type SbemEntry, sbemEntries } from '../../watchconfig/sbem.ts';

/** Where a Dedozev has been, how far it travelled, and its outings. */

export interface HistorySession {
  /** The start as the watch writes it. */
  when: string;
  durationSeconds: number;
  distanceMeters: number;
  /** Metres per second. */
  maxSpeed: number;
}

export interface VisitedPlace {
  lat: number;
  lon: number;
  /**
   * Null until a country entry follows the place.
   */
  country: string | null;
}

/**
 * Derived from the empty record, so a field added there joins this type and becomes a valid key
 * for VALUES.
 */
export type DeviceHistory = ReturnType<typeof emptyHistory>;

/** Null for an empty text and for data of another kind. */
export function decodeDeviceHistory(base64: string): DeviceHistory | null {
  const bytes = base64ToBytes(base64);
  const magicAt = findMagic(bytes);
  if (magicAt < 0) return null;
  const history = emptyHistory();
  for (const entry of sbemEntries(bytes, magicAt)) readEntry(history, bytes, entry);
  return history;
}

/** Saved archives contain this record unchanged, so its names and their order must stay. */
const emptyHistory = () => ({
  name: '',
  serial: '',
  citiesVisited: 0,
  countriesVisited: 0,
  hasLastKnownLocation: false,
  lastKnownLatitude: 0,
  lastKnownLongitude: 0,
  lastKnownCountry: '',
  lastKnownTime: '',
  travellingDays: 0,
  travelledDistanceMeters: 0,
  cumulatedDistanceMeters: 0,
  furthestFromHomeMeters: 0,
  sessions: [] as HistorySession[],
  visitedPlaces: [] as VisitedPlace[],
});

/** The entries that hold one value each, by their ids. */
const VALUES: Readonly<
  Record<number, readonly [key: keyof DeviceHistory, form: 'text' | 'Uint16' | 'Uint32']>
> = {
  84: ['name', 'text'],
  85: ['serial', 'text'],
  86: ['citiesVisited', 'Uint16'],
  87: ['countriesVisited', 'Uint16'],
  93: ['lastKnownTime', 'text'],
  94: ['travellingDays', 'Uint16'],
  95: ['travelledDistanceMeters', 'Uint32'],
  96: ['cumulatedDistanceMeters', 'Uint32'],
  97: ['furthestFromHomeMeters', 'Uint32'],
};

function readEntry(history: DeviceHistory, bytes: Uint8Array, { id, start, end }: SbemEntry): void {
  const view = viewOf(bytes);
  if (id === 91) readPlaces(history, view, start, end);
  if (id === 92) readCountries(history, bytes, start, end);
  if (id === 102) readSessions(history, bytes, start, end);
  // An id outside the table gives an empty array, so both names are undefined and the entry is
  // skipped. The three list ids leave here too.
  const [key, form] = VALUES[id] ?? [];
  if (!key || !form) return;
  // The form completes the name of the DataView method, so 'Uint16' calls getUint16. The last
  // argument makes it read little-endian.
  const value = form === 'text' ? readWatchText(bytes, start, end) : view[`get${form}`](start, true);
  Object.assign(history, { [key]: value });
}

const degrees = (radians: number) => (radians * 180) / Math.PI;

function readPlaces(history: DeviceHistory, view: DataView, start: number, end: number): void {
  // A place takes eight bytes: longitude first, then latitude, as floats in radians. A stored 0.5
  // becomes about 28.65 degrees. The last place read also stays as the last known location.
  for (let at = start; at < end; at += 8) {
    const lon = degrees(view.getFloat32(at, true));
    const lat = degrees(view.getFloat32(at + 4, true));
    history.hasLastKnownLocation = true;
    history.lastKnownLatitude = lat;
    history.lastKnownLongitude = lon;
    history.visitedPlaces.push({ lat, lon, country: null });
  }
}

/** A country belongs to the last place before it. */
function readCountries(history: DeviceHistory, bytes: Uint8Array, start: number, end: number): void {
  for (let at = start; at < end; ) {
    const textEnd = endOfText(bytes, at, end);
    const country = readWatchText(bytes, at, textEnd);
    history.lastKnownCountry = country;
    // Without a place so far, the country is kept only as the last known one.
    const place = history.visitedPlaces.at(-1);
    if (place) place.country = country;
    // Steps over the byte that ends the text, so that an empty text can't hold the loop in place.
    at = textEnd + 1;
  }
}

function readSessions(history: DeviceHistory, bytes: Uint8Array, start: number, end: number): void {
  const view = viewOf(bytes);
  for (let at = start; at < end; ) {
    const textEnd = endOfText(bytes, at, end);
    const numbersAt = textEnd < end ? textEnd + 1 : end;
    // Ten bytes follow the text: duration in tenths of a second, distance, then speed. A raw
    // duration of 36000 becomes 3600 s, and a raw speed of 3600 becomes 10 m/s.
    history.sessions.push({
      when: readWatchText(bytes, at, textEnd),
      durationSeconds: view.getUint32(numbersAt, true) / 10,
      distanceMeters: view.getUint32(numbersAt + 4, true),
      maxSpeed: view.getUint16(numbersAt + 8, true) / 360,
    });
    at = numbersAt + 10;
  }
}
