import { addTo } from '../../base/lists.ts';
import { BACKUPS_DIR } from '../../devices/watch/connector.ts';
import { phone } from '../../phone/phone.ts';

/** The names of all files in a backup begin with the time when it was made. */

export const backupsFolderPath = (): string => BACKUPS_DIR;

export const backupPath = (prefix: string, ending: string): string => `${BACKUPS_DIR}/${prefix}_${ending}`;

export async function newPrefix(): Promise<string> {
  await phone().files.makeFolder(BACKUPS_DIR);
  return String(phone().clock.now());
}

export interface BackupFiles {
  prefix: string;
  /** Milliseconds. */
  createdAt: number;
  /** What follows the prefix. */
  endings: readonly string[];
}

/** The backups that have at least one of these files, newest first. */
export async function backupsWith(endings: readonly string[]): Promise<BackupFiles[]> {
  const { files } = phone();
  const found = new Map<string, string[]>();
  for (const { name, isFolder } of (await files.exists(BACKUPS_DIR)) ? await files.list(BACKUPS_DIR) : []) {
    const [, prefix = '', ending = ''] = /^(\d+)_(.*)$/.exec(name) ?? [];
    if (!isFolder && prefix && endings.includes(ending)) addTo(found, prefix, ending);
  }
  return Array.from(found, ([prefix, own]) => ({ prefix, createdAt: Number(prefix), endings: own })).sort(
    (a, b) => b.createdAt - a.createdAt,
  );
}
