import { either, labelled } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { shared } from '../../base/runs.ts';
import { importFitFromPath } from '../../library/import/importActivity.ts';
import type { MtpFile } from '../../phone/modules/garminMtp.ts';
import { codeOf } from '../../phone/nativeModules.ts';
import { phone } from '../../phone/phone.ts';
import { preference, textList } from '../../phone/preferences.ts';
import { readGarminFile } from './readGarminFile.ts';

/** Garmin watches that hand over their files one by one. */

export type MtpFileEntry = MtpFile;

function mtp() {
  const module = phone().native.get('GarminMtp');
  if (!module) throw new Error('native-missing');
  return module;
}

async function mtpList(limit: number, missing = unreachable): Promise<MtpFileEntry[]> {
  try {
    return await mtp().list(limit);
  } catch (error) {
    if (codeOf(error) !== 'MTP_NOT_FOUND') throw error;
    throw new Error(missing());
  }
}

const unreachable = () =>
  either(
    'No Garmin watch found. Plug it in, and unlock it if it asks for that.',
    'Aucune montre Garmin trouvée. Branchez-la, et déverrouillez-la si elle le demande.',
  );
const unplugged = () =>
  either(
    'The watch was unplugged too early. Plug it in again to load the rest.',
    'La montre a été débranchée trop tôt. Rebranchez-la pour charger le reste.',
  );
const mtpCopy = async (handle: number, name: string): Promise<string> => mtp().copy(handle, name);
const mtpClose = async (): Promise<void> => mtp().close();

export interface WatchImportCounts {
  onWatch: number;
  imported: number;
  /** Already in the library. */
  exists: number;
  /** Deleted by the user earlier. */
  deleted: number;
  /** Too short to be an activity. */
  junk: number;
  /** Recorded without a single position, as in a pool. */
  trackless: number;
  failed: number;
  /** Read by an earlier import. */
  skipped: number;
}

/** How many names are remembered of files that are no longer on the watch. */
const SEEN_LIMIT = 500;
const seenNames = preference('garmin_mtp_seen_v2', textList, []);

export const forgetSeenFiles = (): Promise<void> => seenNames.clear();

/**
 * Imports the watch's files as activities: first the latest `limit`, then the older ones. Rejects only if the files
 * can't be listed, or if the watch is unplugged before the last one. A call during an import shares its result.
 */
export const importFromWatch = shared(
  async (
    limit: number = 10,
    onCounts: (counts: WatchImportCounts) => void = () => {},
  ): Promise<WatchImportCounts> => {
    const counts = {
      onWatch: 0,
      imported: 0,
      exists: 0,
      deleted: 0,
      junk: 0,
      trackless: 0,
      failed: 0,
      skipped: 0,
    };
    try {
      const seen = new Set(await seenNames.get());
      const handled = new Set<number>();
      let asked = Math.max(1, limit);
      let files = await mtpList(asked);
      for (;;) {
        counts.onWatch = files.length;
        for (const file of files.filter(({ handle }) => !handled.has(handle))) {
          handled.add(file.handle);
          counts[await importNewFile(file, seen)]++;
          onCounts({ ...counts });
        }
        if (files.length < asked) break;
        asked *= 2;
        files = await mtpList(asked, unplugged);
      }
      const onWatch = new Set(files.map(({ name }) => name));
      await seenNames
        .change((names) => [
          ...names.filter((name) => !onWatch.has(name)).slice(-SEEN_LIMIT),
          ...names.filter((name) => onWatch.has(name)),
        ])
        .catch(() => {});
      return counts;
    } finally {
      await mtpClose().catch(() => {});
    }
  },
);

type Outcome = Exclude<keyof WatchImportCounts, 'onWatch'>;

/** Files that can't be read are tried again by the next import. */
async function importNewFile(file: MtpFileEntry, seen: Set<string>): Promise<Outcome> {
  if (seen.has(file.name)) return 'skipped';
  let outcome: Outcome;
  try {
    outcome = await importFile(file);
  } catch {
    // A pulled cable must not count as a file that can't be read.
    await mtpList(1, unplugged);
    return 'failed';
  }
  seen.add(file.name);
  await seenNames.change((names) => [...names, file.name]).catch(() => {});
  return outcome;
}

async function importFile({ handle, name }: MtpFileEntry): Promise<Outcome> {
  const copy = await mtpCopy(handle, name);
  const { files } = phone();
  try {
    const { status } = await importFitFromPath(copy);
    return status === 'beside' ? 'exists' : status;
  } catch (error) {
    const track = await readGarminFile('fitTrack', await files.readBytes(copy)).catch(() => '');
    if (track === null) return 'trackless';
    throw error;
  } finally {
    // The library deletes only the files that it has taken.
    await files.remove(copy).catch(() => {});
  }
}

/** The results so far, as text. */
export function importProgress(counts: WatchImportCounts): string {
  const parts: [count: number, english: string, french: string][] = [
    [counts.imported, 'added', 'ajoutée'],
    [counts.exists, 'already here', 'déjà présente'],
    [counts.skipped, 'read before', 'déjà lue'],
    [counts.deleted, 'deleted before', 'supprimée avant|supprimées avant'],
    [counts.junk, 'too short', 'trop courte'],
    [counts.trackless, 'without a GPS track', 'sans trace GPS|sans trace GPS'],
    [counts.failed, 'unreadable', 'illisible'],
  ];
  return parts
    .filter(([count], at) => at < 2 || count)
    .map(([count, english, french]) => counted(count, `${english}|${english}`, french))
    .join(', ');
}

export function importSummary(counts: WatchImportCounts): string {
  const onWatch = counted(
    counts.onWatch,
    'activity on the watch|activities on the watch',
    'activité sur la montre|activités sur la montre',
  );
  return `${labelled(onWatch, importProgress(counts))}.`;
}
