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
  /** What is going on with the watch. */
  job: EditProgress | null;
  /** What the watch gave last, with the change that is on its way there. */
  held: CustomModes | null;
  readError: string | null;
}

export type SportModes = ReturnType<typeof createSportModes>;

/** What each part of the screen that shows one mode works with. */
export interface ModeProps {
  modes: SportModes;
  mode: ExerciseModeView;
  position: number;
}

/** What the list of sport modes and the editor show, and all that they can do. Failures are told to the user. */
export function createSportModes() {
  const store = createStore<SportModesState>({ job: null, held: null, readError: null });
  const held = () => store.get().held;
  const report = (job: EditProgress) => store.set({ job });
  const inTurn = (work: () => Promise<void>) => {
    const begin = () => report({ phase: isBleTransportActive() ? 'reading' : 'connecting' });
    begin();
    return linkedJob(work, (isWaiting) => (isWaiting ? report({ phase: 'waiting' }) : begin()));
  };

  /** It never fails. */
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
   * One job that makes a change to what was on show `before`, and ends with what the watch then holds. When the link was
   * lost on the way nobody knows what that is, and nothing is shown until the watch is back.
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
    // It may be back already.
    if (!after) await read();
  }

  /** A few bytes of one mode. */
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

  /** `before` is what the user was asked about: another watch may be there by now, and be read just then. */
  async function changeMenu(
    before: CustomModes | null,
    plan: (tree: CustomModesTree, variant?: string) => CustomModesTree[],
  ): Promise<void> {
    await lastRead;
    await change(({ variant }) => applySportModeEdit((tree) => plan(tree, variant), report), before);
  }

  return {
    ...store,
    /** Begins anew: another watch may be there. */
    open() {
      store.set({ held: null });
      return read();
    },
    /** Reads again when something else has written sport modes, or a watch is there that isn't shown. */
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

/** The list and the editor are two screens that show the same modes. */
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
