import { fmtDate } from '../../app/dates.ts';
import { showError } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { deleteIntervalsIcuActivity } from '../../connections/intervals/intervalsClient.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { phone } from '../../phone/phone.ts';
import { deleteActivity } from '../store/activityStore.ts';
import type { ListActivity } from './metrics.ts';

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
  await deleteActivity(activity.id);
  if (activity.gpx_path)
    await phone()
      .files.remove(activity.gpx_path)
      .catch(() => {});
  if (isFromIntervals(activity)) deleteIntervalsIcuActivity(activity.id).catch(() => {});
}
