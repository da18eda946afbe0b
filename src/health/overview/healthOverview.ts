import { messageOf } from '../../app/errors.ts';
import { createNewest } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import {
  loadWatchActivity,
  loadWatchRecovery,
  loadWatchSteps,
  type WeekActivity,
  type WeekSteps,
  weekActivity,
  weekSteps,
} from '../../devices/sync/dailySteps.ts';
import type { WatchRecovery } from '../../devices/sync/readDailySteps.ts';
import { today } from '../../phone/today.ts';
import { fetchWellness, knownWellness, staleText } from '../wellness/wellness.ts';
import { type HealthMetric, metricsOf, withWatchSteps } from './healthDays.ts';

interface Overview {
  loading: boolean;
  error: string;
  metrics: readonly HealthMetric[];
  /** Whether any day comes from there. */
  isFromIntervals: boolean;
  /** On which it was loaded. */
  day: string;
  /** This week; none while nothing has been read. */
  steps: WeekSteps | null;
  activity: WeekActivity | null;
  recovery: WatchRecovery | null;
}

/** A year of wellness, and what the watch counted. */
export function createHealthOverview() {
  const store = createStore<Overview>({
    loading: true,
    error: '',
    metrics: [],
    isFromIntervals: false,
    day: '',
    steps: null,
    activity: null,
    recovery: null,
  });
  const loads = createNewest();

  return {
    ...store,
    async load() {
      const isNewest = loads.begin();
      store.set({ loading: true, day: today() });
      const asked = fetchWellness().then(() => '', messageOf);
      const [steps, calories, recovery] = await Promise.all([
        loadWatchSteps(),
        loadWatchActivity(),
        loadWatchRecovery(),
      ]);
      const show = async (trouble?: string) => {
        const told = await knownWellness();
        if (!isNewest()) return;
        const wellness = told?.days ?? [];
        const days = withWatchSteps(wellness, steps, calories);
        const counted = days.flatMap(({ date, steps }) => (steps === undefined ? [] : [{ date, steps }]));
        store.set({
          metrics: metricsOf(days),
          isFromIntervals: wellness.length > 0,
          steps: weekSteps(counted),
          activity: weekActivity(calories),
          recovery,
          ...(trouble !== undefined && { loading: false, error: staleText(trouble, told) }),
        });
      };
      // What is known on this phone needs no network.
      await show();
      await show(await asked);
    },
  };
}

export type HealthOverview = ReturnType<typeof createHealthOverview>;
