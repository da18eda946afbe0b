import { either } from '../../base/language.ts';
import { phone } from '../../phone/phone.ts';
import type { SleepOption } from '../engine/sleepOptions.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import { titleOf, usualStart } from './answers.ts';
import { createComputing } from './computing.ts';
import { createImporting } from './importing.ts';
import { createKeeping } from './keeping.ts';
import { mealStops } from './mealStops.ts';
import { createPlannerStore } from './plannerState.ts';
import { roadbookText } from './roadbookText.ts';

export const STEPS = 6;
const SPEED_STEP = 2;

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

    back: () => store.set({ step: Math.max(0, store.get().step - 1) }),
    /** Goes to the next question, or from the last one to the plan. */
    async next(): Promise<void> {
      const { step } = store.get();
      if (step < STEPS - 1) {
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
