/*
 * Picks the one line of advice that fits the link's status, in the user's language. An empty
 * string means that Home has nothing to add, which is decided before the status is looked at in
 * detail.
 */
import { t } from '../app/texts/texts.ts';
import { either } from '../base/language.ts';
import type { HomeState } from './homeState.ts';

/** What Home shows while no device is linked. */
export function linkText(state: HomeState, isWatchExpected = true): string {
  const { status, deviceKind, mountSecondsLeft, lostLink, isWaiting, mtpImport } = state;
  // The import card shows how its import went, but not a pairing after it.
  const isBluetooth = state.isPairing || lostLink !== null;
  // A finished import still counts as long as it has a summary. With isPairing or a lost link set,
  // the same summary no longer hides the advice.
  const isImportShown = !isBluetooth && (mtpImport.isRunning || mtpImport.summary !== '');
  if (
    (!isWatchExpected && ['searching', 'timeout'].includes(status)) ||
    (isImportShown && status !== 'connecting')
  )
    return '';
  switch (status) {
    case 'connecting':
      // The order matters: waiting for a busy watch comes before the mount countdown, which is
      // compared with null so that 0 seconds left still shows.
      if (isWaiting) return t.watchInUse;
      if (mountSecondsLeft !== null) return t.garminWaitingForMount(mountSecondsLeft);
      return state.isPairing ? t.homeConnectingBle : t.homeConnectingAmbit;
    case 'connect-error':
      // A lost link is more specific than a pairing, so it is checked first.
      if (lostLink === 'bluetooth-off') return t.homeBleAdapterOffError;
      if (lostLink === 'bluetooth') return t.homeBleDisconnectedError;
      if (state.isPairing)
        return either(
          'No watch answered. Choose "Sync now" on the watch, then pair it again.',
          'Aucune montre n’a répondu. Choisissez « Sync now » sur la montre, puis associez-la à nouveau.',
        );
      return either(
        'The device has stopped responding. Plug it in to continue.',
        'L’appareil ne répond plus. Branchez-le pour continuer.',
      );
    case 'timeout':
      return either(
        'No watch found. Plug it in, or pair it via Bluetooth.',
        'Aucune montre trouvée. Branchez-la ou associez-la en Bluetooth.',
      );
    case 'searching':
      return deviceKind === 'garmin' ? '' : either('Looking for a watch…', 'Recherche d’une montre…');
    default:
      return '';
  }
}
