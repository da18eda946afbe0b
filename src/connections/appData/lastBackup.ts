/*
 * Keeps a note of the latest backup under `backup.last`, a key that backups themselves leave out;
 * only `madeAt` is checked in a stored note.
 */
import { isRecord } from '../../phone/answers.ts';
import { json, preference } from '../../phone/preferences.ts';
import type { SavedAppData } from './appDataBundle.ts';

export interface LastBackup extends SavedAppData {
  /** Milliseconds. */
  madeAt: number;
}

/** Null before the first one. */
export const lastBackup = preference<LastBackup | null>(
  'backup.last',
  json((value): value is LastBackup => isRecord(value) && typeof value.madeAt === 'number'),
  null,
);
