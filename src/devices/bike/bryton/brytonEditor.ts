/*
 * Keeps what is on the device beside what the user has made of it, and moves changes between the
 * two. `load` connects, reads the profile, compares it with intervals.icu and reads the screens;
 * `edit` changes the copy in the store, and `apply` and `saveScreens` write. Both writers hand
 * over the values read earlier, so a device that holds others is refused, and `failure` then loads
 * that one. Results and errors end up in the store, where the components find them.
 */
import { messageOf } from '../../../app/errors.ts';
import { either } from '../../../base/language.ts';
import { createNewest } from '../../../base/runs.ts';
import { createStore } from '../../../base/store.ts';
import { withEjectHint } from '../../../phone/drives.ts';
import { codeOf } from '../../../phone/nativeModules.ts';
import type { Outcome } from '../outcome.ts';
import { type ComparisonState, compareWithIntervals, isCompared } from '../profileComparison.ts';
import { intervalsValues } from '../profileDiff.ts';
import { ANOTHER_BRYTON, connectBryton, disconnectBryton } from './brytonUsb.ts';
import { type GridScreen, readGrid, writeGrid } from './gridFile.ts';
import { type BrytonProfile, readProfile, writeProfile } from './profileFile.ts';
import { gridPatches } from './screenEdits.ts';

interface BrytonEditorState {
  phase: 'connecting' | 'ready' | 'error';
  error: string;
  name: string;
  profile: BrytonProfile | null;
  comparison: ComparisonState;
  isApplying: boolean;
  profileOutcome: Outcome | null;
  /** The screens on the device; null if they can't be read. */
  stored: readonly GridScreen[] | null;
  /**
   * Begins as the same array as `stored`; whatever differs from it later is unsaved. Empty if the
   * screens can't be read.
   */
  edited: readonly GridScreen[];
  isSaving: boolean;
  screensOutcome: Outcome | null;
}

/**
 * While `profile` and `stored` are null, `apply` and `saveScreens` return without doing anything.
 */
const initial: BrytonEditorState = {
  phase: 'connecting',
  error: '',
  name: '',
  profile: null,
  comparison: { trouble: '' },
  isApplying: false,
  profileOutcome: null,
  stored: null,
  edited: [],
  isSaving: false,
  screensOutcome: null,
};

const savedText = () =>
  withEjectHint(
    either(
      'Saved to the Bryton ✓ — unplug it to see the new screens.',
      'Enregistré sur le Bryton ✓ — débranchez-le pour voir les nouveaux écrans.',
    ),
    'bryton',
  );

async function readRider(): Promise<Pick<BrytonEditorState, 'profile' | 'comparison'>> {
  const profile = await readProfile();
  // Height, age and sex aren't compared: the device keeps its own.
  const { ftp, lthr, maxHr, map, weight } = profile;
  return { profile, comparison: await compareWithIntervals({ ftp, lthr, maxHr, map, weight }) };
}

/**
 * Includes the store's own functions, which are spread into the editor, so `useStore` accepts it
 * directly.
 */
export type BrytonEditor = ReturnType<typeof createBrytonEditor>;

/** Holds the Aero 60's profile and data screens, as they are on the device and as the user has edited them. */
export function createBrytonEditor() {
  const store = createStore(initial);
  const loads = createNewest();

  async function load(): Promise<void> {
    const isNewest = loads.begin();
    store.set({ phase: 'connecting', profileOutcome: null });
    let found: Partial<BrytonEditorState>;
    try {
      const { name } = await connectBryton();
      const rider = await readRider();
      // Has its own catch, so unreadable screens still give a usable profile, whereas a failed
      // connection or profile read ends in the phase 'error'.
      const screens = await readGrid().catch(() => null);
      found = {
        phase: 'ready',
        name: name || 'Bryton Aero 60',
        ...rider,
        stored: screens,
        edited: screens ?? [],
      };
    } catch (error) {
      found = { phase: 'error', error: messageOf(error) };
    }
    // Asked after all the reads: a load that has been overtaken or dropped discards what it found,
    // errors included.
    if (isNewest()) store.set(found);
  }

  /** If another device is connected now, loads its values, because the edits were made for the first one. */
  async function failure(error: unknown): Promise<Outcome> {
    // Has to finish before the caller stores the message, because `load` clears `profileOutcome`.
    if (codeOf(error) === ANOTHER_BRYTON) await load();
    return { text: messageOf(error), isFailure: true };
  }

  async function apply(): Promise<void> {
    const { comparison, isApplying, profile } = store.get();
    if (!isCompared(comparison) || isApplying || !profile) return;
    store.set({ isApplying: true, profileOutcome: null });
    try {
      await writeProfile(intervalsValues(comparison.diffs), profile);
      // Shows what the device holds now rather than what was sent. Unsaved screen edits aren't
      // touched.
      store.set(await readRider());
    } catch (error) {
      store.set({ profileOutcome: await failure(error) });
    } finally {
      store.set({ isApplying: false });
    }
  }

  async function saveScreens(): Promise<void> {
    const { stored, edited, isSaving } = store.get();
    if (!stored || isSaving) return;
    store.set({ isSaving: true, screensOutcome: null });
    try {
      const screens = await writeGrid(gridPatches(stored, edited), stored);
      const text = savedText();
      const { edited: latest } = store.get();
      // `edit` makes a new array, so a different one here means that the user went on editing
      // during the write. Those edits are kept; otherwise the screens read back replace them.
      store.set({ stored: screens, edited: latest === edited ? screens : latest, screensOutcome: { text } });
    } catch (error) {
      store.set({ screensOutcome: await failure(error) });
    } finally {
      store.set({ isSaving: false });
    }
  }

  return {
    ...store,
    load,
    apply,
    saveScreens,
    edit(page: number, change: (screen: GridScreen) => GridScreen) {
      const { edited } = store.get();
      // The other screens keep their identity, and a page that isn't there changes none of them.
      store.set({ edited: edited.map((screen) => (screen.page === page ? change(screen) : screen)) });
    },
    // Doesn't wait for the disconnection, whose failure is ignored.
    close() {
      loads.drop();
      disconnectBryton();
    },
  };
}
