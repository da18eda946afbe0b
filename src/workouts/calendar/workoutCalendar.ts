import { t } from '../../app/texts/texts.ts';
import { fmtDate } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { shared } from '../../base/runs.ts';
import { createStore, type Store } from '../../base/store.ts';
import type { DeviceInfo } from '../../devices/watch/connector.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import type { WorkoutSchema } from '../../library/workouts/workoutSchema.ts';
import { isRecord } from '../../phone/answers.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { json, preference } from '../../phone/preferences.ts';
import { today } from '../../phone/today.ts';
import { readCustomModes } from '../../watchconfig/sportModes/readModes.ts';
import { newUid } from '../icu/eventMirror.ts';
import {
  changeEntry,
  dropEntry,
  loadPlan,
  type PlanEdit,
  putEntry,
  savePlan,
  type WorkoutPlanEntry,
} from '../plan/planStore.ts';
import { type DeviceId, fitRows, isBikeComputer } from '../steps/deviceCaps.ts';
import { defaultSteps, fromSchema } from '../steps/stepRows.ts';
import { createCompilerHandOff } from '../watchapps/compilerHandOff.ts';
import { programProblem, withDefaultLabels, withSiUnits } from '../watchapps/guidedWorkout.ts';
import {
  type CalendarDevices,
  type CalendarState,
  compiledPart,
  dayOf,
  isOutdated,
  offeredDevices,
  outdatedText,
  swimIn,
  swimOf,
  workoutIn,
  workoutName,
} from './calendarState.ts';
import { createPlanMirror } from './planMirror.ts';
import { modeForEntry, modeForSport, type SportMode } from './sportModes.ts';

/** Without accents, which not every device can write. */
const DEFAULT_NAME = either('My workout', 'Mes intervalles');

interface SwimPrefs {
  poolLength?: unknown;
  words?: unknown;
}

const swimPrefs = preference<SwimPrefs>('workoutCalendar.swimPrefs', json(isRecord), {});

const sourceOf = (workout: WorkoutSchema): string =>
  JSON.stringify(withSiUnits(withDefaultLabels(workout)), null, 2);

const workoutOf = ({ workout, workoutName: name }: WorkoutPlanEntry): WorkoutSchema =>
  workout ?? { name, steps: [] };

export type WorkoutCalendar = ReturnType<typeof createWorkoutCalendar>;

