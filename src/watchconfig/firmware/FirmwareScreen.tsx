import { useEffect, useState } from 'react';
import { Button } from '../../app/kit/Button.tsx';
import { FactRow } from '../../app/kit/FactRow.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { ProgressBar } from '../../app/kit/ProgressBar.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { watchModel } from '../../devices/watch/models.ts';
import { createFirmwareTool, type FirmwareTool } from './firmwareTool.ts';
import type { FirmwareStatus } from './flashLookup.ts';

export function FirmwareScreen() {
  const [tool] = useState(createFirmwareTool);
  const { status, phase } = useStore(tool);
  useEffect(tool.open, [tool]);
  return (
    <Page>
      <ToolCard tool={tool} />
      {status && <WatchCard status={status} />}
      {status?.downloadUrl && <UpdateCard tool={tool} status={status} />}
      {phase !== '' && <ProgressCard phase={phase} />}
    </Page>
  );
}

function ToolCard({ tool }: { tool: FirmwareTool }) {
  const { busy, isWaiting, error } = useStore(tool);
  return (
    <Section
      title="Firmware"
      description={either(
        'Detects the watch and fetches the matching firmware from Suunto automatically. Use “Stream only” first (recoverable) to validate, then “Flash”.',
        'Détecte la montre et récupère automatiquement le bon firmware chez Suunto. Commencez par « Transfert seul » (réversible) pour valider, puis « Flasher ».',
      )}
    >
      <Row>
        <Button
          icon="sync"
          label={either('Detect & check', 'Détecter et vérifier')}
          loading={busy}
          onPress={tool.check}
        />
      </Row>
      {isWaiting && (
        <Words tone="muted" live>
          {t.watchInUse}
        </Words>
      )}
      {error !== '' && <StatusLine tone="alert" text={error} />}
    </Section>
  );
}

const isLow = ({ battery }: FirmwareStatus) => battery >= 0 && battery < 30;

function WatchCard({ status }: { status: FirmwareStatus }) {
  const { model, serial, hwVersion, currentFw, latestVersion, releaseType, battery } = status;
  const latest = latestVersion || '—';
  return (
    <Section title={model} description={watchModel(model)?.name}>
      <FactRow label={either('Serial', 'Numéro de série')} value={serial} />
      <FactRow label={either('Hardware', 'Matériel')} value={hwVersion} />
      <FactRow label={either('Current firmware', 'Firmware actuel')} value={currentFw} />
      <FactRow
        label={either('Latest available', 'Dernier disponible')}
        value={releaseType ? `${latest} (${releaseType})` : latest}
      />
      <FactRow
        label={either('Battery', 'Batterie')}
        value={battery < 0 ? '—' : `${battery}%`}
        tone={isLow(status) ? 'alert' : undefined}
      />
      {currentFw !== '' && currentFw === latestVersion && (
        <Words tone="success">
          {either(
            'Already on the latest firmware. Re-flashing installs the same version (safe).',
            'Le firmware est déjà à jour. Un nouveau flash installe la même version (sans risque).',
          )}
        </Words>
      )}
      {isLow(status) && (
        <Words tone="alert">
          {either(
            'Battery under 30% — charge before flashing.',
            'Batterie sous 30 % — rechargez avant de flasher.',
          )}
        </Words>
      )}
    </Section>
  );
}

function UpdateCard({ tool, status }: { tool: FirmwareTool; status: FirmwareStatus }) {
  const { busy } = useStore(tool);
  const { latestVersion } = status;
  return (
    <Section
      title={either('Update', 'Mise à jour')}
      description={either(
        `Downloads firmware ${latestVersion} and writes it over USB. Keep the cable still.`,
        `Télécharge le firmware ${latestVersion} et l’écrit par USB. Ne bougez pas le câble.`,
      )}
    >
      <Button
        icon="upload"
        variant="outline"
        label={either('Stream only (safe, recoverable)', 'Transfert seul (sûr, réversible)')}
        loading={busy}
        disabled={isLow(status)}
        onPress={tool.confirmStreamOnly}
      />
      <Button
        icon="warning"
        tone="alert"
        label={either(`Flash ${latestVersion} (commit)`, `Flasher ${latestVersion} (définitif)`)}
        disabled={busy || isLow(status)}
        onPress={tool.confirmCommit}
      />
    </Section>
  );
}

function ProgressCard({ phase }: { phase: string }) {
  const percent = /(\d+) ?%/.exec(phase)?.[1];
  const title = either('Progress', 'Progression');
  return (
    <Section title={title}>
      <Words live>{phase}</Words>
      {percent && <ProgressBar label={title} percent={Number(percent)} />}
      <Words as="small" tone="muted">
        {either(
          'Detailed per-chunk progress is in the log.',
          'Le détail de chaque bloc se trouve dans le journal.',
        )}
      </Words>
    </Section>
  );
}
