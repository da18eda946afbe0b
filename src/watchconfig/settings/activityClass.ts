import { addDays } from '../../base/calendarDays.ts';
import { getAllActivities } from '../../library/store/activityStore.ts';
import { numberOr0 } from '../../phone/answers.ts';
import { today } from '../../phone/today.ts';
import {
  activitiesPath,
  getIntervalsIcuCredentials,
  intervalsRecords,
  isWithheld,
} from '../../services/intervalsClient.ts';

/** How much the watch's owner trains, as the watch stores it: a class from 1 to 10. */

/** The class for less than this many hours a week. */
const CLASSES: readonly (readonly [hours: number, activityClass: number])[] = [
  [0.5, 4],
  [1, 5],
  [3, 6],
  [5, 7],
  [7, 7.5],
  [9, 8],
  [11, 8.5],
  [13, 9],
  [15, 9.5],
];
const NO_TRAINING = 1;

const activityClassFromWeeklyHours = (hours: number): number =>
  CLASSES.find(([below]) => hours < below)?.[1] ?? 10;

/**
 * Based on the last weeks' training on intervals.icu. Null if no account is connected, or if it withholds activities.
 */
export async function computeActivityClass(weeks = 4): Promise<number | null> {
  if (!(await getIntervalsIcuCredentials())) return null;
  const firstDay = addDays(today(), -7 * weeks);
  const activities = await intervalsRecords(activitiesPath(firstDay), 'activities');
  if (!activities.length) {
    // An account that doesn't receive any activities yet doesn't show how its owner trains.
    const hasTrained = (await getAllActivities()).some(({ date }) => date.slice(0, 10) >= firstDay);
    return hasTrained ? null : NO_TRAINING;
  }
  if (activities.some(isWithheld)) return null;
  const seconds = activities.reduce(
    (sum, { moving_time, elapsed_time }) => sum + numberOr0(moving_time ?? elapsed_time),
    0,
  );
  return activityClassFromWeeklyHours(seconds / 3600 / weeks);
}
