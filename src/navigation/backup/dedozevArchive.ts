/*
 * Copies a watch's travel history and GPS track log into files that share one prefix, and lists
 * the archives made so. Creating one runs as a linked job that saves the history first and then
 * the track. Either part alone is enough for an archive; it fails with a message when both are
 * absent.
 */
import { either } from '../../base/language.ts';
import { readDeviceHistoryRaw, readRegion } from '../../devices/watch/connector.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { phone } from '../../phone/phone.ts';
import { DEDOZEV_TRACKLOG_BASE, DEDOZEV_TRACKLOG_SIZE, decodeTrackLogToGpx } from '../dedozev/trackLog.ts';
import { decodeDeviceHistory } from '../dedozev/travelHistory.ts';
import { backupPath, backupsFolderPath, backupsWith, newPrefix } from './backupFiles.ts';

/** Where a Dedozev has been: the only data on it that can't be replaced. */

const HISTORY = 'dedozev-history.json';
const TRACK = 'dedozev-track.gpx';

export interface DedozevArchiveEntry {
  prefix: string;
  createdAt: number;
  hasHistory: boolean;
  hasTrack: boolean;
}

export interface DedozevArchive {
  prefix: string;
  historySaved: boolean;
  trackPoints: number;
  /** The folder with the archives. */
  path: string;
}

export const historyPath = (prefix: string): string => backupPath(prefix, HISTORY);
export const trackPath = (prefix: string): string => backupPath(prefix, TRACK);

export const createDedozevArchive = (): Promise<DedozevArchive> => linkedJob(archiveNow);

/** Needs an open link. */
export async function archiveNow(): Promise<DedozevArchive> {
  const prefix = await newPrefix();
  // A history that can't be read or written counts as not saved, so the track still gets its turn.
  // A failed read of the track log, by contrast, ends the whole call.
  const historySaved = await saveHistory(prefix).catch(() => false);
  const gpx = decodeTrackLogToGpx(await readRegion(DEDOZEV_TRACKLOG_BASE, DEDOZEV_TRACKLOG_SIZE));
  if (gpx) await phone().files.writeText(trackPath(prefix), gpx);
  // Splitting gives one piece more than there are points: a text with 3 points falls into 4
  // pieces. Without a track, the empty text is one piece, which makes 0.
  const trackPoints = (gpx ?? '').split('<trkpt').length - 1;
  if (!historySaved && !trackPoints) {
    throw new Error(
      either(
        'This watch had no travel history or GPS track to archive.',
        'Cette montre n’avait ni historique de voyage ni trace GPS à archiver.',
      ),
    );
  }
  return { prefix, historySaved, trackPoints, path: backupsFolderPath() };
}

/**
 * Returns false without writing a file when nothing can be decoded, so listed archives don't show
 * a history they lack.
 */
async function saveHistory(prefix: string): Promise<boolean> {
  const history = decodeDeviceHistory(await readDeviceHistoryRaw());
  if (!history) return false;
  await phone().files.writeText(historyPath(prefix), JSON.stringify(history, null, 2));
  return true;
}

/** Newest first. */
export const listDedozevArchives = async (): Promise<DedozevArchiveEntry[]> =>
  (await backupsWith([HISTORY, TRACK])).map(({ prefix, createdAt, endings }) => ({
    prefix,
    createdAt,
    hasHistory: endings.includes(HISTORY),
    hasTrack: endings.includes(TRACK),
  }));
