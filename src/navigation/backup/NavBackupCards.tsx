import { useState } from 'react';
import { showError } from '../../app/errors.ts';
import { Button } from '../../app/kit/Button.tsx';
import { IconButton } from '../../app/kit/IconButton.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { fmtDateTime } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { shareFile } from '../../phone/userFiles.ts';
import { ItemButton } from '../ItemButton.tsx';
import type { BackupBoard } from './backupBoard.ts';
import { type NavBackupEntry, sharedFileOf } from './navBackups.ts';
import { TaskStatus } from './TaskStatus.tsx';

export function BackupCard({ board }: { board: BackupBoard }) {
  const { backup } = useStore(board);
  return (
    <Section title={t.backupNavSection} description={t.backupNavDesc}>
      <Button icon="backup" label={t.backupNavCreateBtn} loading={backup.busy} onPress={board.backUp} />
      <TaskStatus task={backup} />
    </Section>
  );
}

export function ExistingBackupsCard({ board }: { board: BackupBoard }) {
  const { backups } = useStore(board);
  return (
    <Section title={t.backupExistingSection}>
      {!backups.length && <Words tone="muted">{t.backupExistingEmpty}</Words>}
      {backups.map((entry) => (
        <BackupRow key={entry.prefix} board={board} entry={entry} />
      ))}
    </Section>
  );
}

function BackupRow({ board, entry }: { board: BackupBoard; entry: NavBackupEntry }) {
  const { isRestoring } = useStore(board);
  const made = fmtDateTime(entry.createdAt);
  const share = () => {
    const path = sharedFileOf(entry);
    const type = path.endsWith('.json') ? 'application/json' : 'application/octet-stream';
    shareFile(path, type).catch(showError);
  };
  return (
    <ListRow title={made} detail={partsOf(entry)}>
      <ItemButton
        label={isRestoring ? t.workoutCalendarSyncing : t.backupRestoreBtn}
        of={made}
        disabled={isRestoring}
        onPress={() => board.askToRestore(entry)}
      />
      <ItemButton label={t.backupShareBtn} of={made} onPress={share} />
    </ListRow>
  );
}

const partsOf = ({ legacy, legacyRoutes, legacyWaypoints, pois }: NavBackupEntry): string =>
  [
    (legacyRoutes || !legacy) && either('routes', 'itinéraires'),
    (legacyWaypoints || pois) && either('POIs', 'POI'),
  ]
    .filter(Boolean)
    .join(' + ');

export function FolderCard({ board }: { board: BackupBoard }) {
  const { folder } = useStore(board);
  const [isInfoOpen, setInfoOpen] = useState(false);
  return (
    <Section
      title={t.backupFolderSection}
      action={
        <IconButton
          icon="info"
          label={either('About the folder', 'À propos du dossier')}
          pressed={isInfoOpen}
          onPress={() => setInfoOpen(!isInfoOpen)}
        />
      }
    >
      {isInfoOpen && <Words tone="muted">{t.backupFolderInfo}</Words>}
      <Button icon="download" label={t.backupFolderBtn} loading={folder.busy} onPress={board.saveToFolder} />
      <TaskStatus task={folder} />
    </Section>
  );
}
