import { workerCalls } from '../base/workerCalls.ts';
import { isRecord } from '../phone/answers.ts';
import { phone } from '../phone/phone.ts';
import { json, preference } from '../phone/preferences.ts';
import type { FitCalibration } from './engine/calibration.ts';
import { type Outcome, refusalOf } from './engine/outcome.ts';
import { record, type StopSuggestion, type StopTable, suggest } from './engine/stopLearner.ts';
import type { PlanBody } from './planBody.ts';
import type { plannerFunctions } from './plannerFunctions.ts';
import { scenarioDelete, scenarioGet, scenarioList, scenarioSave } from './savedPlans.ts';

/** Computes aside from the screen; the worker keeps the route that it read last. */
const compute = workerCalls<typeof plannerFunctions>(
  () => new Worker(new URL('./plannerWorker.ts', import.meta.url), { type: 'module' }),
  async () => (await import('./plannerFunctions.ts')).plannerFunctions,
);

const isStopTable = (value: unknown): value is StopTable =>
  isRecord(value) &&
  Array.isArray(value.points) &&
  value.points.every(
    (point) => isRecord(point) && typeof point.km === 'number' && typeof point.hours === 'number',
  );
const learnedStops = preference<StopTable>('race:stops', json(isStopTable), { points: [] });

/**
 * Everything the race planner does. Each operation answers {ok: true, …} or {ok: false, error} and never rejects, but for
 * `calibrateFit` with a file that can't be read.
 */
export const raceApi = {
  planCreate: (body: PlanBody) => compute('planCreate', body).catch(refusalOf),
  timeline: (body: PlanBody) => compute('timeline', body).catch(refusalOf),

  /** The speed on a flat road that a recorded ride speaks for. */
  async calibrateFit(path: string): Promise<FitCalibration> {
    return compute('calibrateFit', await phone().files.readBytes(path));
  },
  /** How long riders stop on a route of that length; this one, as far as is known. */
  async stopSuggest({ distance_km = 0 }: PlanBody): Promise<StopSuggestion> {
    return suggest(distance_km, await learnedStops.get());
  },
  /** Remembers the hours that the rider chose. */
  async stopRecord({ distance_km = 0, hours = 0 }: PlanBody): Promise<Outcome<{ n_points: number }>> {
    try {
      const { points } = await learnedStops.change((table) => record(distance_km, hours, table));
      return { ok: true, n_points: points.length };
    } catch (error) {
      return refusalOf(error);
    }
  },

  scenarioSave,
  scenarioList,
  scenarioGet,
  scenarioDelete,
};
