import { messageOf, showError } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { addDays } from '../../base/calendarDays.ts';
import { either } from '../../base/language.ts';
import { createStore } from '../../base/store.ts';
import { connectBryton } from '../../devices/bike/bryton/brytonUsb.ts';
import { sendSchemaWorkout } from '../../devices/bike/bryton/workouts.ts';
import { sendWorkout } from '../../devices/bike/magene/workoutFile.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { phone } from '../../phone/phone.ts';
import { readWatchMaxRestHr } from '../../watchconfig/settings/watchSettings.ts';
import { loadHrProfile } from '../../watchconfig/wearer.ts';
import { EXTERNAL_ID_PREFIX, newUid } from '../icu/eventMirror.ts';
import { fetchIntervalsWorkouts, type IcuWorkoutEntry, type WatchHeart } from '../icu/plannedWorkouts.ts';
import { putEntry, type WorkoutPlan, type WorkoutPlanEntry } from '../plan/planStore.ts';
import { type CalendarSyncResult, syncCalendar } from '../plan/syncCalendar.ts';
import { DEVICE_LABELS, isBikeComputer } from '../steps/deviceCaps.ts';
import type { AppsProgress } from '../watchapps/appsOnWatch.ts';
import { compiledPart, today } from './calendarState.ts';
import { modeForSport } from './sportModes.ts';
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
    importFrom: today(),
    importTo: addDays(today(), IMPORTED_DAYS),
    isImporting: false,
    isSending: false,
    isSendingToBryton: false,
    sendStatus: '',
    brytonStatus: '',
    syncProgress: null,
    syncResult: null,
  });
  const { get, set } = store;

  const toBryton = ({ workout, workoutName }: WorkoutPlanEntry) =>
    workout && sendSchemaWorkout({ ...workout, name: workout.name || workoutName });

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
      if (get().isImporting) return;
      set({ isImporting: true });
      try {
        const heart = devices.watch ? await watchHeart() : {};
        const { importFrom, importTo } = get();
        const { mode } = calendar.get();
        const { entries, skipped } = await fetchIntervalsWorkouts(importFrom, importTo, mode, heart);
        const merged = mergeImported(calendar.get().plan, entries);
        calendar.editPlan((plan) => merged.reduce((soFar, entry) => putEntry(entry)(soFar), plan));
        showAlert(t.experimentalWorkoutCalendar, importedText(entries.length, skipped.length));
      } catch (error) {
        showError(error);
      } finally {
        set({ isImporting: false });
      }
    },

    async syncWatch(): Promise<void> {
      const { plan, modes, mode: chosen } = calendar.get();
      if (!plan.length) return showAlert(t.error, t.workoutCalendarEmptyPlanMsg);
      const entries = plan
        .filter(({ device }) => !isBikeComputer(device))
        .map((entry) => {
          const picked = entry.modePicked ? entry.mode : modeForSport(entry.sport, modes);
          return { ...entry, mode: picked || entry.mode || chosen };
        });
      const modeless = entries.filter(({ mode }) => !mode);
      if (modeless.length) {
        const list = modeless.map(({ date, sport }) => (sport ? `${date} ${sport}` : date)).join(', ');
        return showAlert(t.error, `${t.workoutCalendarPickModeFirst} (${list})`);
      }
      set({ syncResult: null });
      const report = (syncProgress: AppsProgress) => set({ syncProgress });
      set({ syncResult: await syncCalendar(entries, phone().clock.now(), true, report) });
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
        const none = either(
          'No intervals.icu workouts in the plan to send.',
          'Aucune séance du programme à envoyer.',
        );
        return set({ brytonStatus: none });
      }
      set({ isSendingToBryton: true, brytonStatus: '' });
      const brytonStatus = await connectBryton()
        .then(() => sendEach(entries, toBryton))
        .then((counts) => sentText('Bryton', counts), messageOf);
      set({ isSendingToBryton: false, brytonStatus });
    },

    async sendAllToMagene(): Promise<void> {
      const entries = calendar
        .get()
        .plan.filter(({ workout, device, date }) => workout && device !== 'bryton' && date >= today())
        .sort((a, b) => (a.date < b.date ? -1 : Number(a.date > b.date)));
      if (!entries.length) {
        const none = either(
          'No upcoming workouts in the plan for the Magene.',
          'Aucune séance à venir du programme pour le Magene.',
        );
        return set({ sendStatus: none });
      }
      set({ isSending: true });
      const counts = await sendEach(entries, (entry) => sendEntry('magene', entry));
      set({ isSending: false, sendStatus: sentText('Magene C406', counts) });
    },
  };
}

/** Without the watch, what it told last: or the same workout would come back with other limits, and lose its program. */
async function watchHeart(): Promise<WatchHeart> {
  const { maxHr, restHr } = await readWatchMaxRestHr();
  return maxHr && restHr ? { maxHr, restHr } : ((await loadHrProfile()) ?? {});
}

interface Counts {
  sent: number;
  failed: number;
}

async function sendEach(
  entries: WorkoutPlan,
  send: (entry: WorkoutPlanEntry) => Promise<unknown> | undefined,
): Promise<Counts> {
  const counts = { sent: 0, failed: 0 };
  for (const entry of entries) {
    try {
      await send(entry);
      counts.sent++;
    } catch {
      counts.failed++;
    }
  }
  return counts;
}

const sentText = (label: string, { sent, failed }: Counts) =>
  either(
    `Sent ${sent} to ${label}${failed ? `, ${failed} failed` : ''}.`,
    `${sent} envoyée(s) vers ${label}${failed ? `, ${failed} en échec` : ''}.`,
  );

function importedText(imported: number, skipped: number): string {
  const skips = either(`${skipped} skipped`, `${skipped} ignorée(s)`);
  if (!imported) return t.workoutCalendarImportNone + (skipped ? ` (${skips})` : '');
  const count = `${imported}${skipped ? ` (+${skips})` : ''}`;
  return `${t.workoutCalendarImportedPrefix} ${count}. ${t.workoutCalendarImportCompileHint}`;
}

/**
 * The entries that an import puts into the plan. Own workouts win over what intervals.icu tells of the same day, and a
 * changed one has to be compiled anew.
 */
export function mergeImported(before: WorkoutPlan, imported: readonly IcuWorkoutEntry[]): WorkoutPlanEntry[] {
  const mirrored = new Set(before.map(({ uid }) => EXTERNAL_ID_PREFIX + uid));
  const merged: WorkoutPlanEntry[] = [];
  let plan = before;
  for (const { date, mode, name, workout, sport, eventId, externalId } of imported) {
    if (externalId && mirrored.has(externalId)) continue;
    const match = plan.find(
      (entry) =>
        (eventId && entry.icuEventId === eventId) || (entry.date === date && entry.workoutName === name),
    );
    if (match?.icuOwned) continue;
    const isSame = match?.workout && compiledPart(match.workout) === compiledPart(workout);
    const entry: WorkoutPlanEntry = {
      date,
      mode,
      workoutName: name,
      workout,
      uid: match?.uid ?? newUid(),
      icuOwned: false,
      ...(eventId && { icuEventId: eventId }),
      ...(sport && { sport }),
      ...(isSame && match.compiled && { compiled: match.compiled }),
    };
    plan = putEntry(entry)(plan);
    merged.push(entry);
  }
  return merged;
}
