import { either } from '../../base/language.ts';
import { phone } from '../../phone/phone.ts';
import type { SleepOption } from '../engine/sleepOptions.ts';
import { minuteOfDay } from '../engine/wallClock.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import { titleOf, usualStart } from './answers.ts';
import { createComputing } from './computing.ts';
import { createImporting } from './importing.ts';
import { createKeeping } from './keeping.ts';
import { mealStops } from './mealStops.ts';
import { createPlannerStore, failure, type Status } from './plannerState.ts';
import { startIso } from './planRequest.ts';
import { roadbookText } from './roadbookText.ts';

export const STEPS = 6;
const [START_STEP, SPEED_STEP, HOURS_STEP] = [1, 2, 4];

/** Says how to type what can't be read at that question. The plan would be for times that nobody has given. */
function unreadAt(step: number, answers: RacePlanUi): Status | null {
  const { usualBed, usualWake, noRideOn, noRideFrom, noRideTo } = answers;
  const hours = [usualBed, usualWake, ...(noRideOn ? [noRideFrom, noRideTo] : [])];
  if (step === START_STEP && !startIso(answers))
    return failure(
      'Type the date like 25/12/2026 and the time like 7:30. Midnight is 0:00.',
      'Saisissez la date ainsi : 25/12/2026, et l’heure ainsi : 7:30. Minuit s’écrit 0:00.',
    );
  if (step === HOURS_STEP && hours.some((text) => minuteOfDay(text) === null))
    return failure(
      'Type the times like 22:30. Midnight is 0:00.',
      'Saisissez les heures ainsi : 22:30. Minuit s’écrit 0:00.',
    );
  return null;
}

/** The planner behind its screen: the answers, the resulting plan, and everything that the rider can do. */
export function createPlanner() {
  const store = createPlannerStore(phone().clock.now());
  const computing = createComputing(store);
  const importing = createImporting(store, computing);
  const keeping = createKeeping(store, computing, importing);

  const { answer } = store;
  const changeStops = (plannedStops: RacePlanUi['plannedStops']) => {
    answer({ plannedStops });
    return computing.compute();
  };

  return {
    ...store,
    ...computing,
    ...importing,
    ...keeping,
    changeStops,

    open(): () => void {
      const close = keeping.open();
      return () => {
        close();
        computing.drop();
        importing.drop();
      };
    },

    typeDate(startDate: string): void {
      const { answers } = store.get();
      const [before, now] = [answers.startDate, startDate].map((day) => usualStart(day, phone().clock.now()));
      // A time that the rider has typed stays.
      answer({ startDate, startTime: answers.startTime === before ? now : answers.startTime });
    },
    typeStopTotal(stopTotal: string): void {
      answer({ stopTotal, stopTotalSuggested: false });
      store.set({ isTotalTyped: true });
    },
    typeSpeed(baseSpeed: string): void {
      answer({ baseSpeed, calibratedProfile: null });
      store.set({ calibration: '' });
    },

    back: () => store.set({ status: null, step: Math.max(0, store.get().step - 1) }),
    /** Goes to the next question, or from the last one to the plan. */
    async next(): Promise<void> {
      const { step, answers } = store.get();
      if (step < STEPS - 1) {
        const status = unreadAt(step, answers);
        store.set({ status });
        if (status) return;
        store.set({ step: step + 1 });
        // The next question says how much sleep is usual, which depends on the speed.
        return step === SPEED_STEP ? computing.compute() : undefined;
      }
      store.set({ isPlanShown: true });
      answer({ isPlanned: true });
      await computing.compute();
    },
    editAnswers: () => store.set({ isPlanShown: false }),

    async suggestStops(): Promise<void> {
      const { plan } = store.get();
      if (!plan) return;
      // Meals leave less time for short stops, which changes where the rider is at mealtimes.
      const timeline = await computing.timelineWith(mealStops(plan.timeline), plan);
      await changeStops(mealStops(timeline));
    },
    async useSleep({ bed, wake }: SleepOption): Promise<void> {
      answer({ noRideOn: true, fatigueOn: true, noRideFrom: bed ?? '', noRideTo: wake ?? '' });
      await computing.compute();
    },
    async shareRoadbook(): Promise<void> {
      const { plan, places, answers } = await store.planned();
      if (!plan) return;
      const title = titleOf(answers, either('Race', 'Course'));
      const text = roadbookText(title, plan, places);
      await phone().fileDialogs.shareText(either(`${title} roadbook`, `Roadbook ${title}`), text);
    },
  };
}

export type Planner = ReturnType<typeof createPlanner>;

/** The props of all parts of the screen. */
export interface PlannerProps {
  planner: Planner;
}
