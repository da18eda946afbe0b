/*
 * Keeps the state behind the screen that edits a C406, and carries out what the user asks of the
 * device. A load reads profile, settings and pages over one connection and sets both the stored
 * and the edited copies from them. Edits touch only the edited copies, without contacting the
 * device. An action goes through exchange, which lets one run at a time, and the stored copy is
 * then replaced by what the device reports back. Errors end up in the state as text.
 */
import { messageOf } from '../../../app/errors.ts';
import { either } from '../../../base/language.ts';
import { createNewest, type OnWaiting } from '../../../base/runs.ts';
import { createStore } from '../../../base/store.ts';
import { getKnownMagene, type KnownMagene } from '../bikePreferences.ts';
import type { Outcome } from '../outcome.ts';
import { type ComparisonState, compareWithIntervals, isCompared } from '../profileComparison.ts';
import { intervalsValues } from '../profileDiff.ts';
import { type PageLayout, readPages, writePages } from './dataPages.ts';
import { altitudeCorrect, withMagene } from './device.ts';
import { type MageneSettings, readSettings, writeSettings } from './deviceSettings.ts';
import { type MageneProfile, readProfile, setProfile } from './riderProfile.ts';

export type MageneAction = 'altitude' | 'profile' | 'pages' | 'settings';

interface MageneEditorState {
  /** "none": no device has been paired yet. */
  phase: 'loading' | 'ready' | 'error' | 'none';
  /** Whether another job is still using the device. */
  isWaiting: boolean;
  /**
   * Belongs to the phase "error" and has no meaning in the others.
   */
  error: string;
  device: KnownMagene | null;
  /** Null if the device doesn't send it, like the stored settings and pages below. */
  profile: MageneProfile | null;
  comparison: ComparisonState;
  /**
   * What the device last reported. The edited copy in settings starts out equal to it, and the
   * difference between the two is what a save sends.
   */
  storedSettings: MageneSettings | null;
  settings: MageneSettings;
  storedPages: PageLayout | null;
  pages: PageLayout;
  /** The running action. Only one runs at a time. */
  busy: '' | MageneAction;
  /** The outcome of the last action. */
  outcome: (Outcome & { action: MageneAction }) | null;
}

const initial: MageneEditorState = {
  phase: 'loading',
  isWaiting: false,
  error: '',
  device: null,
  profile: null,
  comparison: { trouble: '' },
  storedSettings: null,
  settings: {},
  storedPages: null,
  pages: [],
  busy: '',
  outcome: null,
};

/** The settings that the user changed. */
export const settingsChanges = ({
  storedSettings,
  settings,
}: Pick<MageneEditorState, 'storedSettings' | 'settings'>): MageneSettings =>
  Object.fromEntries(
    Object.entries(settings).filter(
      ([field, value]) => storedSettings && value !== storedSettings[field as keyof MageneSettings],
    ),
  );

/**
 * Compares the contents, so an edit that is undone counts as no change, while a different order of
 * screens or fields counts. Pages that couldn't be read are never changed.
 */
export const arePagesChanged = ({ storedPages, pages }: MageneEditorState): boolean =>
  storedPages !== null && JSON.stringify(pages) !== JSON.stringify(storedPages);

export type MageneEditor = ReturnType<typeof createMageneEditor>;

