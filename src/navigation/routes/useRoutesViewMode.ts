import { useReadOnFocus } from '../../app/useReadOnFocus.ts';
import { getViewMode, setViewMode, type ViewMode } from '../../library/list/listPreferences.ts';

/** Whether routes are listed with their maps. */
export function useRoutesViewMode(): [mode: ViewMode, choose: (mode: ViewMode) => void] {
  const [mode, setMode] = useReadOnFocus<ViewMode>(() => getViewMode('routes'), 'map');
  const choose = (next: ViewMode) => {
    setMode(next);
    setViewMode('routes', next);
  };
  return [mode, choose];
}
