import { showError } from '../../app/errors.ts';
import { Button } from '../../app/kit/Button.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { fmtDateTime } from '../../base/dates.ts';
import { useStore } from '../../base/store.ts';
import { shareFile } from '../../phone/userFiles.ts';
import { ItemButton } from '../ItemButton.tsx';
import type { BackupBoard } from './backupBoard.ts';
import { type DedozevArchiveEntry, historyPath, trackPath } from './dedozevArchive.ts';
import { TaskStatus } from './TaskStatus.tsx';

/** Saves where a Dedozev has been. */
export function ArchiveCard({ board }: { board: BackupBoard }) {
  const { archive, archives } = useStore(board);
  return (
    <Section title={t.backupDedozevTitle} description={t.backupDedozevDesc}>
      <Button
        icon="backup"
        label={t.backupDedozevSaveBtn}
        loading={archive.busy}
        onPress={board.archiveTravels}
      />
      <TaskStatus task={archive} />
      {!archives.length && !archive.busy && <Words tone="muted">{t.backupExistingEmpty}</Words>}
      {archives.map((entry) => (
        <ArchiveRow key={entry.prefix} entry={entry} />
      ))}
      <Words as="small" tone="muted">
        {t.backupDedozevArchiveNote}
      </Words>
    </Section>
  );
}

function ArchiveRow({ entry }: { entry: DedozevArchiveEntry }) {
  const { prefix, createdAt, hasHistory, hasTrack } = entry;
  const made = fmtDateTime(createdAt);
  return (
    <ListRow title={made}>
      {hasHistory && (
        <ItemButton
          label={t.backupDedozevHistoryBtn}
          of={made}
          onPress={() => shareFile(historyPath(prefix), 'application/json').catch(showError)}
        />
      )}
      {hasTrack && (
        <ItemButton
          label={t.backupDedozevTrackBtn}
          of={made}
          onPress={() => shareFile(trackPath(prefix)).catch(showError)}
        />
      )}
    </ListRow>
  );
}
