/*
 * Settles the differences between a bike computer and intervals.icu by the mode stored for that
 * device. 'auto' calls `apply` at once, 'manual' leaves the device alone, and any other mode asks
 * the user. The answer is stored as the mode, so later calls follow it without asking.
 */
import { showError } from '../../app/errors.ts';
import { either, labelled } from '../../base/language.ts';
import {
  type BikeComputer,
  getProfileSyncMode,
  setProfileSyncMode,
} from '../../devices/bike/bikePreferences.ts';
import { diffText, type ProfileDiff, profileLabel } from '../../devices/bike/profileDiff.ts';
import { showAlert } from '../../phone/dialogs.ts';

/**
 * Gives the device the values from intervals.icu that differ, or asks whether to do so from now on. Returns once the
 * question is shown.
 */
export async function offerProfileSync(
  device: BikeComputer,
  name: string,
  diffs: readonly ProfileDiff[],
  apply: () => Promise<void>,
): Promise<void> {
  // Without differences there is nothing to ask, so the mode isn't even read.
  if (!diffs.length) return;
  const mode = await getProfileSyncMode(device);
  if (mode === 'auto') return apply();
  if (mode === 'manual') return;
  const lines = diffs.map((diff) => labelled(profileLabel(diff.field), diffText(diff)));
  showAlert(
    either(`Sync the ${name} profile?`, `Synchroniser le profil ${name} ?`),
    [
      either(
        `Your ${name} has different values from intervals.icu:`,
        `Votre ${name} n’a pas les mêmes valeurs qu’intervals.icu :`,
      ),
      '',
      ...lines,
      '',
      either(
        '“Yes” keeps it in sync at each connection. “No” leaves it as it is (you can still sync it by hand).',
        '« Oui » le garde synchronisé à chaque connexion. « Non » le laisse tel quel (vous pouvez toujours le synchroniser à la main).',
      ),
    ].join('\n'),
    [
      {
        text: either('No, I’ll do it myself', 'Non, je le ferai moi-même'),
        style: 'cancel',
        // Stores the choice and nothing else: the values on the device keep differing.
        onPress: () => void setProfileSyncMode('manual', device),
      },
      {
        text: either('Yes, keep in sync', 'Oui, garder synchronisé'),
        onPress: () => {
          setProfileSyncMode('auto', device);
          // The caller's promise has settled by the time a button is pressed, so a failure is
          // shown here. In 'auto' mode, it reaches the caller instead.
          apply().catch(showError);
        },
      },
    ],
    { dismissable: false },
  );
}
