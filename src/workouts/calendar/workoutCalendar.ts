/*
 * Joins the editor for workouts, the stored plan, the sport modes of the watch and the compiler
 * site around one store. `source` notes the steps that it gives out, and a program that comes back
 * is checked against them before it goes into an entry or waits in the editor. Saving puts the
 * workout into the plan and passes it on to the mirror without waiting. The editor belongs to an
 * entry while `editing` has its uid; otherwise it holds a new workout. Newly read sport modes can
 * still change the mode and the steps of the entry in the editor.
 */
import { t } from '../../app/texts/texts.ts';
import { sameBytes } from '../../base/bytes.ts';
import { fmtDate } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { createStore, type Store } from '../../base/store.ts';
import type { DeviceInfo } from '../../devices/watch/connector.ts';
import type { WorkoutSchema } from '../../library/workouts/workoutSchema.ts';
import { isRecord } from '../../phone/answers.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { json, preference } from '../../phone/preferences.ts';
import { today } from '../../phone/today.ts';
import { loadHrProfile } from '../../watchconfig/wearer.ts';
import { newUid } from '../icu/eventMirror.ts';
import { changeEntry, dropEntry, putEntry, type WorkoutPlanEntry } from '../plan/planStore.ts';
import { type DeviceId, fitRows, isBikeComputer } from '../steps/deviceCaps.ts';
import { defaultSteps, fromSchema } from '../steps/stepRows.ts';
import type { CompiledApp } from '../watchapps/compiledApp.ts';
import { createCompilerHandOff } from '../watchapps/compilerHandOff.ts';
import { programProblem } from '../watchapps/guidedWorkout.ts';
import { programKey } from '../watchapps/ruleIds.ts';
import { workoutSource } from '../watchapps/watchSource.ts';
import {
  type CalendarDevices,
  type CalendarState,
  compiledPart,
  isOutdated,
  offeredDevices,
  outdatedText,
  swimIn,
  workoutIn,
} from './calendarState.ts';
import { editedEntry, keepsSteps, openedEntry } from './editedEntry.ts';
import { createHeldPlan } from './heldPlan.ts';
import { createPlanMirror } from './planMirror.ts';
import type { PlanImport } from './plannedImport.ts';
import { modeForEntry, modeForSport } from './sportModes.ts';
import { createWatchModes } from './watchModes.ts';

/** The names have no accents, because not every device can write them. */
const DEFAULT_NAME = either('My workout', 'Ma séance');

interface SwimPrefs {
  poolLength?: unknown;
  words?: unknown;
}

/**
 * The fields are `unknown`, because only the outer record is checked on loading. `readSwimPrefs`
 * checks the values.
 */
const swimPrefs = preference<SwimPrefs>('workoutCalendar.swimPrefs', json(isRecord), {});

/**
 * An entry without a workout counts as one without steps, so that its steps can be compared like
 * those of the others.
 */
const workoutOf = ({ workout, workoutName: name }: WorkoutPlanEntry): WorkoutSchema =>
  workout ?? { name, steps: [] };

/**
 * Mode, pool length and words are left out, so they carry over from one workout to the next.
 */
const freshWorkout = (devices: CalendarDevices) => ({
  device: offeredDevices(devices)[0] ?? '',
  rows: defaultSteps(),
  name: DEFAULT_NAME,
  date: fmtDate(today()),
  editing: null,
  opened: null,
  pendingApp: null,
  compiledSteps: '',
});

export type WorkoutCalendar = ReturnType<typeof createWorkoutCalendar>;

