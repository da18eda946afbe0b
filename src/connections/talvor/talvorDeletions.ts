import { removeFiles } from '../../library/import/importedTwins.ts';
import { deletedOutings, readMinute, readOutingText } from '../../library/outings/deletedOutings.ts';
import { type Recording, recordingOf } from '../../library/outings/sameOuting.ts';
import { isOfOuting } from '../../library/outings/wholeTime.ts';
import { type ActivityRow, getAllRecordings } from '../../library/store/activityStore.ts';
import { talvorUid } from '../../library/store/activityUid.ts';
import { keepOutingsAway, rejectDuplicateImport } from '../../library/store/deletedActivities.ts';
import { addTalvorTombstone } from '../../library/store/talvorUids.ts';
import { firstText } from '../../phone/answers.ts';

/** Activities without a full start minute all share one uid: exchanging it would mix them up. */
export const namesStart = (uid: string): boolean => /\|.{16}(:\d\d)?$/.test(uid);

/** Phones tell each other of a deletion by the activity's uid, and by the time that its outing covered. */
export const tellsDeletion = (text: string): boolean => namesStart(text) || readOutingText(text) !== null;

const MINUTE_MS = 60_000;

/** Deletes here what was deleted on another phone, and keeps it away whoever tells of it. */
export async function takeDeletions(deleted: unknown, tombstones: Set<string>): Promise<void> {
  const texts = Array.isArray(deleted) ? deleted.map((text) => firstText(text)) : [];
  const news = new Set(texts.filter((text) => tellsDeletion(text) && !tombstones.has(text)));
  if (!news.size) return;
  const spans = [...news].flatMap((text) => readOutingText(text) ?? []);
  const beginsWithin = (ms: number, startMs: number) =>
    spans.some((span) => Math.abs(span.startMs - startMs) < ms);
  const outings = [...news].filter((text) => {
    const minute = readMinute(text);
    // An older version of the app told only that.
    return minute ? !beginsWithin(MINUTE_MS, minute.startMs) : readOutingText(text) !== null;
  });
  const deletedThere = deletedOutings(outings);
  for (const row of await getAllRecordings()) {
    const recording = recordingOf(row);
    // In one minute may begin a false start, which was deleted, and the ride itself.
    const isNamed =
      news.has(talvorUid(row.device, row.date)) &&
      (beginsWithin(1000, recording.startMs) || !beginsWithin(MINUTE_MS, recording.startMs));
    if (!isNamed && !(await isOfAny(row, deletedThere.near(recording)))) continue;
    // A file without a row would come back as an activity.
    await removeFiles(row);
    await rejectDuplicateImport(row.id);
  }
  await keepOutingsAway(outings);
  // Last: a sync that breaks off before takes the deletions again.
  await addTalvorTombstone(...news);
  for (const text of news) tombstones.add(text);
}

async function isOfAny(row: ActivityRow, outings: Iterable<Recording>): Promise<boolean> {
  for (const outing of outings) if (await isOfOuting(row, outing)) return true;
  return false;
}
