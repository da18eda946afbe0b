import { phone } from '../phone/phone.ts';
import { askForecast, compute } from './compute.ts';
import type { PlanRequest } from './engine/baselinePlan.ts';
import type { FitCalibration } from './engine/calibration.ts';
import type { WeatherRequest } from './engine/controlWeather.ts';
import type { SleepRequest } from './engine/nightSleep.ts';
import { refusalOf } from './engine/outcome.ts';
import type { TimelineRequest } from './engine/timeline.ts';
import { stopRecord, stopSuggest } from './learnedStops.ts';
import { scenarioDelete, scenarioGet, scenarioList, scenarioSave } from './savedPlans.ts';

/** What a ride is planned from. */
export type PlanBody = TimelineRequest;

/**
 * Everything the race planner does. Each operation answers {ok: true, …} or {ok: false, error} and never rejects, but for
 * `calibrateFit` with a file that can't be read.
 */
export const raceApi = {
  planCreate: (body: PlanRequest) => compute('planCreate', body).catch(refusalOf),
  timeline: (body: PlanBody) => compute('timeline', body).catch(refusalOf),
  /** At the controls of a timeline. */
  weather: (body: WeatherRequest) => compute('weather', body, askForecast).catch(refusalOf),
  /** Windows to sleep in, night by night. */
  sleep: (body: SleepRequest) => compute('sleep', body).catch(refusalOf),

  /** The speed on a flat road that a recorded ride speaks for. */
  async calibrateFit(path: string): Promise<FitCalibration> {
    return compute('calibrateFit', await phone().files.readBytes(path));
  },
  stopSuggest,
  stopRecord,

  scenarioSave,
  scenarioList,
  scenarioGet,
  scenarioDelete,
};
