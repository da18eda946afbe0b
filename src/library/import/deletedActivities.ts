import type { SqlStatement } from '../../phone/database.ts';
import { phone } from '../../phone/phone.ts';
import { deletionReader, isDeletionOf, outingText } from '../outings/deletedOutings.ts';
import { type Recording, recordingOf } from '../outings/recording.ts';
import { type ActivityRow, getActivity } from '../store/activityStore.ts';
import { talvorUid } from '../store/activityUid.ts';
import { isJunkActivity } from '../store/junk.ts';
import { run, runTogether } from '../store/libraryDatabase.ts';
import { sharedDeletion } from '../store/talvorUids.ts';
import { readOutline, settle } from './settle.ts';

/** Deleted activities. They aren't added again, even if a source still has them. */

export async function getDeletedIds(): Promise<string[]> {
  return (await run<{ id: string }>('SELECT id FROM deleted_activities')).map(({ id }) => id);
}

/** As `outingText` writes them. */
export async function getDeletedOutings(): Promise<string[]> {
  return (await run<{ outing: string }>('SELECT outing FROM deleted_outings')).map(({ outing }) => outing);
}

/**
 * Returns a function that says whether an activity was deleted here, judging only by its time. Its track may still show
 * that it was elsewhere. Activities that the training log no longer has count as deleted too.
 */
export async function readDeletions(): Promise<(row: ActivityRow) => boolean> {
  const ids = new Set(await getDeletedIds());
  const isDeleted = deletionReader(await getDeletedOutings());
  return (row) => ids.has(idOnServer(row)) || isDeleted(recordingOf(row));
}

export async function isActivityDeleted(id: string): Promise<boolean> {
  return (await run('SELECT 1 FROM deleted_activities WHERE id = ?', [id])).length > 0;
}

const tombstone = (id: string): SqlStatement => ({
  sql: 'INSERT OR IGNORE INTO deleted_activities (id, deleted_at) VALUES (?, ?)',
  values: [id, phone().clock.now()],
});

/** Makes sure that no import stores this id, and that no watch is asked for it. */
export const blockActivity = (id: string): Promise<void> => runTogether([tombstone(id)]);

const removal = (id: string): SqlStatement => ({ sql: 'DELETE FROM activities WHERE id = ?', values: [id] });

const deletedOuting = (outing: string): SqlStatement => ({
  sql: 'INSERT OR IGNORE INTO deleted_outings (outing) VALUES (?)',
  values: [outing],
});

/** Makes sure that outings deleted on another phone aren't added here. */
export const blockOutings = (outings: readonly string[]): Promise<void> =>
  runTogether(outings.map(deletedOuting));

const isoOf = (ms: number): string => (Number.isNaN(ms) ? '' : new Date(ms).toISOString());

/**
 * Deletes a recording for good, here and on every device that shares the user's server. Another recording of its outing
 * takes its place in the list. If there is none, the outing isn't added again, even if a source still has it.
 */
export async function deleteActivity(id: string): Promise<void> {
  const activity = await getActivity(id);
  if (!activity) return blockActivity(id);
  const recording = recordingOf(activity);
  const outing = outingText(await readOutline(activity));
  await settle(recording, (around) => {
    const others = around.filter((other) => other.id !== id);
    const deletesOther = (text: string) => others.some((other) => isDeletionOf(text, recordingOf(other)));
    // Recordings that a person marked as another outing are kept too, on all phones.
    const isOneOfSeveral = others.some((other) => other.beside === id || other.id === activity.beside);
    const deletion = outing && (isOneOfSeveral || deletesOther(outing) ? `=${outing}` : outing);
    // Phones with an older version of the app know the activity by the name that the watch would give it.
    const uids = new Set([
      talvorUid(activity.device, activity.date),
      talvorUid('', isoOf(recording.startMs)),
    ]);
    for (const { device, date } of others) uids.delete(talvorUid(device, date));
    if (activity.uid) uids.add(activity.uid);
    return {
      gone: [id],
      statements: [
        tombstone(id),
        ...[...uids].map(sharedDeletion),
        ...(deletion ? [deletedOuting(deletion)] : []),
        ...(deletion && !deletesOther(deletion) ? [sharedDeletion(deletion)] : []),
      ],
    };
  });
}

/**
 * Lets a deleted outing come back, because the user wants it again. It comes back only here: on the other phones, the
 * deletion is final.
 */
export async function forgetDeletion(id: string, recording: Recording): Promise<void> {
  const outings = (await getDeletedOutings()).filter((text) => isDeletionOf(text, recording));
  await runTogether([
    { sql: 'DELETE FROM deleted_activities WHERE id = ?', values: [id] },
    ...outings.map((outing) => ({ sql: 'DELETE FROM deleted_outings WHERE outing = ?', values: [outing] })),
  ]);
}

/** The entry among the deleted ids that blocks the activity with this name on the user's own server. */
export const idOnServer = ({ device, date }: Pick<ActivityRow, 'device' | 'date'>): string =>
  `server:${talvorUid(device, date)}`;

/** Deletes an activity only on this phone. Nothing in the app calls this yet. */
export const removeImportedActivity = (row: Pick<ActivityRow, 'id' | 'device' | 'date'>): Promise<void> =>
  runTogether([removal(row.id), blockingFromServer(row)]);

/** For an activity that the training log no longer has. If it comes back there, it comes back here. */
export const blockingFromServer = (row: Pick<ActivityRow, 'device' | 'date'>): SqlStatement =>
  tombstone(idOnServer(row));

/** Deletes the row so that no import brings it back, while other devices keep the activity. Nothing in the app calls this yet. */
export const rejectDuplicateImport = (id: string): Promise<void> => runTogether([tombstone(id), removal(id)]);

/** Returns whether the activity is junk, and if so notes its id as deleted. Nothing in the app calls this yet. */
export async function rejectJunkActivity(id: string, durationS: number, distanceM: number): Promise<boolean> {
  if (!isJunkActivity(durationS, distanceM)) return false;
  await blockActivity(id);
  return true;
}

export const clearDeletedActivities = (): Promise<void> =>
  runTogether([{ sql: 'DELETE FROM deleted_activities' }, { sql: 'DELETE FROM deleted_outings' }]);
