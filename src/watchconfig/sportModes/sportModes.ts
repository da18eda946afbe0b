import { messageOf, showError } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import { createStore } from '../../base/store.ts';
import { type DeviceInfo, isBleTransportActive } from '../../devices/watch/connector.ts';
import { customModesWrites } from '../../devices/watch/customModesCache.ts';
import { expectShownWatch } from '../../devices/watch/shownWatch.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { writeWhole } from '../../devices/watch/wholeWrites.ts';
import { showToast } from '../../phone/dialogs.ts';
import { perPhone } from '../../phone/phone.ts';
import { applySportModeEdit, type EditProgress } from './applyEdit.ts';
import { type ExerciseModeView, fieldView, type ModeChanges } from './decode.ts';
import { createMultisport, createSportMode, deleteMultisport, deleteSportMode } from './editMenu.ts';
import { changeLegacyMode } from './legacyModes.ts';
import type { ModeRef } from './modeRef.ts';
import { changeFieldType, changeMode } from './patchRegion.ts';
import { type CustomModes, readCustomModes } from './readModes.ts';
import { modesImage, readModesImage } from './regionOnWatch.ts';
import type { CustomModesTree } from './tree.ts';

interface SportModesState {
  /** The running job with the watch. */
  job: EditProgress | null;
  /** What the watch last reported, with the change that is being written. */
  held: CustomModes | null;
  readError: string | null;
}

export type SportModes = ReturnType<typeof createSportModes>;

/** The props of each part of the screen that shows one mode. */
export interface ModeProps {
  modes: SportModes;
  mode: ExerciseModeView;
  position: number;
}

/** The state and the actions of the list of sport modes and of the editor. Failures are shown to the user. */
export function createSportModes() {
  const store = createStore<SportModesState>({ job: null, held: null, readError: null });
  const held = () => store.get().held;
  const report = (job: EditProgress) => store.set({ job });
  const inTurn = (work: () => Promise<void>) => {
    const begin = () => report({ phase: isBleTransportActive() ? 'reading' : 'connecting' });
    begin();
    return linkedJob(work, (isWaiting) => (isWaiting ? report({ phase: 'waiting' }) : begin()));
  };

  /** Never rejects. */
  let lastRead = Promise.resolve();

  function read(): Promise<void> {
    if (store.get().job) return Promise.resolve();
    lastRead = readNow();
    return lastRead;
  }

  async function readNow(): Promise<void> {
    store.set({ readError: null });
    try {
      await inTurn(async () => {
        report({ phase: 'reading' });
        store.set({ held: await readCustomModes() });
      });
    } catch (error) {
      store.set({ held: null, readError: messageOf(error) });
    }
    store.set({ job: null });
  }

  /**
   * Changes the modes that were shown `before`, and reads the watch again in the same job. If the connection is lost
   * meanwhile, nobody knows what the watch holds, and nothing is shown until it is back.
   */
  async function change(
    make: (before: CustomModes) => Promise<void>,
    before = held(),
    shown = held(),
  ): Promise<void> {
    if (store.get().job || !before) return;
    let after = held();
    store.set({ held: shown });
    try {
      await inTurn(async () => {
        try {
          await expectShownWatch(before.serial);
          await make(before);
        } finally {
          after = await readCustomModes({ afterEdit: true }).catch(() => null);
        }
      });
      showToast(either('Saved on the watch', 'Enregistré sur la montre'));
    } catch (error) {
      showError(error);
    }
    store.set({ held: after, job: null });
    // The watch may be back already.
    if (!after) await read();
  }

  /** Changes a few bytes of one mode. */
  function changeInPlace(
    position: number,
    expected: (mode: ExerciseModeView) => ExerciseModeView,
    patch: (image: Uint8Array, mode: ModeRef) => Uint8Array,
  ): Promise<void> {
    const before = held();
    const mode = before?.modes[position];
    if (!mode) return Promise.resolve();
    return change(
      async ({ isLegacy }) => {
        report({ phase: 'writing', step: 1, totalSteps: 1 });
        const image = await readModesImage(isLegacy, true);
        const changed = patch(image, { name: mode.settings.name, position });
        await writeWhole([modesImage(changed, image, isLegacy)]);
      },
      before,
      { ...before, modes: before.modes.with(position, expected(mode)) },
    );
  }

  /** `before`: the modes that the user was asked about. Another watch may be connected by now, and just being read. */
  async function changeMenu(
    before: CustomModes | null,
    plan: (tree: CustomModesTree, variant?: string) => CustomModesTree[],
  ): Promise<void> {
    await lastRead;
    await change(({ variant }) => applySportModeEdit((tree) => plan(tree, variant), report), before);
  }

  return {
    ...store,
    /** Starts over, because another watch may be connected. */
    open() {
      store.set({ held: null });
      return read();
    },
    /** Reads again if something else has written sport modes, or if the linked watch isn't the one on the screen. */
    async catchUp(linked: DeviceInfo | null = null) {
      const { held } = store.get();
      const isOld = held && held.atWrite !== customModesWrites();
      if (isOld || (linked && linked.serial !== held?.serial)) await read();
    },
    changeMode(position: number, changes: ModeChanges) {
      const patch = store.get().held?.isLegacy ? changeLegacyMode : changeMode;
      return changeInPlace(
        position,
        (mode) => ({ ...mode, settings: { ...mode.settings, ...changes } }),
        (image, mode) => patch(image, mode, changes),
      );
    },
    changeFieldType: (position: number, display: number, field: number, type: number) =>
      changeInPlace(
        position,
        (mode) => withFieldType(mode, display, field, type),
        (image, mode) => changeFieldType(image, mode, display, field, type),
      ),
    create: (name: string, activityId: number, asked = held()) =>
      changeMenu(asked, (tree, variant) => createSportMode(tree, name, activityId, { variant })),
    createMultisport: (name: string, activityId: number, legs: readonly ModeRef[], asked = held()) =>
      changeMenu(asked, (tree, variant) => createMultisport(tree, name, activityId, legs, { variant })),
    remove: (mode: ModeRef, asked = held()) => changeMenu(asked, (tree) => deleteSportMode(tree, mode)),
    removeMultisport: (entry: ModeRef, asked = held()) =>
      changeMenu(asked, (tree) => deleteMultisport(tree, entry)),
  };
}

/** Shared by the list and the editor, which are two screens with the same modes. */
export const sportModes = perPhone(createSportModes);

function withFieldType(
  mode: ExerciseModeView,
  display: number,
  field: number,
  type: number,
): ExerciseModeView {
  const displays = mode.displays.map((screen, at) =>
    at === display
      ? {
          ...screen,
          fields: screen.fields.map((shown, place) =>
            place === field ? fieldView(shown.index, type, shown.shortcuts) : shown,
          ),
        }
      : screen,
  );
  return { ...mode, displays };
}
