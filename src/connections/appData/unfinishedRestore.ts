import { flag, preference } from '../../phone/preferences.ts';

/** True from the start of a restore to its end. A phone may close the page meanwhile if it isn't visible. */
export const unfinishedRestore = preference('backup.unfinishedRestore', flag, false);
