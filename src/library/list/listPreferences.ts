import { type Form, preference } from '../../phone/preferences.ts';

export type ListName = 'activities' | 'routes' | 'pois';
export type ViewMode = 'map' | 'list';

export const DEFAULT_COLUMNS: readonly string[] = ['distance', 'duration', 'ascent', 'calories'];

const columnKeys: Form<readonly string[]> = {
  read: (text) => (text ? text.split(',') : undefined),
  write: (keys) => keys.join(','),
};
const columns = preference('corvell:activityColumns', columnKeys, DEFAULT_COLUMNS);

export const getActivityColumns = async (): Promise<string[]> => [...(await columns.get())];
export const setActivityColumns = (keys: readonly string[]): Promise<void> => columns.keep(keys);

const mode: Form<ViewMode> = {
  read: (text) => (text === 'list' ? 'list' : 'map'),
  write: (value) => value,
};
const viewMode = (list: ListName) => preference(`corvell:view:${list}`, mode, 'map');

/** Whether the list shows its items with maps or as plain rows. */
export const getViewMode = (list: ListName): Promise<ViewMode> => viewMode(list).get();
export const setViewMode = (list: ListName, value: ViewMode): Promise<void> => viewMode(list).keep(value);
