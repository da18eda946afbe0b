/*
 * Words the sync button and the outcome of an import, in English or French. The outcome joins a
 * sentence on new rides and one on unreadable rides, whichever apply.
 */
import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import type { SyncProgress } from '../../library/import/syncProgress.ts';

export const syncRidesLabel = (isUnderWay: boolean): string =>
  isUnderWay ? either('Syncing…', 'Synchro…') : either('Sync activities', 'Synchroniser les activités');

/** Says how many rides an import added, and how many it couldn't read. By then, the new rides are in the library. */
export function ridesText({ newCount, missingCount = 0 }: SyncProgress): string {
  // A count of 0 gives an empty text, which the filter below drops, so no stray space is left at
  // the end.
  const missing = missingCount ? missingText(missingCount) : '';
  if (newCount) return [broughtText(newCount), missing].filter(Boolean).join(' ');
  return (
    missing ||
    either(
      'All activities are already in your library.',
      'Toutes les activités sont déjà dans votre bibliothèque.',
    )
  );
}

/**
 * “It” or “them” is chosen apart from the counted forms. The French ending fits both.
 */
const broughtText = (count: number): string =>
  counted(count, 'new activity|new activities', 'nouvelle activité|nouvelles activités') +
  either(` — open Activities to see ${count === 1 ? 'it' : 'them'}.`, ' — à voir dans Activités.');

/**
 * Whole sentences stand on each side of the “|”, because “its file is” must change with the count
 * too.
 */
const missingText = (count: number): string =>
  counted(
    count,
    'activity could not be read. Sync again; if that doesn’t help, its file is damaged.|' +
      'activities could not be read. Sync again; if that doesn’t help, their files are damaged.',
    'activité n’a pas pu être lue. Relancez la synchronisation ; si rien ne change, son fichier est abîmé.|' +
      'activités n’ont pas pu être lues. Relancez la synchronisation ; si rien ne change, leurs fichiers sont abîmés.',
  );
