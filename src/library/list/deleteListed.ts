import { showError } from '../../app/errors.ts';
import type { ShownActivity } from '../../app/routes.ts';
import { sportTitle } from '../../app/texts/sportTitles.ts';
import { t } from '../../app/texts/texts.ts';
import { fmtDate, fmtDateTime } from '../../base/dates.ts';
import { kilometres } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { deleteIntervalsIcuActivity } from '../../services/intervalsClient.ts';
import { isImported } from '../../services/intervalsIds.ts';
import { deleteActivity } from '../import/deletedActivities.ts';
import { deleteOwnFiles } from '../outings/unusedFiles.ts';
import { type ActivityRow, getAllActivities, getRecordingsBeside } from '../store/activityStore.ts';
import { getOtherRecordings, type OtherRecording, recordersText } from './otherRecordings.ts';

/** Asks the user, then deletes the activity for good, both here and where it came from. */
export async function askToDelete(activity: ShownActivity, onDeleted: () => void): Promise<void> {
  const others = await getOtherRecordings(activity).catch(() => []);
  const message = [
    t.deleteMsg(await describe(activity)),
    others.length && alsoRecorded(others),
    isImported(activity) &&
      either(
        'This also deletes it permanently from intervals.icu.',
        'Elle sera aussi supprimée définitivement d’intervals.icu.',
      ),
  ];
  const isOne = others.length === 1;
  const deleting = (work: typeof deleteOuting) => async () => {
    try {
      await work(activity);
      if (isImported(activity)) deleteThere(activity.id);
      onDeleted();
    } catch (error) {
      showError(error);
    }
  };
  const showsOther = {
    text: isOne
      ? either('Show that one instead', 'Afficher celui-là à la place')
      : either('Show another one instead', 'En afficher un autre à la place'),
    onPress: deleting(deleteRecording),
  };
  const deletesAll = isOne
    ? either('Delete both', 'Supprimer les deux')
    : either('Delete all', 'Tout supprimer');
  showAlert(t.deleteTitle, message.filter(Boolean).join('\n\n'), [
    { text: t.cancel, style: 'cancel' },
    ...(others.length ? [showsOther] : []),
    {
      text: others.length ? deletesAll : t.delete,
      style: 'destructive',
      onPress: deleting(deleteOuting),
    },
  ]);
}

/** Mentions the other recordings, so that nobody who deletes a friend's track or a drive loses their own hike. */
function alsoRecorded(others: readonly OtherRecording[]): string {
  const ways = others.map(({ distance_m }) => kilometres(distance_m)).join(', ');
  const isOne = others.length === 1;
  const who =
    isOne && !others[0]!.recorder ? either('Another device', 'Un autre appareil') : recordersText(others);
  return either(
    `${who} recorded this too (${ways}).`,
    `${who} ${isOne ? 'l’a' : 'l’ont'} aussi enregistrée (${ways}).`,
  );
}

/** The activity's date. If others have the same date, its time, sport and distance follow. */
async function describe({ date, activity_type, distance_m }: ShownActivity): Promise<string> {
  const day = fmtDate(date);
  const all = await getAllActivities().catch(() => []);
  const isAlone = all.filter((other) => fmtDate(other.date) === day).length < 2;
  if (!day || isAlone) return day || t.unknownDate;
  return `${fmtDateTime(date)} (${sportTitle(activity_type)}, ${kilometres(distance_m)})`;
}

/** Deletes an activity with all recordings of its outing. */
export async function deleteOuting(activity: Pick<ActivityRow, 'id' | 'gpx_path'>): Promise<void> {
  for (const other of await getRecordingsBeside(activity.id)) await deleteRecording(other);
  await deleteRecording(activity);
}

async function deleteRecording(recording: Pick<ActivityRow, 'id' | 'gpx_path'>): Promise<void> {
  await deleteActivity(recording.id);
  // Files that remain are cleared away when the list next loads.
  await deleteOwnFiles(recording).catch(() => {});
}

/** Deletes the activity from intervals.icu, as the user was told. The list needn't wait for it. */
async function deleteThere(id: string): Promise<void> {
  if (await deleteIntervalsIcuActivity(id).catch(() => false)) return;
  showAlert(
    t.deleteTitle,
    either(
      'The activity was deleted here, but could not be deleted from intervals.icu.',
      'L’activité a été supprimée ici, mais n’a pas pu l’être d’intervals.icu.',
    ),
  );
}
