import { plainNumber, roundTo } from '../../base/figures.ts';
import { createNewest } from '../../base/runs.ts';
import { clocksFrom } from '../clocksOfRide.ts';
import { type Outcome, refusal } from '../engine/outcome.ts';
import type { Clocks } from '../engine/rideClock.ts';
import type { RideTimeline } from '../engine/timeline.ts';
import { raceApi } from '../raceApi.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import { hoursIn } from './answers.ts';
import { failure, type PlannerState, type PlannerStore, progress } from './plannerState.ts';
import { planRequest, startIso } from './planRequest.ts';
import { type BareRide, barePlan, type RidePlan, type Wishes, weatherOf, withWind } from './ridePlan.ts';
import { noOffsets, type Offsets, whatIfRequest } from './whatIf.ts';

/** Everything that asks the engine about the ride. Only the result of the newest request counts. */
export function createComputing(store: PlannerStore) {
  const computes = createNewest();
  const searches = createNewest();
  const trials = createNewest();

  /** Also clears what was tried out on the old plan. */
  const replacePlan = (plan: RidePlan | null) => {
    searches.drop();
    trials.drop();
    const nothingTried = { sleepOptions: null, sleepSearch: null, whatIf: null, offsets: noOffsets };
    store.set({ ...nothingTried, isBusy: false, status: null, plan });
  };

  /** Shows the same ride with other weather, and tries out the rider's changes again from there. */
  const updatePlan = (plan: RidePlan) => {
    store.set({ plan });
    const { offsets } = store.get();
    if (offsets !== noOffsets) tryOut(offsets);
  };

  /** Plans the ride again. While the plan isn't on the screen, only its times are worked out. */
  async function compute(): Promise<void> {
    const isNewest = computes.begin();
    const refuse = (english: string, french: string, error?: unknown) =>
      store.set({ isBusy: false, status: failure(english, french, error) });
    const asked = store.get();
    if (!asked.answers.gpx) return refuse('Load a GPX first', 'Chargez d’abord un GPX');
    const start = startIso(asked.answers);
    if (!start) {
      replacePlan(null);
      return refuse('Check the start date/time', 'Vérifiez la date et l’heure de départ');
    }

    store.set({ isBusy: true, status: progress('Working out your times…', 'Calcul de l’horaire…') });
    const clocks = await clocksFrom(asked.answers, start);
    const answer = await timelineFor(asked.answers, clocks);
    if (!isNewest()) return;
    if (!answer.ok) return refuse('Error', 'Erreur', answer.error);
    const ride = await withUsualStops(answer, asked);
    if (!isNewest()) return;

    if (!store.get().isPlanShown) return replacePlan(barePlan(ride));
    const coming = weatherOf(ride);
    const plan = await withWind(ride, null, wishesOf(store.get()));
    if (!isNewest()) return;
    replacePlan(plan);
    const forecast = await coming;
    if (!isNewest()) return;
    if (forecast.ok) return fold(ride, forecast, isNewest);
    store.set({ plan: { ...plan, forecastGap: forecast.error } });
  }

  const fold = async (ride: BareRide, forecast: RidePlan['forecast'], isNewest: () => boolean) => {
    const plan = await withWind(ride, forecast, wishesOf(store.get()));
    if (isNewest()) updatePlan(plan);
  };

  /** Fills in an empty stop total once for each route, and learns from one that the rider typed for this ride. */
  async function withUsualStops(
    ride: BareRide,
    { answers, isTotalTyped, isTotalSuggested }: PlannerState,
  ): Promise<BareRide> {
    const { distance_km } = ride.timeline;
    const hours = hoursIn(answers.stopTotal);
    if (isTotalTyped && hours !== null && hours >= 0) raceApi.stopRecord({ distance_km, hours });
    if (answers.stopTotal || isTotalSuggested) return ride;
    store.set({ isTotalSuggested: true });
    const usual = await raceApi.stopSuggest({ distance_km });
    const now = store.get().answers;
    if (!usual.ok || now.gpx !== answers.gpx || now.stopTotal) return ride;
    // Nobody plans their stops to the minute.
    const filled = {
      ...now,
      stopTotal: plainNumber(roundTo(usual.hours * 4, 0) / 4, 2),
      stopTotalSuggested: true,
    };
    store.set({ answers: filled });
    const answer = await timelineFor(filled, ride.request);
    return answer.ok ? answer : ride;
  }

  /** Shows the ride with changes that aren't part of the answers. */
  async function tryOut(offsets: Offsets): Promise<void> {
    const { plan } = store.get();
    if (!plan) return;
    const isNewest = trials.begin();
    store.set({ offsets });
    const answer = await raceApi.timeline(whatIfRequest(plan, offsets));
    if (isNewest() && answer.ok) store.set({ whatIf: answer.timeline });
  }

  /** The plan's timeline with other planned stops. */
  async function timelineWith(
    plannedStops: RacePlanUi['plannedStops'],
    plan: RidePlan,
  ): Promise<RideTimeline> {
    const request = planRequest({ ...store.get().answers, plannedStops }, plan.request);
    const { wind_speed_delta_kmh } = plan.request;
    const answer = await raceApi.timeline({ ...request, wind_speed_delta_kmh });
    return answer.ok ? answer.timeline : plan.timeline;
  }

  return {
    compute,
    tryOut,
    timelineWith,

    /** For a new route: drops the old route's plan, even if it is still being computed. */
    dropPlan(): void {
      computes.drop();
      replacePlan(null);
    },

    async setWind(isWindIn: boolean): Promise<void> {
      store.answer({ isWindIn });
      const { plan, isBusy } = store.get();
      // A plan that is being computed reads the choice itself.
      if (plan && !isBusy) await fold(plan.bare, plan.forecast, computes.begin());
    },

    async searchSleep(): Promise<void> {
      const { plan, places } = store.get();
      if (!plan) return;
      const isNewest = searches.begin();
      store.set({ sleepOptions: null, sleepSearch: { done: 0, total: 0 } });
      const answer = await raceApi.sleepOptions({ ...plan.request, pois: places }, (done, total) => {
        if (isNewest()) store.set({ sleepSearch: { done, total } });
      });
      if (!isNewest()) return;
      store.set({ sleepSearch: null });
      if (answer.ok) return store.set({ sleepOptions: answer });
      const { error } = answer;
      store.set({
        status: failure(
          "Couldn't compute sleep options",
          'Impossible de chercher des plans de sommeil',
          error,
        ),
      });
    },

    /** For a closed screen: ignores everything that arrives later. */
    drop(): void {
      for (const runs of [computes, searches, trials]) runs.drop();
      store.set({ isBusy: false });
    },
  };
}

async function timelineFor(answers: RacePlanUi, clocks: Clocks): Promise<Outcome<BareRide>> {
  const request = planRequest(answers, clocks);
  if (!request) return refusal('');
  const answer = await raceApi.timeline(request);
  return answer.ok ? { ok: true, request, timeline: answer.timeline } : answer;
}

const wishesOf = ({ answers, places }: PlannerState): Wishes => ({ isWindIn: answers.isWindIn, places });

export type Computing = ReturnType<typeof createComputing>;
