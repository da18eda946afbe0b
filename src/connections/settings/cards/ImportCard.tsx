import { useState } from 'react';
import { messageOf } from '../../../app/errors.ts';
import { Button } from '../../../app/kit/Button.tsx';
import { Section } from '../../../app/kit/Section.tsx';
import { useBusy } from '../../../app/useBusy.ts';
import { either } from '../../../base/language.ts';
import { importFromWatch, importProgress, importSummary } from '../../../devices/sync/garminMtp.ts';
import { FileImport } from '../../../library/import/FileImport.tsx';
import { phone } from '../../../phone/phone.ts';
import { StatusText } from '../dialogs/ServiceDialog.tsx';

/** Adds activities from a file, or from a Garmin watch that is plugged in. */
export const ImportCard = () => (
  <Section
    icon="sync"
    title={either('Import a file', 'Importer un fichier')}
    description={either(
      'Adds an activity from a FIT or GPX file.',
      'Ajoute une activité à partir d’un fichier FIT ou GPX.',
    )}
  >
    <FileImport />
    {phone().native.get('GarminMtp') && <WatchImport />}
  </Section>
);

function WatchImport() {
  const [status, setStatus] = useState('');
  const [isReading, readNow] = useBusy();
  const read = () =>
    readNow(async () => {
      setStatus(
        either(
          'Reading the watch… Unlock it if it asks you to.',
          'Lecture de la montre… Déverrouillez-la si elle le demande.',
        ),
      );
      await importFromWatch(10, (soFar) => setStatus(importProgress(soFar))).then(
        (counts) => setStatus(importSummary(counts)),
        (error) => setStatus(messageOf(error)),
      );
    });
  return (
    <>
      <Button
        label={either('Read a Garmin watch…', 'Lire une montre Garmin…')}
        variant="outline"
        loading={isReading}
        onPress={read}
      />
      <StatusText>{status}</StatusText>
    </>
  );
}
