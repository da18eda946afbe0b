import { useReadOnFocus } from '../../app/useReadOnFocus.ts';
import { getViewMode, type ListName, setViewMode, type ViewMode } from './listPreferences.ts';

/** Whether a list shows its items with maps, as the user chose for it. */
export function useViewMode(list: ListName): [mode: ViewMode, choose: (mode: ViewMode) => void] {
  const [mode, setMode] = useReadOnFocus<ViewMode>(() => getViewMode(list), 'map');
  const choose = (next: ViewMode) => {
    setMode(next);
    setViewMode(list, next);
  };
  return [mode, choose];
}
