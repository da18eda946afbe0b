import { useStoredChoice } from '../../app/useStoredChoice.ts';
import { getViewMode, type ListName, setViewMode, type ViewMode } from './listPreferences.ts';

/** Whether a list shows its items with their maps, and a function to change that. */
export const useViewMode = (list: ListName) =>
  useStoredChoice<ViewMode>(
    () => getViewMode(list),
    (mode) => setViewMode(list, mode),
    'map',
  );
