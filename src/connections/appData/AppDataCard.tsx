/*
 * Shows the card for saving and restoring the app's data. The jobs object is both the store that
 * the parts read and the owner of the actions that the buttons start. While a job runs, its
 * progress and a stop button replace the two buttons, so no second job can be started from here.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { Button } from '../../app/kit/Button.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { ProgressBar } from '../../app/kit/ProgressBar.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { percentText } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { appDataJobs } from './appDataJobs.ts';
import { LastBackupRow } from './LastBackupRow.tsx';

/** Saves everything that the app keeps, and restores it. */
export function AppDataCard() {
  const jobs = appDataJobs();
  const { running, trouble } = useStore(jobs);
  // Refreshes each time the screen gains focus. Without `useCallback`, each redraw would pass a
  // new function and run the effect again.
  useFocusEffect(
    useCallback(() => {
      // The braces keep the result of `refresh` from being returned, since an effect's return
      // value is taken as its cleanup.
      jobs.refresh();
    }, [jobs]),
  );
  return (
    <Section icon="backup" title={t.appDataSection} description={t.appDataDesc}>
      <LastBackupLines />
      {running ? (
        <Progress />
      ) : (
        <Row>
          <Button icon="download" label={t.appDataSaveBtn} onPress={jobs.save} />
          <Button variant="outline" label={t.appDataRestoreBtn} onPress={jobs.pickToRestore} />
        </Row>
      )}
      {trouble !== '' && <StatusLine tone="alert" text={trouble} />}
      <Words as="small" tone="muted">
        {t.appDataInfo}
      </Words>
    </Section>
  );
}

/**
 * Without a last backup, only the row is shown, and it has to cope with the missing value itself.
 */
function LastBackupLines() {
  const { last } = useStore(appDataJobs());
  return (
    <>
      <LastBackupRow last={last} />
      {last && (
        <Words as="small" tone="muted" live>
          {t.appDataSavedMsg(last.activities, last.gear, last.files)}
        </Words>
      )}
    </>
  );
}

function Progress() {
  const jobs = appDataJobs();
  const { running, percent } = useStore(jobs);
  // Drawn only while a job runs, so whatever isn't "save" is labelled as restoring.
  const label = running === 'save' ? either('Saving…', 'Sauvegarde…') : either('Restoring…', 'Restauration…');
  return (
    <>
      <Row spread>
        <Words>{`${label} ${percentText(percent)}`}</Words>
        <Button variant="outline" grow={false} label={either('Stop', 'Arrêter')} onPress={jobs.stop} />
      </Row>
      <ProgressBar label={label} percent={percent} />
    </>
  );
}
