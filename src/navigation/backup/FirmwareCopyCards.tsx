import { useState } from 'react';
import { Button } from '../../app/kit/Button.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { fmtDate } from '../../base/dates.ts';
import { useStore } from '../../base/store.ts';
import type { FirmwareCheckProgress, FoundFirmware } from '../../watchconfig/firmware/archiveLookup.ts';
import { createFirmwareCopy, type FirmwareCopier, isCheckBusy } from './firmwareCopy.ts';

export function FirmwareCopyCards({ onChecked }: { onChecked(): void }) {
  const [copier] = useState(createFirmwareCopy);
  const { check } = useStore(copier);
  const hasFile = check.phase === 'done' && !!check.firmwareInfo.downloadUri;
  return (
    <>
      <CheckCard copier={copier} onChecked={onChecked} />
      {hasFile && <DownloadCard copier={copier} />}
    </>
  );
}

function CheckCard({ copier, onChecked }: { copier: FirmwareCopier; onChecked(): void }) {
  const { check, percent } = useStore(copier);
  const busy = useStore(copier, isCheckBusy);
  return (
    <Section title={t.backupCheckSection} description={t.backupCheckDesc}>
      <Button
        icon="sync"
        label={t.backupCheckBtn}
        loading={busy && percent === null}
        disabled={busy}
        onPress={() => copier.check().then(onChecked)}
      />
      <CheckStatus check={check} />
      {check.phase === 'done' && <NewestFirmware found={check} />}
    </Section>
  );
}

function CheckStatus({ check }: { check: FirmwareCheckProgress | { phase: 'idle' } }) {
  if (check.phase === 'waiting') return <StatusLine text={t.watchInUse} />;
  if (check.phase === 'reading') return <StatusLine text={t.backupReading} />;
  if (check.phase === 'checking') return <StatusLine text={t.backupChecking} />;
  return check.phase === 'error' ? <StatusLine tone="alert" text={check.error} /> : null;
}

function NewestFirmware({ found: { deviceInfo, firmwareInfo } }: { found: FoundFirmware }) {
  const { latestFirmwareVersion: latest, uploadDate } = firmwareInfo;
  return (
    <>
      <Words as="strong">{`${deviceInfo.name} · ${deviceInfo.fwVersion}`}</Words>
      {latest ? (
        <Words>{t.backupLatestVersion(latest)}</Words>
      ) : (
        <StatusLine tone="alert" text={t.backupNoUpdateInfo} />
      )}
      {latest && uploadDate && (
        <Words tone="muted">{t.backupUploadDate(fmtDate(uploadDate) || uploadDate)}</Words>
      )}
    </>
  );
}

function DownloadCard({ copier }: { copier: FirmwareCopier }) {
  const { percent, isSaved, downloadError } = useStore(copier);
  const busy = useStore(copier, isCheckBusy);
  return (
    <Section title={t.backupDownloadSection} description={t.backupDownloadDesc}>
      <Button
        icon="download"
        label={t.backupDownloadBtn}
        loading={percent !== null}
        disabled={busy}
        onPress={copier.download}
      />
      {percent !== null && <StatusLine text={t.backupDownloading(percent)} />}
      {isSaved && <StatusLine text={t.backupDownloadDone} />}
      {downloadError !== '' && <StatusLine tone="alert" text={downloadError} />}
    </Section>
  );
}
