import { phone } from '../phone/phone.ts';
import { askForecast, compute } from './compute.ts';
import type { PlanRequest } from './engine/baselinePlan.ts';
import type { WeatherRequest } from './engine/controlWeather.ts';
import type { DaysRequest } from './engine/days.ts';
import type { SleepRequest } from './engine/nightSleep.ts';
import { refusalOf } from './engine/outcome.ts';
import type { EtaPoint } from './engine/passings.ts';
import type { FitCalibration } from './engine/recordedRide.ts';
import type { ResupplyAnalysis, ResupplyRequest } from './engine/resupply.ts';
import type { Clocks } from './engine/rideClock.ts';
import type { RoadbookRequest } from './engine/roadbook.ts';
import type { AlertsRequest } from './engine/routeAlerts.ts';
import type { SleepOptionsRequest } from './engine/sleepOptions.ts';
import type { TimelineRequest } from './engine/timeline.ts';
import { stopRecord, stopSuggest } from './learnedStops.ts';
import { scenarioDelete, scenarioGet, scenarioList, scenarioSave } from './savedPlans.ts';

/** What a ride is planned from. */
export type PlanBody = TimelineRequest;

/**
 * Everything the race planner does. Each operation returns {ok: true, …} or {ok: false, error} and never rejects,
 * except `calibrateFit` with a file that can't be read.
 */
export const raceApi = {
  planCreate: (body: PlanRequest) => compute('planCreate', body).catch(refusalOf),
  timeline: (body: PlanBody) => compute('timeline', body).catch(refusalOf),
  /** The weather at the controls of a timeline. */
  weather: (body: WeatherRequest) => compute('weather', body, askForecast).catch(refusalOf),
  /** Windows to sleep in, night by night. */
  sleep: (body: SleepRequest) => compute('sleep', body).catch(refusalOf),
  /** Water, food, beds and help along the route. */
  pois: (body: ResupplyRequest) => compute('pois', body).catch(refusalOf),
  /** Which places with water or food are open when the rider passes. */
  openRefills: (pois: ResupplyAnalysis, eta: readonly EtaPoint[], clocks?: Clocks) =>
    compute('openRefills', pois, eta, clocks).catch(refusalOf),
  /** Climbs, tight controls, dark arrivals and dry stretches. */
  alerts: (body: AlertsRequest) => compute('alerts', body).catch(refusalOf),
  days: (body: DaysRequest) => compute('days', body).catch(refusalOf),
  /** Tries fifty sleep plans for the ride. `progress` gets the number done, and the total. */
  sleepOptions: (body: SleepOptionsRequest, progress?: (done: number, total: number) => void) =>
    compute('sleepOptions', body, progress).catch(refusalOf),
  /** The controls in a roadbook's text. */
  roadbook: (body: RoadbookRequest) => compute('roadbook', body).catch(refusalOf),

  /** The rider's speed on a flat road, worked out from a recorded ride. */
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
