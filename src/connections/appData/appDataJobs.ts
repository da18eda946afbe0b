/*
 * Runs at most one save or restore at a time and keeps its progress, result and trouble in a store
 * for the screen. `run` wraps both jobs: it resets the state, holds the app open and turns an
 * error into a message. The jobs report through `onStep`, whose return value also carries the
 * user's wish to stop. A stored mark outlives the app, so a restore that didn't complete is still
 * reported at the next `refresh`.
 */
import { isCancel, messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { fmtDateTime } from '../../base/dates.ts';
import { wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { createStore } from '../../base/store.ts';
import { isLibraryInUse } from '../../library/store/activityStore.ts';
import { heldOpen, showAlert } from '../../phone/dialogs.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import { backupAppDataToFile, type OnStep } from './appDataBundle.ts';
import { type LastBackup, lastBackup } from './lastBackup.ts';
import type { AppDataBundle } from './openBundle.ts';
import { applyAppDataBundle, pickAppData, type RestoredAppData } from './restoreAppData.ts';
import { unfinishedRestore } from './unfinishedRestore.ts';

interface AppDataJobs {
  running: 'save' | 'restore' | null;
  percent: number;
  last: LastBackup | null;
  /** Why the latest job didn't save or restore everything. */
  trouble: string;
}

/** Saves and restores everything. Both continue when the user leaves the screen. */
export const appDataJobs = perPhone(() => {
  const store = createStore<AppDataJobs>({ running: null, percent: 0, last: null, trouble: '' });
  let isStopped = false;
  const onStep: OnStep = (done, total) => {
    const percent = wholeNumber((done / total) * 100);
    // Sets the store only when the whole number changes. With 5000 files that is about a hundred
    // updates instead of 5000.
    if (percent !== store.get().percent) store.set({ percent });
    return !isStopped;
  };

  async function run(running: 'save' | 'restore', job: () => Promise<string>): Promise<void> {
    // Nothing is awaited between this check and setting `running`, so two quick presses can't
    // start two jobs.
    if (store.get().running) return;
    isStopped = false;
    store.set({ running, percent: 0, trouble: '' });
    const trouble = await heldOpen(job).catch((error) =>
      isCancel(error) ? '' : messageOf(error) || t.unknownError,
    );
    // A stop by the user leaves `trouble` empty. After a stopped restore, the message about the
    // unfinished one then takes its place, while an error message goes first.
    store.set({ running: null, trouble: trouble || (await whatIsUnfinished()) });
  }

  async function restore(bundle: AppDataBundle): Promise<string> {
    // Set before anything is changed and removed only after the restore went through. A stop, an
    // error or the end of the app in between leaves it in place.
    await unfinishedRestore.keep(true);
    const restored = await applyAppDataBundle(bundle, onStep);
    await unfinishedRestore.keep(false);
    if (restored.activities) phone().libraryMark.set();
    // Only a restart makes the app read the restored settings.
    showAlert(
      t.appDataRestoreBtn,
      summaryOf(restored, bundle.isWhole),
      [{ text: 'OK', onPress: phone().restart }],
      {
        dismissable: false,
      },
    );
    return '';
  }

  return {
    ...store,
    async refresh(): Promise<void> {
      store.set({ last: await lastBackup.get() });
      const unfinished = await whatIsUnfinished();
      // Read only after both waits, because a job may have started meanwhile. Its state and any
      // message already shown are left alone.
      const { running, trouble } = store.get();
      if (!running && !trouble) store.set({ trouble: unfinished });
    },
    save: (): Promise<void> =>
      run('save', async () => {
        const saved = await backupAppDataToFile(onStep);
        const last = { ...saved, madeAt: phone().clock.now() };
        store.set({ last });
        await lastBackup.keep(last);
        // Unreadable files don't make the save fail. The backup counts as the last one, and the
        // message tells how many files it lacks.
        return saved.unreadable ? unreadableFiles(saved.unreadable) : '';
      }),
    async pickToRestore(): Promise<void> {
      // Picking a file changes no data. The restore starts only from the button in the dialog,
      // where `run` checks again that no other job is running.
      if (store.get().running) return;
      store.set({ trouble: '' });
      try {
        const bundle = await pickAppData();
        showAlert(t.appDataRestoreConfirmTitle, contentOf(bundle, await isLibraryInUse()), [
          { text: t.cancel, style: 'cancel' },
          { text: t.backupRestoreBtn, onPress: () => run('restore', () => restore(bundle)) },
        ]);
      } catch (error) {
        if (!isCancel(error)) store.set({ trouble: messageOf(error) || t.unknownError });
      }
    },
    stop(): void {
      isStopped = true;
    },
  };
});

async function whatIsUnfinished(): Promise<string> {
  if (!(await unfinishedRestore.get())) return '';
  return either(
    'The last restore stopped halfway. Restore the same file again to get the rest.',
    'La dernière restauration s’est arrêtée à mi-chemin. Restaurez à nouveau le même fichier pour avoir le reste.',
  );
}

/**
 * Each text holds the singular and the plural, separated by a bar.
 */
const unreadableFiles = (count: number) =>
  counted(
    count,
    'file on this device could not be read and is missing from the backup.|files on this device could not be read and are missing from the backup.',
    'fichier de cet appareil n’a pas pu être lu et manque dans la sauvegarde.|fichiers de cet appareil n’ont pas pu être lus et manquent dans la sauvegarde.',
  );

/** `isInUse`: the user may have deleted things here. The app remembers this only for activities, gear and food. */
function contentOf({ createdAt, activities, gear, isWhole }: AppDataBundle, isInUse: boolean): string {
  const lines = [t.appDataRestoreConfirmMsg(fmtDateTime(createdAt), activities, gear)];
  if (isInUse) {
    lines.push(
      either(
        'Weights, nights, routes, race plans and workouts that you have deleted here since then will come back.',
        'Les poids, nuits, itinéraires, plans de course et séances que vous avez supprimés ici depuis reviendront.',
      ),
    );
  }
  if (!isWhole) {
    lines.push(
      either(
        'The end of this file is missing, perhaps because a copy was interrupted. Only the rest can be restored: use another copy if you have one.',
        'La fin de ce fichier manque, peut-être à cause d’une copie interrompue. Seul le reste peut être restauré : utilisez une autre copie si vous en avez une.',
      ),
    );
  }
  return lines.join('\n\n');
}

function summaryOf(
  { activities, gear, files, stayDeleted, damaged }: RestoredAppData,
  isWhole: boolean,
): string {
  // Only a whole and undamaged file can show that this device already had everything. With a cut
  // or damaged one, the missing part may have held something new.
  const nothingNew =
    isWhole && !damaged
      ? either('This device already had everything.', 'Cet appareil avait déjà tout.')
      : either(
          'Nothing could be restored: the readable part of this file contains nothing new.',
          'Rien n’a pu être restauré : la partie lisible de ce fichier ne contient rien de nouveau.',
        );
  // Any one of the three counts is enough for the normal message: 0 activities, 0 gear and 3 files
  // still count as restored.
  const isNothing = !activities && !gear && !files;
  const lines = [isNothing ? nothingNew : t.appDataRestoredMsg(activities, gear, files)];
  if (stayDeleted) {
    lines.push(
      counted(
        stayDeleted,
        'activity that was deleted here stays deleted.|activities that were deleted here stay deleted.',
        'activité supprimée ici le reste.|activités supprimées ici le restent.',
      ),
    );
  }
  if (damaged) {
    lines.push(
      counted(
        damaged,
        'part of the file is damaged and could not be restored.|parts of the file are damaged and could not be restored.',
        'partie du fichier est endommagée et n’a pas pu être restaurée.|parties du fichier sont endommagées et n’ont pas pu être restaurées.',
      ),
    );
  }
  return lines.join('\n\n');
}
