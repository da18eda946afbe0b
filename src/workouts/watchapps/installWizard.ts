import { t } from '../../app/texts/texts.ts';
import { createStore } from '../../base/store.ts';
import { lastSeenWatch } from '../../devices/watch/connector.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { showAlert } from '../../phone/dialogs.ts';
import type { ExerciseModeView } from '../../watchconfig/sportModes/decode.ts';
import { readCustomModes } from '../../watchconfig/sportModes/readModes.ts';
import type { AppsProgress } from './appsOnWatch.ts';
import type { FieldPlace } from './installApp.ts';

export type Install = (place: FieldPlace, report: (progress: AppsProgress) => void) => Promise<boolean>;

interface WizardState {
  busy: 'reading' | 'installing' | null;
  /** Another job is using the watch. */
  isWaiting: boolean;
  /** Empty when they can't be read. */
  modes: readonly ExerciseModeView[];
  mode: number | null;
  display: number | null;
  error: string | null;
}

export type InstallWizard = ReturnType<typeof createInstallWizard>;

/** Asks where on the watch an app should go: a sport mode, one of its screens, and a field on it. */
export function createInstallWizard(install: Install, title: string, onClose: () => void) {
  const store = createStore<WizardState>({
    busy: 'reading',
    isWaiting: false,
    modes: [],
    mode: null,
    display: null,
    error: null,
  });
  /** The serial number of the watch whose sport modes are offered. */
  let serial = '';
  async function readModes(): Promise<void> {
    store.set({ busy: 'reading', mode: null, display: null });
    const onWaiting = (isWaiting: boolean) => store.set({ isWaiting });
    const held = await linkedJob(readCustomModes, onWaiting).catch(() => null);
    serial = held?.serial ?? '';
    store.set({ busy: null, modes: held?.modes ?? [] });
  }
  return {
    ...store,
    readModes,
    chooseMode: (mode: number) => store.set({ mode, display: null }),
    chooseDisplay: (display: number) => store.set({ display }),
    async chooseField(field: number): Promise<void> {
      const { busy, mode, display } = store.get();
      if (busy || mode === null || display === null) return;
      store.set({ busy: 'installing', error: null });
      const isInstalled = await install({ serial, mode, display, field }, (progress) => {
        store.set({ isWaiting: progress.phase === 'waiting' });
        if (progress.phase === 'error') store.set({ error: progress.error });
      });
      store.set({ busy: null });
      if (!isInstalled) {
        // Another watch has its own sport modes.
        if (serial && lastSeenWatch()?.serial !== serial) await readModes();
        return;
      }
      showAlert(title, t.appZoneInstalledMsg);
      onClose();
    },
    /** Doesn't close during an install, because nobody would see a failure. */
    close(): void {
      if (store.get().busy !== 'installing') onClose();
    },
  };
}

/** Returns the screens that the user can edit, with their positions among all screens of the mode. */
export const editableDisplays = ({ displays }: ExerciseModeView) =>
  displays
    .map((display, position) => ({ ...display, position }))
    .filter(({ isBuiltIn, fields }) => !isBuiltIn && fields.length > 0);
