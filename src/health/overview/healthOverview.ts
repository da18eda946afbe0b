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
import { fetchWellness, type WellnessDay } from '../wellness/wellness.ts';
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
  let wellness: WellnessDay[] = [];

  return {
    ...store,
    async load() {
      const isNewest = loads.begin();
      store.set({ loading: true, error: '', day: today() });
      const asked = fetchWellness(365).then(
        (days) => ({ days, error: '' }),
        (failure) => ({ days: null, error: messageOf(failure) }),
      );
      const [steps, calories, recovery] = await Promise.all([
        loadWatchSteps(),
        loadWatchActivity(),
        loadWatchRecovery(),
      ]);
      const show = (changes: Partial<Overview>) => {
        if (!isNewest()) return;
        const days = withWatchSteps(wellness, steps, calories);
        const counted = days.flatMap(({ date, steps }) => (steps === undefined ? [] : [{ date, steps }]));
        store.set({
          metrics: metricsOf(days),
          isFromIntervals: wellness.length > 0,
          steps: weekSteps(counted),
          activity: weekActivity(calories),
          recovery,
          ...changes,
        });
      };
      // What the watch left on this phone needs no network.
      show({});
      const { days, error } = await asked;
      // Without an answer, what it told before stays.
      if (isNewest()) wellness = days ?? wellness;
      show({ loading: false, error });
    },
  };
}

export type HealthOverview = ReturnType<typeof createHealthOverview>;