/** The workout plan, the editor for workouts, and the exchange with the compiler site. */
export function createWorkoutCalendar(devices: CalendarDevices) {
  const store: Store<CalendarState> = createStore<CalendarState>({
    plan: [],
    isEditorOpen: false,
    ...freshWorkout(devices),
    mode: '',
    poolLength: 25,
    words: 'en',
    compiling: null,
    modes: [],
    isReadingModes: false,
    mirrorError: '',
  });
  const { get, set } = store;

  const { editPlan, knowPlan } = createHeldPlan(store);
  const mirror = createPlanMirror(store);

  const handOff = createCompilerHandOff(t.experimentalWorkoutCalendar, (compiled) => {
    const { plan, compiling, compiledSteps } = get();
    const entry = plan.find(({ uid }) => uid === compiling?.uid);
    // The steps that the program must fit, as JSON: those of the entry it was requested for, else
    // those last given out for the editor, else those in the editor now. The last case covers a
    // program that arrives without a request. The length of the array is the number of steps.
    const steps = compiling?.steps || compiledSteps || compiledPart(buildWorkout());
    const problem =
      programProblem(compiled.binary, JSON.parse(steps).length) ?? problemOfAnother(compiled, steps);
    if (problem) return showAlert(t.error, problem);
    // Without an entry, because none was requested or it was removed meanwhile, the program waits
    // in the editor. Its steps are kept with it, so that `save` can tell whether they have changed
    // since.
    if (!entry) return set({ pendingApp: compiled, compiledSteps: steps, compiling: null });
    // An import may have changed the entry in the meantime.
    if (compiledPart(workoutOf(entry)) !== compiling?.steps) return showAlert(t.error, outdatedText());
    editPlan(changeEntry(entry.uid, { compiled }));
    stopCompiling();
    showAlert(t.experimentalWorkoutCalendar, t.workoutCalendarAddedMsg);
  });

  /**
   * Returns why this can't be the right program. The result for a workout that was compiled earlier is often still on
   * the clipboard.
   */
  function problemOfAnother({ binary }: CompiledApp, steps: string): string | null {
    const isIt = ({ compiled }: WorkoutPlanEntry) =>
      compiled !== undefined && sameBytes(programKey(compiled.binary), programKey(binary));
    // Entries with equal steps may share a program. Only one that has this program with different
    // steps shows that it belongs to another workout.
    const other = get().plan.find((entry) => isIt(entry) && compiledPart(workoutOf(entry)) !== steps);
    if (!other) return null;
    return either(
      `This is the program for “${other.workoutName}”. Bring back the one that the site made for this workout.`,
      `C’est le programme de « ${other.workoutName} ». Rapportez celui que le site a créé pour cette séance.`,
    );
  }

  const stopCompiling = () => {
    set({ compiling: null });
    handOff.clear();
  };

  /** The entry in the editor. */
  const edited = () => get().plan.find(({ uid }) => uid === get().editing);
  /** A new workout stays in the editor for the next time, even if it is half done. */
  const closeEditor = () => {
    // Spreading `false` adds nothing, so the reset happens only after editing an entry.
    set({ isEditorOpen: false, ...(get().editing !== null && freshWorkout(devices)) });
    handOff.clear();
  };
  const buildWorkout = () => workoutIn(get());

  const watchModes = createWatchModes(store, (modes) => {
    const entry = edited();
    // Until now, nobody could choose a mode for it.
    const suited = entry && !entry.modePicked && modeForSport(entry.sport, modes);
    if (!suited) return;
    // Has to be asked before `chooseMode`, which may rewrite the steps for the mode. If nothing
    // was changed before, the opened state is taken anew below, so that this fitting doesn't count
    // as an edit by the user.
    const isUntouched = keepsSteps(get());
    calendar.chooseMode(suited);
    if (isUntouched) set({ opened: openedEntry(get(), entry, suited) });
  });

  const calendar = {
    ...store,
    devices,
    editPlan,
    handOff,

    async open(): Promise<void> {
      // A plan that can't be read doesn't make opening fail, and `sendMissed` runs in either case.
      // A watch sync asks for the plan again and reports the error then.
      const reading = knowPlan()
        .catch(() => {})
        .then(mirror.sendMissed);
      await Promise.all([readSwimPrefs(), reading, devices.watch && watchModes.readModes()]);
    },
    knowPlan,
    sendMissed: mirror.sendMissed,
    ...watchModes,
    // Must come after the spread of `watchModes`, whose own `hearWatch` would otherwise replace it
    // and read modes even in a calendar without a watch.
    hearWatch(watch: DeviceInfo | null): void {
      if (devices.watch) watchModes.hearWatch(watch);
    },

    chooseMode(mode: string): void {
      const { rows, device, modes, poolLength } = get();
      // Fits the steps to the mode in the same update, so the screen never sees the new mode with
      // the old units. For example, 0.4 km becomes 400 m in a pool mode.
      set({ mode, rows: fitRows(rows, device, swimIn(device, mode, modes), poolLength) });
    },
    setSwimming(changes: Partial<Pick<CalendarState, 'poolLength' | 'words'>>): void {
      set(changes);
      const { poolLength, words } = get();
      // Keeps both values, even if only one has changed, because they are stored together as one
      // record.
      void swimPrefs.keep({ poolLength, words });
    },

    /**
     * Returns the source for the compiler site. The resulting program belongs to the entry or, without one, to the
     * workout in the editor.
     */
    async source(entry?: WorkoutPlanEntry): Promise<string> {
      const workout = entry ? workoutOf(entry) : buildWorkout();
      const steps = compiledPart(workout);
      // Happens before the `await` below, so the steps are already noted when a caller doesn't
      // wait for the source.
      if (entry) set({ compiling: { uid: entry.uid, steps } });
      else set({ compiling: null, pendingApp: null, compiledSteps: steps });
      return workoutSource(workout, entry ?? edited() ?? {}, await loadHrProfile());
    },
    compile: (entry: WorkoutPlanEntry) => void handOff.send(() => calendar.source(entry)),
    stopCompiling,

    /**
     * Saves the workout in the editor. A new workout for the watch needs its program; a changed one can get it later.
     */
    save(): WorkoutPlanEntry | undefined {
      const state = get();
      const before = edited();
      const isNewOnWatch = !before && !isBikeComputer(state.device);
      // Also refuses a program whose steps have changed since it was compiled. Existing entries
      // and those for bike computers skip this check.
      if (isNewOnWatch && !(state.mode && state.pendingApp && !isOutdated(state))) {
        showAlert(t.error, state.mode ? t.intervalsCompilerNote : t.workoutCalendarPickModeFirst);
        return undefined;
      }
      // A new workout gets its own uid, so the same ride can be planned twice on one day. An
      // existing entry keeps its uid and is replaced.
      const made = editedEntry(state, before ?? { date: '', workoutName: '', uid: newUid() });
      // Only an explicit `false` keeps an entry from being marked as owned and unsent; a missing
      // value counts as owned.
      const entry = { ...made, ...(made.icuOwned !== false && { icuOwned: true, icuUnsent: true }) };
      editPlan(putEntry(entry));
      closeEditor();
      // Not awaited, so the workout is in the plan and the editor is closed whether or not the
      // mirror succeeds. `before` was looked up at the start, since closing the editor resets
      // `editing`.
      void mirror.show(entry, !before);
      if (isNewOnWatch) {
        // `closeEditor` leaves a new workout in place. Its program now belongs to the saved entry,
        // so it is taken out here, while steps and mode stay for the next one.
        set({ pendingApp: null, compiledSteps: '', name: DEFAULT_NAME });
        showAlert(t.experimentalWorkoutCalendar, t.workoutCalendarAddedMsg);
      }
      return entry;
    },

    create: () => set({ isEditorOpen: true }),
    edit(entry: WorkoutPlanEntry): void {
      const { modes, mode: current, poolLength: currentLength } = get();
      // An entry without a device is for any device. It stays so unless somebody chooses one.
      const device = (entry.device as DeviceId | undefined) ?? (devices.watch ? 'suunto' : '');
      // Kept apart from `mode`, which may be just what the editor had before. `openedEntry` gets
      // the entry's own mode, or "" if it has none.
      const ownMode = modeForEntry(entry, modes);
      const mode = ownMode || current;
      const poolLength = entry.poolLength || currentLength;
      // Depends on device and mode, and decides how distances are shown: 400 m in a 50 m pool
      // become 8 lengths.
      const swim = swimIn(device, mode, modes);
      set({
        isEditorOpen: true,
        editing: entry.uid,
        date: fmtDate(entry.date),
        name: entry.workoutName,
        device,
        mode,
        poolLength,
        ...(entry.workout && { rows: entry.workout.steps.map((step) => fromSchema(step, swim, poolLength)) }),
        // A new date or name doesn't need a new program.
        pendingApp: entry.compiled ?? null,
      });
      // A second step, because `buildWorkout` and `openedEntry` read the store and need the values
      // set above. The steps are taken from the editor's rows rather than the entry, so that later
      // comparisons are between workouts built in the same way.
      set({
        compiledSteps: entry.compiled ? compiledPart(buildWorkout()) : '',
        opened: openedEntry(get(), entry, ownMode),
      });
    },
    closeEditor,
    /** Applies the changes of an import to the plan. */
    takeOver({ changed, gone }: PlanImport): void {
      const edits = [
        ...changed.map(({ entry }) => putEntry(entry)),
        ...gone.map(({ uid }) => dropEntry(uid)),
      ];
      // Applies all edits in one go, in order: first the changed entries, then the removals.
      editPlan((plan) => edits.reduce((soFar, edit) => edit(soFar), plan));
      // The contents of the editor can still become a new workout.
      if (!edited()) set({ editing: null, opened: null });
    },
    remove(entry: WorkoutPlanEntry): void {
      editPlan(dropEntry(entry.uid));
      void mirror.remove(entry);
    },
  };
  return calendar;

  async function readSwimPrefs(): Promise<void> {
    // Values of the wrong type, an empty text or a length that isn't positive are ignored, and the
    // store keeps what it has, at first 25 and "en". Distances are converted to lengths with the
    // pool length, so 0 would make no sense.
    const { poolLength, words } = await swimPrefs.get();
    if (typeof poolLength === 'number' && poolLength > 0) set({ poolLength });
    if (typeof words === 'string' && words) set({ words });
  }
}
