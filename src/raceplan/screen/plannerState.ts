import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import { createStore, type Store } from '../../base/store.ts';
import type { ResupplyAnalysis } from '../engine/resupply.ts';
import type { SleepOptionsReport } from '../engine/sleepOptions.ts';
import type { RideTimeline } from '../engine/timeline.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import type { ListedScenario } from '../savedPlans.ts';
import { freshAnswers } from './answers.ts';
import type { RidePlan } from './ridePlan.ts';
import { noOffsets, type Offsets } from './whatIf.ts';

/** Everything that the planner's screen shows. */
export interface PlannerState {
  answers: RacePlanUi;
  /** The rider typed a stop total after loading the route, so it is remembered for the next ride. */
  isTotalTyped: boolean;
  /** A stop total was already suggested for this route, or isn't wanted. */
  isTotalSuggested: boolean;
  /** The wizard's question, counted from 0. */
  step: number;
  /** The screen shows the plan instead of the questions. */
  isPlanShown: boolean;
  isBusy: boolean;
  status: Status | null;
  /** The result of reading a recorded ride. */
  calibration: string;
  /** Water, food and beds from the route's file. */
  places: ResupplyAnalysis | null;
  customTag: string;
  plan: RidePlan | null;
  sleepOptions: SleepOptionsReport | null;
  /** The progress of the search for sleep plans; null while there is no search. */
  sleepSearch: { done: number; total: number } | null;
  offsets: Offsets;
  whatIf: RideTimeline | null;
  scenarios: readonly ListedScenario[];
  /** The text that was pasted as a roadbook. */
  pastedRoadbook: string;
  /** The PDF of a roadbook that is being read, in base64. */
  pdf: string | null;
}

export interface Status {
  text: string;
  isFailure: boolean;
}

export interface PlannerStore extends Store<PlannerState> {
  /** Changes the given answers and keeps the others. */
  answer(changes: Partial<RacePlanUi>): void;
  /** The state once the plan matches the answers. A button that is tapped right after typing means the new plan. */
  planned(): Promise<PlannerState>;
}

export function createPlannerStore(nowMs: number): PlannerStore {
  const store = createStore<PlannerState>({
    answers: freshAnswers(nowMs),
    isTotalTyped: false,
    isTotalSuggested: false,
    step: 0,
    isPlanShown: false,
    isBusy: false,
    status: null,
    calibration: '',
    places: null,
    customTag: 'cemetery',
    plan: null,
    sleepOptions: null,
    sleepSearch: null,
    offsets: noOffsets,
    whatIf: null,
    scenarios: [],
    pastedRoadbook: '',
    pdf: null,
  });
  return {
    ...store,
    answer: (changes) => store.set({ answers: { ...store.get().answers, ...changes } }),
    planned: () =>
      new Promise((resolve) => {
        const look = () => {
          if (store.get().isBusy) return;
          stop();
          resolve(store.get());
        };
        const stop = store.subscribe(look);
        look();
      }),
  };
}

export const progress = (english: string, french: string): Status => ({
  text: either(english, french),
  isFailure: false,
});

export const failure = (english: string, french: string, error?: unknown): Status => ({
  text: either(english, french) + (error === undefined ? '' : either(': ', ' : ') + messageOf(error)),
  isFailure: true,
});
