/*
 * Holds the state of a step-by-step setup in one store, which the returned methods update. `open`
 * fills it from what was saved earlier and picks the first step. From there `search`, `pick` and
 * `confirm` follow one another, and `profile` comes last, only if no body profile exists yet.
 * Whenever listening has been started or stopped, or the scale forgotten, the status is read again
 * and `onChanged` runs.
 */
import { messageOf } from '../../app/errors.ts';
import { typedNumber } from '../../base/figures.ts';
import { createStore } from '../../base/store.ts';
import { isHeightCm, type Sex } from '../../watchconfig/wearer.ts';
import { type BodyProfile, getBodyProfile, setBodyProfile } from './bodyProfile.ts';
import { getScaleAddress, setScaleAddress } from './savedScale.ts';
import {
  type FoundScale,
  findScales,
  forgetScale,
  type ScaleStatus,
  scaleStatus,
  startListening,
  stopListening,
} from './scaleService.ts';

export type Step = 'manage' | 'search' | 'pick' | 'confirm' | 'profile';

interface Setup {
  /** Null until the saved scale has been read. */
  step: Step | null;
  status: ScaleStatus;
  /** The address of the user's scale. */
  address: string | null;
  found: readonly FoundScale[];
  picked: FoundScale | null;
  searching: boolean;
  searchError: string;
  profile: BodyProfile | null;
  heightText: string;
  sex: Sex;
}

export interface SetupOptions {
  onClose(): void;
  /** Called when the saved scale, the listening or the body profile has changed. */
  onChanged(): void;
}

/** Guides the user through choosing a scale, and entering the height and sex that its estimates need. */
export function createScaleSetup({ onClose, onChanged }: SetupOptions) {
  const store = createStore<Setup>({
    step: null,
    status: scaleStatus(),
    address: null,
    found: [],
    picked: null,
    searching: false,
    searchError: '',
    profile: null,
    heightText: '',
    sex: 'M',
  });
  const goTo = (step: Step) => store.set({ step });
  const listeningChanged = () => {
    store.set({ status: scaleStatus() });
    onChanged();
  };

  return {
    ...store,
    goTo,
    close: onClose,
    async open() {
      const [address, profile] = await Promise.all([getScaleAddress(), getBodyProfile()]);
      store.set({
        step: address ? 'manage' : 'search',
        address,
        profile,
        heightText: profile ? String(profile.heightCm) : '',
        sex: profile?.sex ?? 'M',
      });
    },
    async search() {
      store.set({ searching: true, searchError: '' });
      // Both outcomes lead to the `pick` step: a failed scan becomes an empty list with a message,
      // so `searching` doesn't stay true.
      const result = await findScales().then(
        (found) => ({ found }),
        (error) => ({ found: [], searchError: messageOf(error) }),
      );
      store.set({ ...result, searching: false, step: 'pick' });
    },
    pick: (picked: FoundScale) => store.set({ picked, step: 'confirm' }),
    // Needs a scale chosen with `pick`. The address is saved before listening starts, and the
    // status is read only once that has finished.
    async confirm() {
      const address = store.get().picked!.address;
      await setScaleAddress(address);
      store.set({ address });
      await startListening();
      listeningChanged();
      const profile = await getBodyProfile();
      store.set({ profile });
      // A profile entered earlier is kept, so height and sex aren't asked for again.
      if (profile) onClose();
      else goTo('profile');
    },
    async listen(on: boolean) {
      if (on) await startListening();
      else stopListening();
      listeningChanged();
    },
    async forget() {
      // Awaited first: if it fails, the address and the step stay as they were.
      await forgetScale();
      store.set({ address: null, step: 'search' });
      listeningChanged();
    },
    typeHeight: (heightText: string) => store.set({ heightText }),
    chooseSex: (sex: Sex) => store.set({ sex }),
    async saveProfile() {
      const { heightText, sex } = store.get();
      await setBodyProfile(typedNumber(heightText), sex);
      onChanged();
      onClose();
    },
  };
}

export type ScaleSetup = ReturnType<typeof createScaleSetup>;

/**
 * Parses the text in the same way as `saveProfile`, which doesn't check the range itself, so ask
 * this before saving.
 */
export const isHeightTyped = ({ heightText }: Setup): boolean => isHeightCm(typedNumber(heightText));