/** The plan of workouts, the editor that makes them, and the way of a watch workout through the compiler site. */
export function createWorkoutCalendar(devices: CalendarDevices) {
  const store: Store<CalendarState> = createStore<CalendarState>({
    plan: [],
    device: offeredDevices(devices)[0] ?? '',
    rows: defaultSteps(),
    name: DEFAULT_NAME,
    date: fmtDate(today()),
    mode: '',
    poolLength: 25,
    words: 'en',
    editing: null,
    pendingApp: null,
    compiledSteps: '',
    compiling: null,
    modes: [],
    isReadingModes: false,
    mirrorError: '',
  });
  const { get, set } = store;

  /** The serial number of the watch whose sport modes are known. */
  let modesOf: string | undefined;
  /** Why they aren't. */
  let unread: unknown = null;
  /** Edits that were made before the stored plan arrived. */
  let early: PlanEdit[] | null = [];
  const editPlan = (edit: PlanEdit) => {
    early?.push(edit);
    set({ plan: edit(get().plan) });
    void savePlan(edit);
  };

  const mirror = createPlanMirror(store);

  const handOff = createCompilerHandOff(t.experimentalWorkoutCalendar, (compiled) => {
    const { plan, compiling, compiledSteps } = get();
    const entry = plan.find(({ uid }) => uid === compiling?.uid);
    const steps = compiling?.steps || compiledSteps || compiledPart(buildWorkout());
    const problem = programProblem(compiled.binary, { name: '', steps: JSON.parse(steps) });
    if (problem) return showAlert(t.error, problem);
    if (!entry) return set({ pendingApp: compiled, compiledSteps: steps, compiling: null });
    // An import may have changed it meanwhile.
    if (compiledPart(workoutOf(entry)) !== compiling?.steps) return showAlert(t.error, outdatedText());
    editPlan(changeEntry(entry.uid, { compiled }));
    set({ compiling: null });
    handOff.clear();
    showAlert(t.experimentalWorkoutCalendar, t.workoutCalendarAddedMsg);
  });

  /** What stays of the entry in the editor, or else of the given one, and what a new one begins with. */
  const identity = (same?: WorkoutPlanEntry) => {
    const { plan, editing } = get();
    const before = plan.find(({ uid }) => uid === editing) ?? same;
    return {
      uid: before?.uid ?? newUid(),
      icuOwned: before?.icuOwned !== false,
      ...(before?.sport && { sport: before.sport }),
      ...(before?.icuEventId && { icuEventId: before.icuEventId }),
    };
  };
  const keep = (entry: WorkoutPlanEntry) => {
    const isNew = !get().plan.some(({ uid }) => uid === entry.uid);
    editPlan(putEntry({ ...entry, ...(entry.icuOwned ? { icuUnsent: true } : { edited: true }) }));
    set({ editing: null });
    void mirror.show(entry, isNew);
  };
  const buildWorkout = () => workoutIn(get());

  const calendar = {
    ...store,
    devices,
    editPlan,
    handOff,

    async open(): Promise<void> {
      const reading = readPlan().then(mirror.sendMissed);
      await Promise.all([readSwimPrefs(), reading, devices.watch && calendar.readModes()]);
    },
    sendMissed: mirror.sendMissed,
    /** What can't be read offers no modes. */
    readModes: shared(async () => {
      set({ isReadingModes: true });
      unread = null;
      const held = await linkedJob(readCustomModes).catch((error) => {
        unread = error;
        return null;
      });
      const modes = held?.modes.map(({ settings: { name, activityId } }) => ({ name, activityId })) ?? [];
      modesOf = held?.serial;
      set({ isReadingModes: false, modes });
      const edited = get().plan.find(({ uid }) => uid === get().editing);
      // Nobody could choose one for it until now.
      const suited = edited && !edited.modePicked && modeForSport(edited.sport, modes);
      if (suited) calendar.chooseMode(suited);
    }),
    /** A watch came or went. */
    hearWatch(watch: DeviceInfo | null): void {
      if (devices.watch && watch && watch.serial !== modesOf) void calendar.readModes();
    },
    /** For what can't do without them: waits until they are read, or reads them. Rejects when that fails. */
    async knownModes(): Promise<readonly SportMode[]> {
      if (get().isReadingModes) await calendar.readModes();
      if (!get().modes.length) await calendar.readModes();
      if (unread) throw unread;
      return get().modes;
    },

    chooseMode(mode: string): void {
      const { rows, device, modes, poolLength } = get();
      set({ mode, rows: fitRows(rows, device, swimIn(device, mode, modes), poolLength) });
    },
    setSwimming(changes: Partial<Pick<CalendarState, 'poolLength' | 'words'>>): void {
      set(changes);
      const { poolLength, words } = get();
      void swimPrefs.keep({ poolLength, words });
    },

    /** For the compiler site; what comes back belongs to the workout in the editor. */
    source(): string {
      const workout = buildWorkout();
      set({ compiling: null, pendingApp: null, compiledSteps: compiledPart(workout) });
      return sourceOf(workout);
    },
    compile(entry: WorkoutPlanEntry): void {
      const workout = workoutOf(entry);
      set({ compiling: { uid: entry.uid, steps: compiledPart(workout) } });
      void handOff.send(() => sourceOf(workout));
    },

    addForWatch(): void {
      const state = get();
      const { mode, pendingApp, poolLength } = state;
      if (!mode || !pendingApp || isOutdated(state)) {
        showAlert(t.error, mode ? t.intervalsCompilerNote : t.workoutCalendarPickModeFirst);
        return;
      }
      keep({
        date: dayOf(state),
        mode,
        modePicked: true,
        workoutName: workoutName(state),
        compiled: pendingApp,
        workout: buildWorkout(),
        device: 'suunto',
        ...(swimOf(state) === 'pool' && { poolLength }),
        ...identity(),
      });
      set({ pendingApp: null, compiledSteps: '', name: DEFAULT_NAME });
      handOff.clear();
      showAlert(t.experimentalWorkoutCalendar, t.workoutCalendarAddedMsg);
    },
    addForBike(): WorkoutPlanEntry {
      const { plan, device } = get();
      const date = dayOf(get());
      const workout = buildWorkout();
      // The editor keeps the workout: who taps twice means the entry that the first tap made.
      const same = plan.find(
        (other) =>
          other.date === date &&
          other.device === device &&
          JSON.stringify(other.workout) === JSON.stringify(workout),
      );
      const { sport: _, ...own } = identity(same);
      const entry = { date, mode: '', workoutName: workout.name, workout, device, ...own };
      keep(entry);
      return entry;
    },

    edit(entry: WorkoutPlanEntry): void {
      const { modes, mode: current, poolLength: currentLength } = get();
      const offered = offeredDevices(devices);
      const device = (entry.device as DeviceId | undefined) ?? offered[0] ?? '';
      const suggested = modeForEntry(entry, modes);
      const mode = suggested || entry.mode || current;
      const poolLength = entry.poolLength || currentLength;
      const swim = isBikeComputer(device) ? '' : swimIn(device, mode, modes);
      set({
        editing: entry.uid,
        date: fmtDate(entry.date),
        name: entry.workoutName,
        device,
        mode,
        poolLength,
        ...(entry.workout && { rows: entry.workout.steps.map((step) => fromSchema(step, swim, poolLength)) }),
        // Another day or name needs no other program.
        pendingApp: entry.compiled ?? null,
      });
      set({ compiledSteps: entry.compiled ? compiledPart(buildWorkout()) : '' });
      handOff.clear();
    },
    remove(entry: WorkoutPlanEntry): void {
      editPlan(dropEntry(entry.uid));
      if (get().editing === entry.uid) set({ editing: null });
      void mirror.remove(entry);
    },
  };
  return calendar;

  async function readSwimPrefs(): Promise<void> {
    const { poolLength, words } = await swimPrefs.get();
    if (typeof poolLength === 'number' && poolLength > 0) set({ poolLength });
    if (typeof words === 'string' && words) set({ words });
  }

  async function readPlan(): Promise<void> {
    const stored = await loadPlan();
    const edits = early ?? [];
    early = null;
    set({ plan: edits.reduce((plan, edit) => edit(plan), stored) });
  }
}
