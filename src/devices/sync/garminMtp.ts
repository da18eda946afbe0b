import { either } from '../../base/language.ts';
import { shared } from '../../base/runs.ts';
import { type FileImportResult, importFitFromPath } from '../../library/import/importActivity.ts';
import { dropImportedTwins } from '../../library/import/importedTwins.ts';
import type { MtpFile } from '../../phone/modules/garminMtp.ts';
import { codeOf } from '../../phone/nativeModules.ts';
import { phone } from '../../phone/phone.ts';
import { preference, textList } from '../../phone/preferences.ts';

/** Garmin watches that hand over their files one by one. */

export type MtpFileEntry = MtpFile;

function mtp() {
  const module = phone().native.get('GarminMtp');
  if (!module) throw new Error('native-missing');
  return module;
}

async function mtpList(limit: number): Promise<MtpFileEntry[]> {
  try {
    return await mtp().list(limit);
  } catch (error) {
    if (codeOf(error) !== 'MTP_NOT_FOUND') throw error;
    throw new Error(either('No Garmin watch is plugged in.', 'Aucune montre Garmin n’est branchée.'));
  }
}
const mtpCopy = async (handle: number, name: string): Promise<string> => mtp().copy(handle, name);
const mtpClose = async (): Promise<void> => mtp().close();

export interface WatchImportCounts {
  onWatch: number;
  imported: number;
  /** In the library already. */
  exists: number;
  /** Deleted by the user before. */
  deleted: number;
  failed: number;
  /** Brought by an earlier import. */
  skipped: number;
}

const SEEN_LIMIT = 500;
const seenNames = preference('garmin_mtp_seen_v1', textList, []);

/**
 * Makes activities of the watch's latest files. Fails only when they can't be listed, or when the watch is gone
 * before the last one. Whoever asks meanwhile gets the same outcome.
 */
export const importFromWatch = shared(async (limit: number = 10): Promise<WatchImportCounts> => {
  const counts = { onWatch: 0, imported: 0, exists: 0, deleted: 0, failed: 0, skipped: 0 };
  try {
    const files = await mtpList(limit);
    counts.onWatch = files.length;
    const seen = new Set(await seenNames.get());
    for (const file of files) {
      if (seen.has(file.name)) {
        counts.skipped++;
        continue;
      }
      try {
        counts[await importFile(file)]++;
      } catch {
        counts.failed++;
        // A pulled cable must not pass for files that can't be read.
        await mtpList(1);
        continue;
      }
      seen.add(file.name);
      await seenNames.change((names) => [...names, file.name].slice(-SEEN_LIMIT)).catch(() => {});
    }
    return counts;
  } finally {
    await mtpClose().catch(() => {});
    if (counts.imported > 0) await dropImportedTwins();
  }
});

async function importFile({ handle, name }: MtpFileEntry): Promise<FileImportResult['status']> {
  const copy = await mtpCopy(handle, name);
  try {
    return (await importFitFromPath(copy)).status;
  } finally {
    // The library removes only what it takes.
    await phone()
      .files.remove(copy)
      .catch(() => {});
  }
}

export function importSummary({
  onWatch,
  imported,
  exists,
  skipped,
  deleted,
  failed,
}: WatchImportCounts): string {
  const rest = [
    skipped && either(`, ${skipped} read before`, `, ${skipped} déjà lue(s)`),
    deleted && either(`, ${deleted} deleted before`, `, ${deleted} supprimée(s) avant`),
    failed && either(`, ${failed} unreadable`, `, ${failed} illisible(s)`),
  ];
  return either(
    `Recent activities on the watch: ${onWatch}. Added: ${imported}, already here: ${exists}${rest.filter(Boolean).join('')}.`,
    `${onWatch} activité(s) récente(s) sur la montre : ${imported} ajoutée(s), ${exists} déjà présente(s)${rest.filter(Boolean).join('')}.`,
  );
}
