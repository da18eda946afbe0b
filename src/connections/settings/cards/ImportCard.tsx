import { useState } from 'react';
import { isCancel, messageOf } from '../../../app/errors.ts';
import { Button } from '../../../app/kit/Button.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { Section } from '../../../app/kit/Section.tsx';
import { t } from '../../../app/texts/texts.ts';
import { useBusy } from '../../../app/useBusy.ts';
import { hoursAndMinutes, written } from '../../../base/figures.ts';
import { either } from '../../../base/language.ts';
import { importFromWatch, importProgress, importSummary } from '../../../devices/sync/garminMtp.ts';
import { type FileImportResult, importFitActivity } from '../../../library/import/importActivity.ts';
import { showAlert } from '../../../phone/dialogs.ts';
import { getTalvorSyncCfg } from '../../talvor/talvorServer.ts';
import { StatusText } from '../dialogs/ServiceDialog.tsx';

/** Adds activities from a Garmin watch on the cable, or from one file. */
export function ImportCard() {
  const [status, setStatus] = useState('');
  const [isReading, readNow] = useBusy();
  const [isPicking, pickNow] = useBusy();
  const failed = (error: unknown) =>
    setStatus(either(`Error: ${messageOf(error)}`, `Erreur : ${messageOf(error)}`));

  const readWatch = () =>
    readNow(async () => {
      setStatus(
        either(
          'Reading the watch… Unlock it if it asks for that.',
          'Lecture de la montre… Déverrouillez-la si elle le demande.',
        ),
      );
      await importFromWatch(10, (soFar) => setStatus(importProgress(soFar))).then(
        (counts) => setStatus(importSummary(counts)),
        failed,
      );
    });
  const importFile = () =>
    pickNow(async () => {
      setStatus('');
      await importFitActivity(askWhetherWantedAgain).then(
        (result) => setStatus(fileSummary(result)),
        (error) => isCancel(error) || failed(error),
      );
    });
  return (
    <Section
      icon="sync"
      title={either('Import a file', 'Importer un fichier')}
      description={either(
        'Adds an activity from a FIT or GPX file, or those of a Garmin watch on its cable.',
        'Ajoute une activité à partir d’un fichier FIT ou GPX, ou celles d’une montre Garmin branchée.',
      )}
    >
      <Row>
        <Button
          label={either('Read a Garmin watch…', 'Lire une montre Garmin…')}
          variant="outline"
          loading={isReading}
          disabled={isPicking}
          onPress={readWatch}
        />
        <Button
          label={either('Import a FIT or GPX file…', 'Importer un fichier FIT ou GPX…')}
          variant="outline"
          loading={isPicking}
          disabled={isReading}
          onPress={importFile}
        />
      </Row>
      <StatusText>{status}</StatusText>
    </Section>
  );
}

const askWhetherWantedAgain = async () => {
  const isShared = (await getTalvorSyncCfg()) !== null;
  const question = either(
    'This activity was deleted from the app. Do you want it back?',
    'Cette activité a été supprimée de l’app. Voulez-vous la récupérer ?',
  );
  const elsewhere = either(
    ' On the other devices that share your server, it stays deleted.',
    ' Sur les autres appareils qui partagent votre serveur, elle reste supprimée.',
  );
  return new Promise<boolean>((resolve) =>
    showAlert(
      either('Deleted activity', 'Activité supprimée'),
      isShared ? question + elsewhere : question,
      [
        { text: t.cancel, style: 'cancel', onPress: () => resolve(false) },
        { text: either('Add it again', 'La remettre'), onPress: () => resolve(true) },
      ],
      { dismissable: false },
    ),
  );
};

function fileSummary(result: FileImportResult): string {
  if (result.status === 'exists')
    return either('This activity is in the app already.', 'Cette activité est déjà dans l’app.');
  if (result.status !== 'imported')
    return either(
      'This activity was deleted before, and stays so.',
      'Cette activité a déjà été supprimée, et le reste.',
    );
  const km = written(result.distanceM / 1000, 2);
  const done = result.isUpdate
    ? either('Activity updated', 'Activité mise à jour')
    : either('Activity added', 'Activité ajoutée');
  const added = `${done} (${km} km, ${hoursAndMinutes(result.durationS)}).`;
  const cut = either(
    'The end of the file is missing: the activity goes as far as the file does.',
    'Il manque la fin du fichier : l’activité s’arrête où il s’arrête.',
  );
  return result.isWhole ? added : `${added} ${cut}`;
}
