import { messageOf, showError } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { addDays } from '../../base/calendarDays.ts';
import { fmtDate, typedDay } from '../../base/dates.ts';
import { s } from '../../base/defineTexts.ts';
import { either } from '../../base/language.ts';
import { createStore } from '../../base/store.ts';
import { connectBryton } from '../../devices/bike/bryton/brytonUsb.ts';
import { sendSchemaWorkout } from '../../devices/bike/bryton/workouts.ts';
import { sendWorkout } from '../../devices/bike/magene/workoutFile.ts';
import { shownWatch } from '../../devices/watch/shownWatch.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { phone } from '../../phone/phone.ts';
import { today } from '../../phone/today.ts';
import { fetchIntervalsWorkouts } from '../icu/plannedWorkouts.ts';
import type { WorkoutPlan, WorkoutPlanEntry } from '../plan/planStore.ts';
import { type CalendarSyncResult, syncCalendar } from '../plan/syncCalendar.ts';
import { DEVICE_LABELS, isBikeComputer } from '../steps/deviceCaps.ts';
import type { AppsProgress } from '../watchapps/appsOnWatch.ts';
import { compiledPart } from './calendarState.ts';
import { removedUids } from './ownEvents.ts';
import { importedText, importProblem, mergeImported, watchHeart } from './plannedImport.ts';
import { modeForEntry, type SportMode } from './sportModes.ts';
import { type Failure, withReasons } from './withReasons.ts';
import type { WorkoutCalendar } from './workoutCalendar.ts';

interface TransferState {
  /** Days, as typed. */
  importFrom: string;
  importTo: string;
  isImporting: boolean;
  isSending: boolean;
  isSendingToBryton: boolean;
  sendStatus: string;
  brytonStatus: string;
  syncProgress: AppsProgress | null;
  syncResult: CalendarSyncResult | null;
}

const IMPORTED_DAYS = 14;

export type Transfers = ReturnType<typeof createTransfers>;

