import { flag, preference } from '../../phone/preferences.ts';

/** Set from the beginning of a restore to its end. The page may be closed meanwhile: phones end those that aren't seen. */
export const unfinishedRestore = preference('backup.unfinishedRestore', flag, false);
