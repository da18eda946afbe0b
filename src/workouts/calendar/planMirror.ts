/*
 * Passes changes of the plan on to intervals.icu and turns the outcome of each request into
 * `mirrorError`. A push also writes what the request returned into the plan. The first success
 * after an error sends everything that was missed, and a failure there brings the message back.
 */
import { messageOf } from '../../app/errors.ts';
import { either, labelled } from '../../base/language.ts';
import type { Store } from '../../base/store.ts';
import { changeEntry, type WorkoutPlanEntry } from '../plan/planStore.ts';
import type { CalendarState } from './calendarState.ts';
import { deleteRemoved, mirrorEntry, removals, unmirrorEntry } from './ownEvents.ts';

/** Keeps intervals.icu in step with the entries made here. Each call ends by updating the message on the screen. */
export function createPlanMirror({ get, set }: Store<CalendarState>) {
  const withMessage = async (request: Promise<unknown>): Promise<void> => {
    try {
      await request;
      // Must be read before the message is cleared, or the missed changes wouldn't be sent.
      const wasDown = get().mirrorError !== '';
      set({ mirrorError: '' });
      if (wasDown) await sendMissed();
    } catch (error) {
      set({ mirrorError: missedText(error) });
    }
  };

  async function push(entry: WorkoutPlanEntry, isKnown: boolean): Promise<void> {
    const known = await mirrorEntry(entry, isKnown);
    // The plan is read after the request, so changes made meanwhile are kept.
    set({ plan: changeEntry(entry.uid, known)(get().plan) });
  }

  /** A refused change doesn't hold up the others. */
  async function sendMissed(): Promise<void> {
    const late = get().plan.filter(({ icuOwned, icuUnsent }) => icuOwned && icuUnsent);
    const outcomes = await Promise.allSettled([
      ...(await removals.get()).map(deleteRemoved),
      ...late.map((entry) => push(entry, false)),
    ]);
    // Only the first failure is shown, and removals come before entries.
    const failed = outcomes.find((outcome) => outcome.status === 'rejected');
    if (failed) throw failed.reason;
  }

  return {
    show: (entry: WorkoutPlanEntry, isNew: boolean) => withMessage(push(entry, isNew)),
    remove: (entry: WorkoutPlanEntry) => withMessage(unmirrorEntry(entry)),
    /** Sends the changes that intervals.icu has missed so far. */
    sendMissed: () => withMessage(sendMissed()),
  };
}

function missedText(error: unknown): string {
  // The full stop goes because the sentence below adds its own.
  const message = messageOf(error).replace(/\.$/, '');
  const reason = message.includes('intervals.icu') ? message : labelled('intervals.icu', message);
  return either(
    `${reason}. Your change will be sent later.`,
    `${reason}. Votre modification sera envoyée plus tard.`,
  );
}
