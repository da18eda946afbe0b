import { type RouteProp, useFocusEffect, useRoute } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { Page } from '../../app/kit/Page.tsx';
import { WarningNote } from '../../app/kit/WarningNote.tsx';
import type { RouteParams } from '../../app/routes.ts';
import { t } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import { watchFamily } from '../../devices/watch/models.ts';
import { ArchiveCard } from './ArchiveCard.tsx';
import { createBackupBoard } from './backupBoard.ts';
import { FirmwareCopyCards } from './FirmwareCopyCards.tsx';
import { BackupCard, ExistingBackupsCard, FolderCard } from './NavBackupCards.tsx';

export function BackupScreen() {
  const { params } = useRoute<RouteProp<RouteParams, 'Backup'>>();
  const [board] = useState(() => createBackupBoard(params?.deviceModel));
  const { model } = useStore(board);
  useFocusEffect(
    useCallback(() => {
      board.refresh();
    }, [board]),
  );
  return (
    <Page>
      {watchFamily(model) === 'dedozev' ? (
        <ArchiveCard board={board} />
      ) : (
        <>
          <BackupCard board={board} />
          <ExistingBackupsCard board={board} />
          <FolderCard board={board} />
        </>
      )}
      <WarningNote text={t.backupWarning} />
      <FirmwareCopyCards onChecked={board.refresh} />
    </Page>
  );
}
