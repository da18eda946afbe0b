import { messageOf } from '../../app/errors.ts';
import { base64ToBytes } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { addTo } from '../../base/lists.ts';
import { addRecording, isLost, isNewInList } from '../../library/import/addRecording.ts';
import {
  activityFileVersion,
  type GarminVolume,
  listActivityFiles,
  readActivityFile,
} from '../garmin/garminStorage.ts';
import { ownNames } from '../garmin/ownNames.ts';
import { foldedName, type Stretch } from '../garmin/recordedTracks.ts';
import { type CutPart, type LoggedOuting, outingGpx, outingsOf, type Part } from './garminLog.ts';
import { type LastRead, openLastRead } from './lastRead.ts';
import { readGarminFile } from './readGarminFile.ts';

/** The results so far, for the files of all devices. */
export interface Tally {
  current: number;
  total: number;
  newCount: number;
  /** Recordings without a single position. */
  trackless: number;
  unreadable: number;
}

interface Reading {
  volume: GarminVolume;
  tally: Tally;
  /** Reports each change to the tally. */
  report(): void;
}

/** The sport for outings from the log. FIT files name their own. */
const SPORT = 'Hiking';

/** Reads everything that a device has recorded. Throws if the device is gone, or if the phone can't store anything. */
export async function readDevice(reading: Reading): Promise<void> {
  const { volume, tally, report } = reading;
  const names = await listActivityFiles(volume.volumeIndex).catch((error) => {
    throw new Error(
      messageOf(error) || either('The activities couldn’t be read', 'Les activités n’ont pas pu être lues'),
    );
  });
  const fits = names.filter((name) => /\.fit$/i.test(name));
  const logs = names.filter((name) => /\.gpx$/i.test(name));
  tally.total += fits.length + logs.length;
  report();
  const lastRead = await openLastRead(volume.model);
  let isAll = false;
  try {
    const activities = await readFits(reading, fits, lastRead);
    await readLogs(reading, logs, activities, lastRead);
    isAll = true;
  } finally {
    await lastRead.keep(isAll);
  }
}

/** Reads FIT files, except unchanged ones that it has read before. Returns when the activities were recorded. */
async function readFits(reading: Reading, names: readonly string[], lastRead: LastRead): Promise<Stretch[]> {
  const { volume, tally, report } = reading;
  const outings: Stretch[] = [];
  for (const name of names) {
    const version = await activityFileVersion(volume.volumeIndex, name).catch(() => null);
    let outing = lastRead.unchanged(name, version);
    if (outing === undefined || (outing && (await isLost(outing)))) {
      outing = await readFit(reading, name);
      if (outing !== undefined) lastRead.add(name, version, outing);
    }
    if (outing) outings.push(outing);
    else if (outing === null) tally.trackless++;
    tally.current++;
    report();
  }
  return outings;
}

/** Null for a recording without positions; undefined for a file that can't be read. */
async function readFit(reading: Reading, name: string): Promise<Stretch | null | undefined> {
  const found = await readFile(reading, name, async (base64) => {
    const fit = base64ToBytes(base64);
    return { fit, track: await readGarminFile('fitTrack', fit, reading.volume.model) };
  });
  if (!found?.track) return found?.track;
  const { gpx, ...outing } = found.track;
  await store(reading, name, outing.startMs, gpx, found.fit);
  return outing;
}

/** The device may start its log this much before the activity, and end it as much later. */
const EDGE_MS = 300_000;

/** Reads the outings in the device's log, except those that it also recorded as an activity: that has more data. */
async function readLogs(
  reading: Reading,
  names: readonly string[],
  activities: readonly Stretch[],
  lastRead: LastRead,
): Promise<void> {
  const makers = await ownNames(reading.volume);
  const stretches = await readStretches(reading, names, makers);
  const wanted: LoggedOuting[] = [];
  for (const outing of outingsOf(stretches)) {
    const isRecorded = activities.some(
      ({ startMs, endMs }) => startMs - EDGE_MS <= outing.startMs && outing.endMs <= endMs + EDGE_MS,
    );
    const known = lastRead.unchanged(nameOf(outing), String(outing.endMs));
    if (!isRecorded && (!known || (await isLost(known)))) wanted.push(outing);
  }
  const cut = await readParts(
    reading,
    wanted.flatMap(({ parts }) => parts),
    makers,
  );
  for (const { parts, ...outing } of wanted) {
    const found = parts.flatMap(({ startMs }) => cut.get(startMs) ?? []);
    if (found.length < parts.length) continue;
    await store(reading, parts[0]!.fileName, outing.startMs, outingGpx(reading.volume.model, SPORT, found));
    lastRead.add(nameOf(outing), String(outing.endMs), outing);
    reading.report();
  }
}

const nameOf = ({ startMs }: Stretch) => new Date(startMs).toISOString();

async function readStretches(reading: Reading, names: readonly string[], makers: readonly string[]) {
  const stretches: (Stretch & { fileName: string })[] = [];
  for (const fileName of names) {
    const found = await readFile(reading, fileName, (gpx) => readGarminFile('stretchesIn', gpx, makers));
    for (const stretch of found ?? []) stretches.push({ ...stretch, fileName });
    reading.tally.current++;
    reading.report();
  }
  return stretches;
}

/** The parts by their start. */
async function readParts(reading: Reading, parts: readonly Part[], makers: readonly string[]) {
  const byFile = new Map<string, Part[]>();
  for (const part of parts) addTo(byFile, part.fileName, part);
  const cut = new Map<number, CutPart>();
  for (const [fileName, wanted] of byFile) {
    const found = await readFile(reading, fileName, (gpx) => readGarminFile('cutOut', gpx, makers, wanted));
    for (const part of found ?? []) cut.set(part.startMs, part);
  }
  return cut;
}

/**
 * Null for a file that can't be read. Throws if the cable was pulled, so that the remaining files don't count as
 * unreadable.
 */
async function readFile<T>(
  { volume: { volumeIndex }, tally }: Reading,
  name: string,
  use: (content: string) => Promise<T>,
): Promise<T | null> {
  try {
    return await use(await readActivityFile(volumeIndex, name));
  } catch (error) {
    await listActivityFiles(volumeIndex).catch(() => {
      throw error;
    });
    tally.unreadable++;
    return null;
  }
}

async function store(
  { volume, tally }: Reading,
  name: string,
  startMs: number,
  gpx: string,
  fit?: Uint8Array,
): Promise<void> {
  const id = `garmin_${foldedName(volume.model || 'garmin')}_${new Date(startMs).toISOString().replace(/\D/g, '')}`;
  try {
    const { outcome } = await addRecording({ id, gpx, fit });
    if (isNewInList(outcome)) tally.newCount++;
  } catch (error) {
    // The phone is full, so the next recording couldn't be stored either.
    const reason = messageOf(error);
    throw new Error(
      either(`${name} could not be stored: ${reason}`, `${name} n’a pas pu être enregistré : ${reason}`),
    );
  }
}
