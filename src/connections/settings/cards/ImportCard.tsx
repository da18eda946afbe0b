import { useState } from 'react';
import { isCancel, messageOf } from '../../../app/errors.ts';
import { Button } from '../../../app/kit/Button.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { Section } from '../../../app/kit/Section.tsx';
import { useBusy } from '../../../app/useBusy.ts';
import { importFromWatch, importSummary } from '../../../devices/sync/garminMtp.ts';
import { type FileImportResult, importFitActivity } from '../../../library/import/importActivity.ts';
import { StatusText } from '../dialogs/ServiceDialog.tsx';

/** Adds activities from a Garmin watch on the cable, or from one file. */
export function ImportCard() {
  const [status, setStatus] = useState('');
  const [busy, run] = useBusy();
  const failed = (error: unknown) => setStatus(`Erreur : ${messageOf(error)}`);

  const readWatch = () =>
    run(async () => {
      setStatus("Lecture de la montre… (déverrouille-la, accepte l'autorisation USB si elle apparaît)");
      await importFromWatch(10).then((counts) => setStatus(importSummary(counts)), failed);
    });
  const importFile = () =>
    run(async () => {
      setStatus('');
      await importFitActivity().then(
        (result) => setStatus(fileSummary(result)),
        (error) => isCancel(error) || failed(error),
      );
    });
  return (
    <Section
      icon="sync"
      title="Importer un fichier"
      description="Ajoute une activité à partir d'un fichier Garmin : FIT ou GPX."
    >
      <Row>
        <Button label="Lire la montre (câble USB)…" variant="outline" loading={busy} onPress={readWatch} />
        <Button
          label="Importer un fichier Garmin (FIT ou GPX)…"
          variant="outline"
          loading={busy}
          onPress={importFile}
        />
      </Row>
      <StatusText>{status}</StatusText>
    </Section>
  );
}

function fileSummary(result: FileImportResult): string {
  if (result.status === 'exists') return "Cette activité existe déjà dans l'appli.";
  if (result.status !== 'imported') return "Cette activité avait été supprimée : elle n'est pas rajoutée.";
  const km = (result.distanceM / 1000).toFixed(2);
  return `Activité ajoutée (${km} km, ${Math.round(result.durationS / 60)} min).`;
}
