/*
 * Moves workouts between the calendar's plan and the places they come from or go to, and keeps the
 * progress and result of each transfer in a store for the screen. The plan stays with the
 * calendar: every transfer reads it from there, and an import hands its changes back through
 * `takeOver`. A watch sync first makes sure that the plan and the sport modes are known, then
 * passes copies of the entries with their modes filled in to `syncCalendar`. Both ways of sending
 * to a bike computer go through `send`, which keeps one status for each bike.
 */
import { messageOf, showError } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { addDays } from '../../base/calendarDays.ts';
import { fmtDate, typedDay } from '../../base/dates.ts';
import { either, labelled } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { createStore } from '../../base/store.ts';
import { shownWatch } from '../../devices/watch/shownWatch.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { phone } from '../../phone/phone.ts';
import { today } from '../../phone/today.ts';
import { type BikeComputer, bryton, isPlannedFor, magene } from '../bikes/bikeComputers.ts';
import { hasWorkoutsOn, notesOn, sendToBike } from '../bikes/sendToBike.ts';
import { byDate, type WorkoutPlanEntry } from '../plan/planStore.ts';
import { type CalendarSyncResult, syncCalendar } from '../plan/syncCalendar.ts';
import { DEVICE_LABELS, isBikeComputer } from '../steps/deviceCaps.ts';
import type { AppsProgress } from '../watchapps/appsOnWatch.ts';
import { importedText, importProblem, mergeImported, plannedThere } from './plannedImport.ts';
import { modeForEntry, type SportMode } from './sportModes.ts';
import type { WorkoutCalendar } from './workoutCalendar.ts';

interface Sending {
  isSending: boolean;
  /** What is happening, or the result. */
  status: string;
}

type BikeId = BikeComputer['id'];

/**
 * Each bike has its own key at the top level, so `send` can replace the state of one bike without
 * touching the other.
 */
interface TransferState extends Record<BikeId, Sending> {
  /** Dates, as typed. */
  importFrom: string;
  importTo: string;
  isImporting: boolean;
  syncProgress: AppsProgress | null;
  syncResult: CalendarSyncResult | null;
}

const IMPORTED_DAYS = 14;

export type Transfers = ReturnType<typeof createTransfers>;

/** What most parts of the screen need. */
export interface CalendarPartProps {
  calendar: WorkoutCalendar;
  transfers: Transfers;
}

