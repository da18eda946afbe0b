import { askBefore } from '../../app/askBefore.ts';
import { isCancel, messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { createStore } from '../../base/store.ts';
import { lastSeenWatch } from '../../devices/watch/connector.ts';
import { shownWatch } from '../../devices/watch/shownWatch.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { whileBusy } from '../whileBusy.ts';
import { createDedozevArchive, type DedozevArchiveEntry, listDedozevArchives } from './dedozevArchive.ts';
import { backupNavToFile, createNavBackup, listNavBackups, type NavBackupEntry } from './navBackups.ts';
import { restoreNavBackup } from './restoreNavBackup.ts';

/** One of the screen's jobs, which run independently. */
interface Task {
  busy: boolean;
  error: string;
}

const IDLE: Task = { busy: false, error: '' };

interface Board {
  /** The watch's codename; "" if unknown. */
  model: string;
  backups: readonly NavBackupEntry[];
  archives: readonly DedozevArchiveEntry[];
  archive: Task;
  backup: Task;
  folder: Task;
  isRestoring: boolean;
}

/** What the backup screen shows, and everything it can do. */
export function createBackupBoard(deviceModel?: string) {
  /** Another watch may have been plugged in since the screen was opened. */
  const model = () => lastSeenWatch()?.model || deviceModel || '';
  const store = createStore<Board>({
    model: model(),
    backups: [],
    archives: [],
    archive: IDLE,
    backup: IDLE,
    folder: IDLE,
    isRestoring: false,
  });

  /** A list that can't be read stays as it was. */
  async function refresh(): Promise<void> {
    store.set({ model: model() });
    await Promise.all([
      listNavBackups().then(
        (backups) => store.set({ backups }),
        () => {},
      ),
      listDedozevArchives().then(
        (archives) => store.set({ archives }),
        () => {},
      ),
    ]);
  }

  async function run(task: 'archive' | 'backup' | 'folder', job: () => Promise<void>): Promise<void> {
    if (store.get()[task].busy) return;
    store.set({ [task]: { busy: true, error: '' } });
    let error = '';
    try {
      await job();
    } catch (failure) {
      if (!isCancel(failure)) error = messageOf(failure) || t.unknownError;
    }
    store.set({ [task]: { busy: false, error } });
  }

  async function restore(prefix: string, watch: string): Promise<void> {
    await whileBusy(store, 'isRestoring', true, async () => {
      const { routeCount, waypointCount } = await restoreNavBackup(prefix, watch);
      showAlert(t.backupNavSection, t.backupRestoreDoneMsg(routeCount, waypointCount));
    });
    await refresh();
  }

  return {
    ...store,
    refresh,
    archiveTravels: (): Promise<void> =>
      run('archive', async () => {
        const { historySaved, trackPoints } = await createDedozevArchive();
        await refresh();
        showAlert(t.backupDedozevTitle, t.backupDedozevSavedMsg(historySaved, trackPoints));
      }),
    backUp: (): Promise<void> =>
      run('backup', async () => {
        await createNavBackup(model());
        await refresh();
      }),
    saveToFolder: (): Promise<void> => run('folder', backupNavToFile),
    askToRestore({ prefix }: NavBackupEntry): void {
      askBefore(
        shownWatch(),
        {
          title: t.backupRestoreConfirmTitle,
          message: t.backupRestoreConfirmMsg,
          yes: t.backupRestoreBtn,
          isDestructive: true,
        },
        (watch) => restore(prefix, watch),
      );
    },
  };
}

export type BackupBoard = ReturnType<typeof createBackupBoard>;