/** Holds the C406's profile, settings and data screens, as they are on the device and as the user has edited them. */
export function createMageneEditor() {
  const store = createStore(initial);
  // Tells an overtaken load that a newer one has begun, so that its late result doesn't replace
  // the newer state.
  const loads = createNewest();

  async function load(): Promise<void> {
    const isNewest = loads.begin();
    store.set({ phase: 'loading', outcome: null });
    const device = await getKnownMagene();
    const onWaiting = (isWaiting: boolean) => isNewest() && store.set({ isWaiting });
    // Device errors come back from read as a state, so they don't make load reject.
    const found = device ? await read(device, onWaiting) : { phase: 'none' as const };
    if (isNewest()) store.set({ device, ...found });
  }

  async function read({ address }: KnownMagene, onWaiting: OnWaiting): Promise<Partial<MageneEditorState>> {
    // The reads run one after another over the same connection. Only a failure of the pages is
    // tolerated and gives null; an error thrown by the other two fails the whole load.
    const readAll = async () =>
      [await readProfile(), await readSettings(), await readPages().catch(() => null)] as const;
    try {
      // The connection is closed again before the comparison below starts, so the device isn't
      // kept busy by it.
      const [profile, storedSettings, storedPages] = await withMagene(address, readAll, onWaiting);
      return {
        phase: 'ready',
        profile,
        comparison: await compareWithIntervals(profile ?? {}),
        storedSettings,
        settings: storedSettings ?? {},
        storedPages,
        pages: storedPages ?? [],
      };
    } catch (error) {
      return { phase: 'error', error: messageOf(error) };
    }
  }

  /** Runs one action at a time with the device, and stores its outcome. */
  async function exchange(action: MageneAction, work: (address: string) => Promise<string>): Promise<void> {
    const { device, busy } = store.get();
    // A second action is dropped without an outcome, not queued.
    if (!device || busy) return;
    store.set({ busy: action, outcome: null });
    const outcome = await work(device.address).then(
      (text): Outcome => ({ text }),
      (error): Outcome => ({ text: messageOf(error), isFailure: true }),
    );
    // Cleared in the same step as the outcome is set, whether the work succeeded or threw.
    store.set({ busy: '', outcome: { action, ...outcome } });
  }

  async function calibrateAltitude(address: string): Promise<string> {
    if (!(await withMagene(address, altitudeCorrect))) {
      throw new Error(either('Altitude calibration failed', 'La calibration de l’altitude a échoué'));
    }
    return either('Altitude calibrated from the C406’s GPS ✓', 'Altitude calibrée d’après le GPS du C406 ✓');
  }

  async function applyProfile(address: string): Promise<string> {
    const { comparison } = store.get();
    // Without a finished comparison there are no values to take over, and setProfile gets an empty
    // set.
    const values = isCompared(comparison) ? intervalsValues(comparison.diffs) : {};
    // The profile is read back only if setProfile reports success, and a missing result from
    // either one leads to the error below.
    const profile = await withMagene(address, async () => (await setProfile(values)) && readProfile());
    if (!profile) {
      throw new Error(either('The C406 didn’t accept the profile', 'Le C406 n’a pas accepté le profil'));
    }
    // The comparison is made anew from what the device now has, and both are stored together once
    // it is there.
    store.set({ profile, comparison: await compareWithIntervals(profile) });
    return either('Profile saved ✓', 'Profil enregistré ✓');
  }

  async function savePages(address: string): Promise<string> {
    // The pages are taken when the connection is open, so edits made while waiting for another job
    // are still included.
    const pages = await withMagene(address, () => writePages(store.get().pages));
    // The edited pages stay, because the user may have continued editing since.
    store.set({ storedPages: pages });
    return either('Data screens saved ✓', 'Écrans de données enregistrés ✓');
  }

  async function saveSettings(address: string): Promise<string> {
    // A snapshot, because the user can go on editing during the write.
    const sent = store.get();
    const stored = await withMagene(address, () => writeSettings(settingsChanges(sent)));
    // Treating the sent settings as the stored ones yields just the later edits. If hrAlert 170
    // was sent and backlightDuration was then set to 60, only the latter is left; it is laid over
    // the device's answer and remains unsaved.
    const editedSince = settingsChanges({ storedSettings: sent.settings, settings: store.get().settings });
    if (stored) store.set({ storedSettings: stored, settings: { ...stored, ...editedSince } });
    return either('Settings saved ✓', 'Réglages enregistrés ✓');
  }

  return {
    ...store,
    load,
    close: loads.drop,
    // Merges the given fields into the edited settings, whereas setPages replaces the whole
    // layout.
    change: (changes: MageneSettings) => store.set({ settings: { ...store.get().settings, ...changes } }),
    setPages: (pages: PageLayout) => store.set({ pages }),
    calibrateAltitude: () => exchange('altitude', calibrateAltitude),
    applyProfile: () => exchange('profile', applyProfile),
    savePages: () => exchange('pages', savePages),
    saveSettings: () => exchange('settings', saveSettings),
  };
}
