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
import { knownWellness, refreshWellness } from '../wellness/wellness.ts';
import { type HealthMetric, metricsOf, withWatchSteps } from './healthDays.ts';

interface Overview {
  loading: boolean;
  error: string;
  metrics: readonly HealthMetric[];
  /** Whether any of the data comes from intervals.icu. */
  isFromIntervals: boolean;
  /** This week. Null until something has been read. */
  steps: WeekSteps | null;
  activity: WeekActivity | null;
  recovery: WatchRecovery | null;
}

/** The health screen's data: a year of wellness from intervals.icu, and what the watch counted. */
export function createHealthOverview() {
  const store = createStore<Overview>({
    loading: true,
    error: '',
    metrics: [],
    isFromIntervals: false,
    steps: null,
    activity: null,
    recovery: null,
  });
  const loads = createNewest();

  return {
    ...store,
    async load() {
      const isNewest = loads.begin();
      store.set({ loading: true });
      const asked = refreshWellness();
      const [steps, calories, recovery] = await Promise.all([
        loadWatchSteps(),
        loadWatchActivity(),
        loadWatchRecovery(),
      ]);
      const show = async (outcome: Partial<Overview> = {}) => {
        const wellness = (await knownWellness())?.days ?? [];
        if (!isNewest()) return;
        const days = withWatchSteps(wellness, steps, calories);
        const counted = days.flatMap(({ date, steps }) => (steps === undefined ? [] : [{ date, steps }]));
        store.set({
          metrics: metricsOf(days),
          isFromIntervals: wellness.length > 0,
          steps: weekSteps(counted),
          activity: weekActivity(calories),
          recovery,
          ...outcome,
        });
      };
      // Show first what the phone already knows: that needs no network.
      await show();
      await show({ error: await asked, loading: false });
    },
  };
}

export type HealthOverview = ReturnType<typeof createHealthOverview>;