/** Imports workouts into the plan, and sends them to the watch and the bike computers. */
export function createTransfers(calendar: WorkoutCalendar) {
  const { devices } = calendar;
  const store = createStore<TransferState>({
    importFrom: fmtDate(today()),
    importTo: fmtDate(addDays(today(), IMPORTED_DAYS)),
    isImporting: false,
    bryton: { isSending: false, status: '' },
    magene: { isSending: false, status: '' },
    syncProgress: null,
    syncResult: null,
  });
  const { get, set } = store;

  const bikes = { bryton, magene: magene(devices.magene ?? '') };

  /** `job` returns a text about the result. */
  async function send(
    id: BikeId,
    begun: string,
    job: (bike: BikeComputer) => Promise<string>,
  ): Promise<void> {
    // A second request for the same bike is dropped while one is running. The other bike can be
    // served at the same time, because the flag belongs to the bike.
    if (get()[id].isSending) return;
    set({ [id]: { isSending: true, status: begun } });
    set({ [id]: { isSending: false, status: await job(bikes[id]) } });
  }

  return {
    ...store,
    async importPlanned(): Promise<void> {
      if (get().isImporting || importProblem(get())) return;
      set({ isImporting: true });
      try {
        await calendar.sendMissed();
        const [from, to] = [get().importFrom, get().importTo].map(typedDay);
        const there = await plannedThere(calendar.get().plan, from!, to!);
        // The plan is read again here, because it may have changed while `plannedThere` was
        // waiting. Nothing waits between this line and `takeOver`, so no edit can slip in between
        // and be overwritten by an older entry.
        const outcome = mergeImported(calendar.get().plan, there);
        calendar.takeOver(outcome);
        showAlert(t.experimentalWorkoutCalendar, importedText(there, outcome, devices.watch));
      } catch (error) {
        showError(error);
      } finally {
        set({ isImporting: false });
      }
    },

    async syncWatch(): Promise<void> {
      // The last result goes away first, so that it can't be shown beside the progress or the
      // error of this sync.
      set({ syncResult: null, syncProgress: { phase: 'reading' } });
      // Taken before the first wait, so that the sync is meant for the watch that was shown when
      // the user started it.
      const watch = shownWatch();
      let modes: readonly SportMode[];
      try {
        // An empty plan removes the last workouts from the watch. So make sure that it really is the user's plan.
        await calendar.knowPlan();
        modes = await calendar.knownModes();
      } catch (error) {
        // Ends the sync before `syncCalendar` is called, so a plan or modes that can't be read
        // change nothing on the watch.
        return set({ syncProgress: { phase: 'error', error: messageOf(error) || t.unknownError } });
      }
      // Read only after both waits. Loading can change the plan, and newly read modes can change
      // the mode in the editor.
      const { plan, mode: chosen } = calendar.get();
      // Entries without a device are included. The mode in the editor is the last resort, for an
      // entry that neither has a mode nor finds one that suits it. The modes are put into copies,
      // so the plan itself stays as it is.
      const entries = plan
        .filter(({ device }) => !isBikeComputer(device))
        .map((entry) => ({ ...entry, mode: modeForEntry(entry, modes) || chosen }));
      const report = (syncProgress: AppsProgress) => set({ syncProgress });
      set({ syncResult: await syncCalendar(entries, phone().clock.now(), true, report, watch) });
    },

    sendOne(device: BikeId, entry: WorkoutPlanEntry): Promise<void> {
      const { workoutName: name } = entry;
      const label = DEVICE_LABELS[device]!;
      const begun = either(`Sending “${name}” to ${label}…`, `Envoi de « ${name} » au ${label}…`);
      return send(device, begun, async (bike) => {
        try {
          const outcome = await sendToBike(bike, calendar.get().plan, [entry]);
          const [failure] = outcome.failed;
          const text = failure
            ? labelled(label, failure.reason)
            : either(`Sent “${name}” to ${label} ✓`, `« ${name} » envoyée au ${label} ✓`);
          // The reason for the failure is already in `text`, so `failed` is emptied to keep it out
          // of the notes.
          return text + notesOn(bike, { ...outcome, failed: [] });
        } catch (error) {
          return labelled(label, messageOf(error));
        }
      });
    },

    /** Sends all workouts that are planned for the bike computer. */
    sendAll: (device: BikeId): Promise<void> =>
      send(device, '', async (bike) => {
        const { plan } = calendar.get();
        const label = DEVICE_LABELS[device]!;
        const none = either(
          `No workout is planned for the ${label} from today on.`,
          `Aucune séance n’est prévue pour le ${label} à partir d’aujourd’hui.`,
        );
        const chosen = plan.filter((entry) => isPlannedFor(bike, entry)).toSorted(byDate);
        // With nothing planned, the job still goes on when the bike holds workouts, and calls
        // `sendToBike` with an empty list. The result then begins with the text in `none` instead
        // of a count.
        if (!chosen.length && !(await hasWorkoutsOn(bike))) return none;
        try {
          const outcome = await sendToBike(bike, plan, chosen);
          const { sent } = outcome;
          // French uses the singular for 0 and 1: one workout is “envoyée au”, two are “envoyées
          // au”.
          const sentTo = either('sent to', sent > 1 ? 'envoyées au' : 'envoyée au');
          const text = `${counted(sent, 'workout', 'séance')} ${sentTo} ${label}.`;
          return (chosen.length ? text : none) + notesOn(bike, outcome);
        } catch (error) {
          return messageOf(error);
        }
      }),
  };
}
