import { MINUTE_MS } from '../../base/calendarDays.ts';
import { blockActivity, blockOutings } from '../../library/import/deletedActivities.ts';
import { readTrackByMinute } from '../../library/import/recordingFiles.ts';
import { settle } from '../../library/import/settle.ts';
import {
  coversWhole,
  isDeletionOf,
  readDeletion,
  readMinute,
  readOutingText,
} from '../../library/outings/deletedOutings.ts';
import { type Recording, recordingOf } from '../../library/outings/recording.ts';
import { recordingsByDay } from '../../library/outings/recordingsByDay.ts';
import { deleteOwnFiles } from '../../library/outings/unusedFiles.ts';
import { type ActivityRow, getAllRecordings } from '../../library/store/activityStore.ts';
import { talvorUid } from '../../library/store/activityUid.ts';
import { addTalvorTombstone } from '../../library/store/talvorUids.ts';
import { firstText } from '../../phone/answers.ts';
import { isName, isUsualName } from './trackNames.ts';

/** Phones report a deletion by the name of the track, and by the time that its outing covered. */
export const isDeletion = (text: string): boolean => isName(text) || readOutingText(text) !== null;

/**
 * Returns a recording with its track, whose times include pauses that an earlier version left out. Null if the track
 * can't be read.
 */
async function readWhole(row: ActivityRow): Promise<Recording | null> {
  const recording = recordingOf(row);
  const track = await readTrackByMinute(row).catch(() => undefined);
  if (track === undefined) return null;
  return { ...recording, track, endMs: Math.max(recording.endMs, track?.times.at(-1) ?? 0) };
}

/**
 * Returns a function that says whether a recording is another one than was deleted under its name: the whole of a
 * deleted part, or a ride that began in the same minute as a deleted false start.
 */
export function otherThanDeleted(
  deletions: Iterable<string>,
): (row: ActivityRow & { uid: string }) => boolean {
  const spans = [...deletions].flatMap((text) => readOutingText(text) ?? []);
  return (row) => {
    const recording = recordingOf(row);
    const isNear = spans.some(({ startMs }) => Math.abs(startMs - recording.startMs) < MINUTE_MS);
    return isNear && isUsualName(row.uid) && !spans.some((span) => coversWhole(span, recording));
  };
}

/**
 * Deletes here what was deleted on another phone, and keeps every source from bringing it back. Returns whether the
 * library had any of it.
 */
export async function applyDeletions(deleted: unknown, tombstones: Set<string>): Promise<boolean> {
  const texts = Array.isArray(deleted) ? deleted.map((text) => firstText(text)) : [];
  const newDeletions = new Set(texts.filter((text) => isDeletion(text) && !tombstones.has(text)));
  if (!newDeletions.size) return false;
  const spans = texts.flatMap((text) => readOutingText(text) ?? []);
  const beginsWithin = (ms: number, startMs: number) =>
    spans.some((span) => Math.abs(span.startMs - startMs) < ms);
  const outings = [...newDeletions].filter((text) => {
    const minute = readMinute(text);
    // Only an older version of the app reports the minute without the time that the outing covered.
    return minute ? !beginsWithin(MINUTE_MS, minute.startMs) : readOutingText(text);
  });

  const recordings = (await getAllRecordings()).map((row) => ({ ...recordingOf(row), row }));
  const gone = new Map<string, ActivityRow>();
  for (const { row, startMs } of recordings) {
    const uid = row.uid || talvorUid(row.device, row.date);
    if (!newDeletions.has(uid)) continue;
    // Another phone may have deleted a part with the same name, or a false start in the same minute.
    const isInDoubt = isUsualName(uid) && beginsWithin(MINUTE_MS, startMs);
    const whole = isInDoubt ? await readWhole(row) : null;
    if (!isInDoubt || (whole && spans.some((span) => coversWhole(span, whole)))) gone.set(row.id, row);
  }
  const library = recordingsByDay(recordings);
  for (const text of outings) {
    for (const { row, ...recording } of library.near(readDeletion(text)!)) {
      if (!isDeletionOf(text, recording)) continue;
      // A recording that can't be read stays, because it may be from another place.
      const whole = await readWhole(row);
      if (whole && isDeletionOf(text, whole)) gone.set(row.id, row);
    }
  }
  for (const row of gone.values()) {
    await blockActivity(row.id);
    await settle(recordingOf(row), { gone: [row.id] });
    await deleteOwnFiles(row).catch(() => {});
  }
  await blockOutings(outings);
  // Noted last, so that an interrupted sync handles the deletions again.
  await addTalvorTombstone(...newDeletions);
  for (const text of newDeletions) tombstones.add(text);
  return gone.size > 0;
}
