import { documents } from '../../phone/fileStore.ts';
import { phone } from '../../phone/phone.ts';

/** Copies of what a watch held before something was written over it, sorted by kind and watch. */

/** The number of copies kept for each kind and watch. */
export const KEEP = 30;

export const BACKUPS_DIR = `${documents}/backups`;

const now = () => new Date(phone().clock.now());

const folderOf = (kind: string, serial: string) =>
  `${BACKUPS_DIR}/${kind}/${(serial || 'unknown').replace(/[^A-Za-z0-9_-]/g, '_')}`;

const fileNameAt = (kind: string, when: Date) =>
  `${kind}_pre_${when.toISOString().replace(/[-:.]/g, '')}.bin`;

export const watchBackupPath = (kind: string, serial: string, when: Date): string =>
  `${folderOf(kind, serial)}/${fileNameAt(kind, when)}`;

export async function saveWatchBackup(
  kind: string,
  base64: string,
  serial: string,
  when = now(),
): Promise<string> {
  const folder = folderOf(kind, serial);
  const path = watchBackupPath(kind, serial, when);
  await phone().files.makeFolder(folder);
  await phone().files.writeBase64(path, base64);
  await prune(folder, kind, path);
  return path;
}

/** Deletes the oldest copies. Names sort by time, but a clock that was set back must not cost us the copy just made. */
async function prune(folder: string, kind: string, justWritten: string): Promise<void> {
  const files = await phone()
    .files.list(folder)
    .catch(() => []);
  const older = files
    .filter(({ name, path }) => name.startsWith(`${kind}_pre_`) && path !== justWritten)
    .sort((a, b) => (a.name < b.name ? -1 : 1));
  for (const { path } of older.slice(0, Math.max(0, older.length - (KEEP - 1)))) {
    await phone()
      .files.remove(path)
      .catch(() => {});
  }
}

export async function backupCustomModes(image: string, serial: string, when = now()): Promise<string> {
  if (!image) throw new Error('No sport-mode image to back up');
  return saveWatchBackup('CustomModes', image, serial, when);
}
