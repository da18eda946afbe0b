import { CLIMBING_VERSION } from '../base/climbing.ts';
import { wholeNumber } from '../base/figures.ts';
import type { Place } from '../base/geodesy.ts';
import { evenly } from '../base/lists.ts';
import { isRecord } from '../phone/answers.ts';
import { documents } from '../phone/fileStore.ts';
import { phone } from '../phone/phone.ts';
import { inWorker } from './inWorker.ts';

/** The route library's index of its files. */

export interface RouteLibraryEntry {
  /** The time of saving and some random letters. The GPX file has the same name. */
  id: string;
  name: string;
  /** Milliseconds. */
  created: number;
  distanceMeters: number;
  ascentMeters: number;
  /** The `CLIMBING_VERSION` that measured the ascent; missing in entries from the first version of the app. */
  climbing?: number;
  /** Of the GPX text; no two entries share one. */
  hash: string;
  preview: Place[];
}

/** What the library needs to know about a new route. */
export interface RouteFigures {
  distanceM: number;
  ascentM: number;
  points: readonly Place[];
}

const FOLDER = `${documents}/route_library`;
const INDEX = `${FOLDER}/index.json`;
/** Left behind when the app ended while it wrote the index. */
const UNFINISHED = `${INDEX}.tmp`;
const DAMAGED = `${INDEX}.bad`;
const GPX = '.gpx';
const ID_LETTERS = 4;
const PREVIEW_POINTS = 120;

export const gpxPath = (id: string): string => `${FOLDER}/${id}${GPX}`;

export function newId(createdMs: number): string {
  const letters = Math.floor(Math.random() * 36 ** ID_LETTERS).toString(36);
  return createdMs.toString(36) + letters.padStart(ID_LETTERS, '0');
}

const createdOf = (id: string): number => Number.parseInt(id.slice(0, -ID_LETTERS), 36) || 0;

export const entryOf = (
  id: string,
  name: string,
  hash: string,
  { distanceM, ascentM, points }: RouteFigures,
): RouteLibraryEntry => ({
  id,
  name: name || 'Route',
  created: createdOf(id),
  distanceMeters: wholeNumber(distanceM),
  ascentMeters: wholeNumber(ascentM),
  climbing: CLIMBING_VERSION,
  hash,
  preview: evenly(points, PREVIEW_POINTS).map(({ lat, lon }) => ({ lat, lon })),
});

/** If the index can't be read, it is rebuilt from an unfinished one and from the files themselves. */
export async function readIndex(): Promise<RouteLibraryEntry[]> {
  const { files } = phone();
  const known = await indexAt(INDEX);
  if (known) return known;
  if (!(await files.exists(FOLDER))) return [];
  const unfinished = (await indexAt(UNFINISHED)) ?? [];
  const found = [...unfinished, ...(await entriesOfFiles(new Set(unfinished.map(({ id }) => id))))];
  if (await files.exists(INDEX)) {
    await files.remove(DAMAGED).catch(() => {});
    await files.move(INDEX, DAMAGED);
  }
  await writeIndex(found);
  await files.remove(UNFINISHED).catch(() => {});
  return found;
}

export const writeIndex = (entries: readonly RouteLibraryEntry[]): Promise<void> =>
  phone().files.writeText(INDEX, JSON.stringify(entries));

/** Null when it is missing or damaged. */
const indexAt = (path: string): Promise<RouteLibraryEntry[] | null> =>
  phone()
    .files.readText(path)
    .then(indexIn, () => null);

export function indexIn(text: string): RouteLibraryEntry[] | null {
  try {
    const index: unknown = JSON.parse(text);
    return Array.isArray(index) && index.every(isEntry) ? index : null;
  } catch {
    return null;
  }
}

const isEntry = (value: unknown): value is RouteLibraryEntry =>
  isRecord(value) &&
  typeof value.id === 'string' &&
  typeof value.name === 'string' &&
  typeof value.created === 'number' &&
  Array.isArray(value.preview);

/** Measures the ascent again for entries that an earlier version measured differently. */
export async function withCurrentAscent(entries: RouteLibraryEntry[]): Promise<RouteLibraryEntry[]> {
  const current: RouteLibraryEntry[] = [];
  for (const entry of entries) {
    current.push(entry.climbing === CLIMBING_VERSION ? entry : await measuredAgain(entry));
  }
  // A phone that is full still shows its routes.
  if (current.some((entry, i) => entry !== entries[i])) await writeIndex(current).catch(() => {});
  return current;
}

async function measuredAgain(entry: RouteLibraryEntry): Promise<RouteLibraryEntry> {
  try {
    const { ascentM } = await inWorker('openRoute', await phone().files.readBytes(gpxPath(entry.id)), '', 0);
    return { ...entry, ascentMeters: ascentM, climbing: CLIMBING_VERSION };
  } catch {
    return entry;
  }
}

async function entriesOfFiles(listed: ReadonlySet<string>): Promise<RouteLibraryEntry[]> {
  const entries: RouteLibraryEntry[] = [];
  for (const { name, path } of await phone().files.list(FOLDER)) {
    if (!name.endsWith(GPX)) continue;
    const id = name.slice(0, -GPX.length);
    if (listed.has(id)) continue;
    const file = await phone().files.readBytes(path);
    try {
      const route = await inWorker('openRoute', file, 'Route', createdOf(id));
      const { hash } = await inWorker('storedGpx', file);
      entries.push(entryOf(id, route.name, hash, route));
    } catch (error) {
      console.warn(`[routes] ${name} holds no route:`, error);
    }
  }
  return entries.sort((a, b) => a.created - b.created);
}
