import { showError } from '../../app/errors.ts';
import { sportTitle } from '../../app/texts/sportTitles.ts';
import { t } from '../../app/texts/texts.ts';
import { fmtDate, fmtDateTime } from '../../base/dates.ts';
import { kilometres } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { deleteIntervalsIcuActivity } from '../../services/intervalsClient.ts';
import { isImported } from '../../services/intervalsIds.ts';
import { type ActivityRow, getAllActivities, getRecordingsBeside } from '../store/activityStore.ts';
import { deleteActivity } from '../store/deletedActivities.ts';
import { deleteOwnFiles } from '../store/unusedFiles.ts';
import type { ListActivity } from './metrics.ts';
import { forgetThumbnail } from './thumbnails.ts';

type ListedActivity = Pick<ActivityRow, 'id' | 'gpx_path'>;

/** Asks, and then deletes the activity for good: here, and where it came from. */
export async function askToDelete(activity: ListActivity, onDeleted: () => void): Promise<void> {
  const message = t.deleteMsg(await describe(activity));
  const alsoThere = either(
    '\n\nThis also deletes it permanently from intervals.icu.',
    '\n\nElle est aussi supprimée définitivement d’intervals.icu.',
  );
  showAlert(t.deleteTitle, isImported(activity) ? message + alsoThere : message, [
    { text: t.cancel, style: 'cancel' },
    {
      text: t.delete,
      style: 'destructive',
      onPress: () => void deleteOuting(activity).then(onDeleted, showError),
    },
  ]);
}

/** Its date; when others share the day, also its time, sport and distance. */
async function describe({ date, activity_type, distance_m }: ListActivity): Promise<string> {
  const day = fmtDate(date);
  const all = await getAllActivities().catch(() => []);
  const isAlone = all.filter((other) => fmtDate(other.date) === day).length < 2;
  if (!day || isAlone) return day || t.unknownDate;
  return `${fmtDateTime(date)} (${sportTitle(activity_type)}, ${kilometres(distance_m)})`;
}

/** Deletes an activity with all recordings that stand beside it. */
export async function deleteOuting(activity: ListedActivity): Promise<void> {
  for (const other of await getRecordingsBeside(activity.id)) await deleteRecording(other);
  await deleteRecording(activity);
}

async function deleteRecording(recording: ListedActivity): Promise<void> {
  await deleteActivity(recording.id);
  // What stays is cleared away when the list next loads.
  await deleteOwnFiles(recording).catch(() => {});
  await forgetThumbnail(recording.gpx_path);
  if (isImported(recording)) deleteThere(recording.id);
}

/** The list need not wait for it, but the user was told that it goes there too. */
async function deleteThere(id: string): Promise<void> {
  if (await deleteIntervalsIcuActivity(id).catch(() => false)) return;
  showAlert(
    t.deleteTitle,
    either(
      'The activity is gone from this app, but could not be deleted from intervals.icu.',
      'L’activité a quitté cette app, mais n’a pas pu être supprimée d’intervals.icu.',
    ),
  );
}