/** Brings workouts into the plan, and from it onto the watch and the bike computers. */
export function createTransfers(calendar: WorkoutCalendar) {
  const { devices } = calendar;
  const store = createStore<TransferState>({
    importFrom: fmtDate(today()),
    importTo: fmtDate(addDays(today(), IMPORTED_DAYS)),
    isImporting: false,
    isSending: false,
    isSendingToBryton: false,
    sendStatus: '',
    brytonStatus: '',
    syncProgress: null,
    syncResult: null,
  });
  const { get, set } = store;

  const toBryton = (entry: WorkoutPlanEntry) =>
    entry.workout && sendSchemaWorkout({ ...entry.workout, name: nameOnBryton(entry, calendar.get().plan) });

  async function sendEntry(device: 'bryton' | 'magene', entry: WorkoutPlanEntry): Promise<void> {
    if (!entry.workout) return;
    if (device === 'bryton') {
      await connectBryton();
      await toBryton(entry);
      return;
    }
    const { ok, error } = await sendWorkout(devices.magene ?? '', entry.workout, entry.workoutName);
    if (!ok) throw new Error(error || either('send failed', 'échec de l’envoi'));
  }

  return {
    ...store,
    async importPlanned(): Promise<void> {
      if (get().isImporting || importProblem(get())) return;
      set({ isImporting: true });
      try {
        await calendar.sendMissed();
        const heart = devices.watch ? await watchHeart() : {};
        const [from, to] = [get().importFrom, get().importTo].map(typedDay);
        const { mode } = calendar.get();
        const there = { from: from!, to: to!, ...(await fetchIntervalsWorkouts(from!, to!, mode, heart)) };
        const removed = await removedUids();
        const outcome = mergeImported(calendar.get().plan, there, removed);
        calendar.takeOver(outcome);
        showAlert(t.experimentalWorkoutCalendar, importedText(there, outcome, devices.watch));
      } catch (error) {
        showError(error);
      } finally {
        set({ isImporting: false });
      }
    },

    async syncWatch(): Promise<void> {
      set({ syncResult: null, syncProgress: { phase: 'reading' } });
      const watch = shownWatch();
      let modes: readonly SportMode[];
      try {
        // An empty plan takes the last workouts off the watch: it has to be the user's.
        await calendar.knowPlan();
        modes = await calendar.knownModes();
      } catch (error) {
        return set({ syncProgress: { phase: 'error', error: messageOf(error) || t.unknownError } });
      }
      const { plan, mode: chosen } = calendar.get();
      const entries = plan
        .filter(({ device }) => !isBikeComputer(device))
        .map((entry) => {
          const picked = modeForEntry(entry, modes);
          return { ...entry, mode: picked || entry.mode || chosen };
        });
      const report = (syncProgress: AppsProgress) => set({ syncProgress });
      set({ syncResult: await syncCalendar(entries, phone().clock.now(), true, report, watch) });
    },

    async sendOne(device: 'bryton' | 'magene', entry: WorkoutPlanEntry): Promise<void> {
      if (get().isSending) return;
      const label = DEVICE_LABELS[device];
      const { workoutName: name } = entry;
      set({
        isSending: true,
        sendStatus: either(`Sending “${name}” to ${label}…`, `Envoi de « ${name} » vers ${label}…`),
      });
      const sendStatus = await sendEntry(device, entry).then(
        () => either(`Sent “${name}” to ${label} ✓`, `« ${name} » envoyée vers ${label} ✓`),
        (error) => `${label}: ${messageOf(error)}`,
      );
      set({ isSending: false, sendStatus });
    },

    async sendAllToBryton(): Promise<void> {
      const entries = calendar.get().plan.filter(({ workout, device }) => workout && device !== 'magene');
      if (!entries.length) {
        const none = either('There is no workout to send yet.', 'Il n’y a pas encore de séance à envoyer.');
        return set({ brytonStatus: none });
      }
      set({ isSendingToBryton: true, brytonStatus: '' });
      const brytonStatus = await connectBryton()
        .then(() => sendEach(entries, toBryton))
        .then((outcome) => sentText('Bryton', outcome), messageOf);
      set({ isSendingToBryton: false, brytonStatus });
    },

    async sendAllToMagene(): Promise<void> {
      const entries = calendar
        .get()
        .plan.filter(({ workout, device, date }) => workout && device !== 'bryton' && date >= today())
        .sort((a, b) => (a.date < b.date ? -1 : Number(a.date > b.date)));
      if (!entries.length) {
        const none = either(
          'No workout is planned for the Magene from today on.',
          'Aucune séance n’est prévue pour le Magene à partir d’aujourd’hui.',
        );
        return set({ sendStatus: none });
      }
      set({ isSending: true });
      const outcome = await sendEach(entries, (entry) => sendEntry('magene', entry));
      set({ isSending: false, sendStatus: sentText('Magene C406', outcome) });
    },
  };
}

/** There, a workout replaces another one of its name: every week's "Tempo" with steps of its own begins with its day. */
function nameOnBryton({ date, workout, workoutName }: WorkoutPlanEntry, plan: WorkoutPlan): string {
  const name = workout?.name || workoutName;
  const hasTwin = plan.some(
    (other) =>
      other.workout &&
      workout &&
      (other.workout.name || other.workoutName) === name &&
      compiledPart(other.workout) !== compiledPart(workout),
  );
  return hasTwin ? `${date.slice(5)} ${name}` : name;
}

interface Outcome {
  sent: number;
  failed: Failure[];
}

async function sendEach(
  entries: WorkoutPlan,
  send: (entry: WorkoutPlanEntry) => Promise<unknown> | undefined,
): Promise<Outcome> {
  const outcome: Outcome = { sent: 0, failed: [] };
  for (const entry of entries) {
    try {
      await send(entry);
      outcome.sent++;
    } catch (error) {
      outcome.failed.push({ name: entry.workoutName, reason: messageOf(error) || t.unknownError });
    }
  }
  return outcome;
}

const sentText = (label: string, { sent, failed }: Outcome) =>
  either(
    `${sent} workout${s(sent)} sent to ${label}.`,
    `${sent} séance${s(sent)} envoyée${s(sent)} vers ${label}.`,
  ) + withReasons(either('Failed', 'En échec'), failed);
