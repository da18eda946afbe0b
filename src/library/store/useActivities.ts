import { useReadOnFocus } from '../../app/useReadOnFocus.ts';
import { type ActivityRow, getAllActivities } from './activityStore.ts';

type Activities = readonly ActivityRow[] | null;

/**
 * All activities, read each time the screen gains focus. Null until they have been read, so that an empty list isn't
 * shown too early.
 */
export function useActivities(readAll = getAllActivities): Activities {
  const read = (): Promise<Activities> => readAll().catch(() => activities ?? []);
  const [activities] = useReadOnFocus<Activities>(read, null);
  return activities;
}
