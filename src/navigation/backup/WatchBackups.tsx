import { type RouteProp, useFocusEffect, useRoute } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { Stack } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import type { RouteParams } from '../../app/routes.ts';
import { t } from '../../app/texts/texts.ts';
import { spacing } from '../../app/theme.tsx';
import { useStore } from '../../base/store.ts';
import { watchFamily } from '../../devices/watch/models.ts';
import { ArchiveCard } from './ArchiveCard.tsx';
import { createBackupBoard } from './backupBoard.ts';
import { FirmwareCopyCards } from './FirmwareCopyCards.tsx';
import { BackupCard, ExistingBackupsCard, FolderCard } from './NavBackupCards.tsx';

/** Backups of the data on watches. */
export function WatchBackups() {
  const { params } = useRoute<RouteProp<RouteParams, 'Backup'>>();
  const [board] = useState(() => createBackupBoard(params?.deviceModel));
  const { model } = useStore(board);
  useFocusEffect(
    useCallback(() => {
      board.refresh();
    }, [board]),
  );
  return (
    <>
      <Stack gap={4} style={{ marginTop: spacing.medium }}>
        <Words as="title" level={2}>
          {t.backupWatchHeading}
        </Words>
        <Words tone="muted">{t.backupWatchDesc}</Words>
      </Stack>
      {watchFamily(model) === 'dedozev' ? (
        <ArchiveCard board={board} />
      ) : (
        <>
          <BackupCard board={board} />
          <ExistingBackupsCard board={board} />
          <FolderCard board={board} />
        </>
      )}
      <Words tone="muted">{t.backupWarning}</Words>
      <FirmwareCopyCards onChecked={board.refresh} />
    </>
  );
}
