import { showError } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { fmtDate } from '../../base/dates.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { deleteIntervalsIcuActivity } from '../../services/intervalsClient.ts';
import { deleteActivityFiles } from '../files/activityFiles.ts';
import { deleteActivity } from '../store/activityStore.ts';
import type { ListActivity } from './metrics.ts';
import { forgetThumbnail } from './thumbnails.ts';

const isFromIntervals = ({ id }: ListActivity) => id.startsWith('icu:');

/** Asks, and then deletes the activity for good: here, and where it came from. */
export function askToDelete(activity: ListActivity, onDeleted: () => void): void {
  const message = t.deleteMsg(fmtDate(activity.date) || t.unknownDate);
  const alsoThere = '\n\nThis also deletes it permanently from intervals.icu.';
  showAlert(t.deleteTitle, isFromIntervals(activity) ? message + alsoThere : message, [
    { text: t.cancel, style: 'cancel' },
    {
      text: t.delete,
      style: 'destructive',
      onPress: () => void deleteListed(activity).then(onDeleted, showError),
    },
  ]);
}

async function deleteListed(activity: ListActivity): Promise<void> {
  const { id, gpx_path } = activity;
  await deleteActivity(id);
  if (gpx_path) {
    // What stayed would pass for the files of an activity that takes the same name later.
    await deleteActivityFiles(gpx_path).catch(() => {});
    await forgetThumbnail(gpx_path);
  }
  if (isFromIntervals(activity)) deleteIntervalsIcuActivity(id).catch(() => {});
}
