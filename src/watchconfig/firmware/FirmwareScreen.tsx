/*
 * Shows the firmware state of a watch and lets the user try or install an update. One firmware
 * tool, created with the screen, holds the shared state: the cards get it from the store or as
 * props, and their buttons call the tool's methods. The watch card waits for a status, the update
 * card also needs a download address, and the progress card needs a phase text.
 */
import { useEffect, useState } from 'react';
import { Button } from '../../app/kit/Button.tsx';
import { FactRow } from '../../app/kit/FactRow.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { ProgressBar } from '../../app/kit/ProgressBar.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { percentText } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { useReadOffWatch } from '../../devices/watch/linkedWatch.ts';
import { watchModel } from '../../devices/watch/models.ts';
import { createFirmwareTool, type FirmwareTool } from './firmwareTool.ts';
import type { FirmwareStatus } from './flashLookup.ts';

export function FirmwareScreen() {
  // React calls the function itself and keeps the result, so rendering again uses the same tool.
  // Writing `createFirmwareTool()` here would build another one at each render.
  const [tool] = useState(createFirmwareTool);
  const { status, phase } = useStore(tool);
  // Opens the tool after the screen is mounted. If `open` returns a function, React runs it when
  // the screen goes away.
  useEffect(tool.open, [tool]);
  useReadOffWatch(tool.check);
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
    <Section description={t.firmwareDesc}>
      <Button
        icon="sync"
        label={either('Check again', 'Vérifier à nouveau')}
        loading={busy}
        onPress={tool.check}
      />
      {isWaiting && (
        <Words tone="muted" live>
          {t.watchInUse}
        </Words>
      )}
      {error !== '' && <StatusLine tone="alert" text={error} />}
    </Section>
  );
}

/**
 * A negative level means unknown and isn't low, so it doesn't block an installation. 0 to 29 is
 * low, 30 is enough.
 */
const isLow = ({ battery }: FirmwareStatus) => battery >= 0 && battery < 30;

function WatchCard({ status }: { status: FirmwareStatus }) {
  const { model, serial, hwVersion, currentFw, latestVersion, releaseType, battery } = status;
  // An empty version also becomes a dash, which `??` would not do. A release type such as `Beta`
  // is added behind it, as in `2.5 (Beta)`, while `Release` isn't shown.
  const latest = latestVersion || '—';
  // Two empty versions would be equal, so the success message also asks for a `currentFw` that
  // isn't empty.
  return (
    <Section title={watchModel(model)?.name ?? model}>
      <FactRow label={either('Serial', 'Numéro de série')} value={serial} />
      <FactRow label={either('Hardware version', 'Version matérielle')} value={hwVersion} />
      <FactRow label="Firmware" value={currentFw} />
      <FactRow
        label={either('Newest firmware', 'Firmware le plus récent')}
        value={releaseType && releaseType !== 'Release' ? `${latest} (${releaseType})` : latest}
      />
      <FactRow
        label={either('Battery', 'Batterie')}
        value={battery < 0 ? '—' : percentText(battery)}
        tone={isLow(status) ? 'alert' : undefined}
      />
      {currentFw !== '' && currentFw === latestVersion && (
        <Words tone="success">
          {either('Your watch has the newest firmware.', 'Votre montre a le firmware le plus récent.')}
        </Words>
      )}
      {isLow(status) && (
        <Words tone="alert">
          {either(
            'Charge the watch to 30% or more before you install firmware.',
            'Rechargez la montre à 30 % ou plus avant d’installer un firmware.',
          )}
        </Words>
      )}
    </Section>
  );
}

function UpdateCard({ tool, status }: { tool: FirmwareTool; status: FirmwareStatus }) {
  const { busy } = useStore(tool);
  const { currentFw, latestVersion } = status;
  // A low battery blocks both buttons, because even the trial transfer leaves the watch unusable
  // until firmware is installed.
  return (
    <Section
      title={either('Update', 'Mise à jour')}
      description={either(
        'Keep the cable still until the watch has restarted. You can try the transfer first: it installs nothing, but the watch then can’t be used until you install the firmware.',
        'Ne bougez pas le câble jusqu’au redémarrage de la montre. Vous pouvez d’abord essayer le transfert : il n’installe rien, mais la montre est ensuite inutilisable jusqu’à l’installation du firmware.',
      )}
    >
      <Button
        icon="upload"
        variant="outline"
        label={either('Try the transfer', 'Essayer le transfert')}
        loading={busy}
        disabled={isLow(status)}
        onPress={tool.confirmStreamOnly}
      />
      <Button
        icon="download"
        label={
          currentFw === latestVersion
            ? either(`Install ${latestVersion} again`, `Réinstaller ${latestVersion}`)
            : either(`Install ${latestVersion}`, `Installer ${latestVersion}`)
        }
        disabled={busy || isLow(status)}
        onPress={tool.confirmCommit}
      />
    </Section>
  );
}

function ProgressCard({ phase }: { phase: string }) {
  // Takes the first percentage out of the text, with or without a space: `Sending 45 %` gives
  // `45`, and no match means no bar. It stays a string for the check below, since the text `0`
  // shows an empty bar but the number 0 would count as false.
  const percent = /(\d+)\s?%/.exec(phase)?.[1];
  const title = either('Progress', 'Progression');
  return (
    <Section title={title}>
      <Words live>{phase}</Words>
      {percent && <ProgressBar label={title} percent={Number(percent)} />}
    </Section>
  );
}
