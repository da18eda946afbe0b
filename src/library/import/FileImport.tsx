/*
 * One press of the button runs a single pass: a file is picked and added, the stored row is read
 * back, and both become one outcome. The outcome is either a sentence with the row behind the link
 * to the map, or the message of an error. It lives in component state, is cleared when a new pick
 * starts and when the screen loses focus, and hides the link if it holds no row.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { isCancel, messageOf } from '../../app/errors.ts';
import { Button } from '../../app/kit/Button.tsx';
import { Stack } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useAppNavigation } from '../../app/routes.ts';
import { t } from '../../app/texts/texts.ts';
import { useBusy } from '../../app/useBusy.ts';
import { fmtTime } from '../../base/dates.ts';
import { hoursAndMinutes, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { kindOfSport } from '../sports/sportNames.ts';
import { type ActivityRow, getActivity } from '../store/activityStore.ts';
import type { FileImportResult } from './importActivity.ts';
import { importFitActivity } from './pickActivity.ts';

interface Outcome {
  text: string;
  /**
   * Left out after an error and empty if no row was found. The link is hidden in both cases.
   */
  activity?: ActivityRow | null;
}

/** A button that adds an activity from a file, then a link to that activity. */
export function FileImport({ onDone = () => {} }: { onDone?(): void }) {
  const navigation = useAppNavigation();
  const [outcome, setOutcome] = useState<Outcome | null>(null);
  const [isPicking, pickNow] = useBusy();
  // The activity may be gone when the user comes back.
  useFocusEffect(useCallback(() => () => setOutcome(null), []));
  const pick = () =>
    pickNow(async () => {
      // Cleared before the picker opens, so the last result doesn't stay beside the spinner, and a
      // cancelled pick ends with nothing shown.
      setOutcome(null);
      try {
        const result = await importFitActivity(askWhetherWantedAgain);
        const recording = await getActivity(result.id);
        // A row with `beside` set isn't the one that the list shows. The link and the time in the
        // sentence must then come from the row that `beside` names.
        const activity = recording?.beside ? await getActivity(recording.beside) : recording;
        setOutcome({ text: outcomeText(result, activity), activity });
        // Runs for a result of any status, even if nothing was added, but not after an error or a
        // cancelled pick.
        onDone();
      } catch (error) {
        if (!isCancel(error)) setOutcome({ text: messageOf(error) });
      }
    });
  const activity = outcome?.activity;
  return (
    <Stack gap={4}>
      <Button
        label={either('Import a file', 'Importer un fichier')}
        icon="download"
        loading={isPicking}
        onPress={pick}
      />
      {outcome && (
        <Words live align="center">
          {outcome.text}
        </Words>
      )}
      {activity && (
        <Button
          variant="text"
          tone="primary"
          label={either('Open the activity ›', 'Ouvrir l’activité ›')}
          onPress={() => navigation.navigate('Map', { activity })}
        />
      )}
    </Stack>
  );
}

/**
 * The promise settles only through the two buttons. The dialog can't be dismissed, because closing
 * it without an answer would leave the import waiting and the button loading.
 */
const askWhetherWantedAgain = () =>
  new Promise<boolean>((resolve) =>
    showAlert(
      either('Deleted activity', 'Activité supprimée'),
      either(
        'This activity was deleted from the app. Do you want it back on this device?',
        'Cette activité a été supprimée de l’app. Voulez-vous la récupérer sur cet appareil ?',
      ),
      [
        { text: t.cancel, style: 'cancel', onPress: () => resolve(false) },
        { text: either('Add it again', 'La récupérer'), onPress: () => resolve(true) },
      ],
      { dismissable: false },
    ),
  );

/** `listed`: the recording that the list shows for the outing. */
function outcomeText(result: FileImportResult, listed: ActivityRow | null): string {
  // If the listed row can't be found, "beside" falls through to the sentence about an added
  // activity, which needs only the result itself.
  if (result.status === 'beside' && listed) {
    const time = fmtTime(listed.date);
    return kindOfSport(listed.activity_type) === 'bike'
      ? either(
          `Recording added to your ride at ${time}.`,
          `Enregistrement ajouté à votre sortie à vélo de ${time}.`,
        )
      : either(
          `Recording added to your activity at ${time}.`,
          `Enregistrement ajouté à votre activité de ${time}.`,
        );
  }
  if (result.status === 'exists')
    return either('This activity is already in the app.', 'Cette activité est déjà dans l’app.');
  if (result.status === 'junk')
    return either(
      'This recording is too short to be an activity.',
      'Cet enregistrement est trop court pour une activité.',
    );
  if (result.status === 'deleted')
    return either(
      'You deleted this activity, so it wasn’t added.',
      'Vous aviez supprimé cette activité : elle n’a pas été ajoutée.',
    );
  // Metres to kilometres with two decimals: 12,340 m gives 12.34.
  const km = written(result.distanceM / 1000, 2);
  const done = result.isUpdate
    ? either('Activity updated', 'Activité mise à jour')
    : either('Activity added', 'Activité ajoutée');
  const added = `${done} (${km} km, ${hoursAndMinutes(result.durationS)}).`;
  const cut = either(
    'The end of the file is missing, so the activity is incomplete.',
    'Il manque la fin du fichier : l’activité est incomplète.',
  );
  // A file that was cut off is still added, so the warning follows the normal sentence instead of
  // replacing it.
  return result.isWhole ? added : `${added} ${cut}`;
}
