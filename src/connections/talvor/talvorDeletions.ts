import { keepAway, keepOutingsAway } from '../../library/import/deletedActivities.ts';
import { readTold } from '../../library/import/recordingFiles.ts';
import { settle } from '../../library/import/settle.ts';
import { readDeletion, readMinute, readOutingText, tellsOf } from '../../library/outings/deletedOutings.ts';
import { isVeryTime, recordingOf } from '../../library/outings/recording.ts';
import { recordingsByDay } from '../../library/outings/recordingsByDay.ts';
import { deleteOwnFiles } from '../../library/outings/unusedFiles.ts';
import { type ActivityRow, getAllRecordings } from '../../library/store/activityStore.ts';
import { talvorUid } from '../../library/store/activityUid.ts';
import { addTalvorTombstone } from '../../library/store/talvorUids.ts';
import { firstText } from '../../phone/answers.ts';
import { isName, isUsualName } from './trackNames.ts';

/** Phones tell each other of a deletion by the name of the track, and by the time that its outing covered. */
export const tellsDeletion = (text: string): boolean => isName(text) || readOutingText(text) !== null;

const MINUTE_MS = 60_000;

/** Deletes here what was deleted on another phone, and keeps it away whoever tells of it. */
export async function takeDeletions(deleted: unknown, tombstones: Set<string>): Promise<void> {
  const texts = Array.isArray(deleted) ? deleted.map((text) => firstText(text)) : [];
  const news = new Set(texts.filter((text) => tellsDeletion(text) && !tombstones.has(text)));
  if (!news.size) return;
  const spans = texts.flatMap((text) => readOutingText(text) ?? []);
  const beginsWithin = (ms: number, startMs: number) =>
    spans.some((span) => Math.abs(span.startMs - startMs) < ms);
  const outings = [...news].filter((text) => {
    const minute = readMinute(text);
    // An older version of the app told only that.
    return minute ? !beginsWithin(MINUTE_MS, minute.startMs) : readOutingText(text);
  });

  const recordings = (await getAllRecordings()).map((row) => ({ ...recordingOf(row), row }));
  const gone = new Map<string, ActivityRow>();
  for (const { row, ...recording } of recordings) {
    const uid = row.uid || talvorUid(row.device, row.date);
    const { startMs } = recording;
    // What has no name yet may be the whole of a part that was deleted.
    const isVeryOne = row.uid
      ? beginsWithin(1000, startMs)
      : spans.some((span) => isVeryTime(span, recording));
    // In one minute may begin a false start, which was deleted, and the ride itself.
    const isOther = isUsualName(uid) && beginsWithin(MINUTE_MS, startMs) && !isVeryOne;
    if (news.has(uid) && !isOther) gone.set(row.id, row);
  }
  const library = recordingsByDay(recordings);
  for (const text of outings) {
    for (const { row, ...recording } of library.near(readDeletion(text)!)) {
      if (!tellsOf(text, recording)) continue;
      // What can't be read right now may have been elsewhere.
      const track = await readTold(row).catch(() => undefined);
      if (track !== undefined && tellsOf(text, { ...recording, track })) gone.set(row.id, row);
    }
  }
  for (const row of gone.values()) {
    await keepAway(row.id);
    await settle(recordingOf(row), { gone: [row.id] });
    await deleteOwnFiles(row).catch(() => {});
  }
  await keepOutingsAway(outings);
  // Last: a sync that breaks off before takes the deletions again.
  await addTalvorTombstone(...news);
  for (const text of news) tombstones.add(text);
}
