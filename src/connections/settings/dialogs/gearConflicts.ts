/*
 * Settles gear conflicts by asking the user which side to keep, then applying each answer before
 * the next question opens.
 */
import { t } from '../../../app/texts/texts.ts';
import { type GearConflict, resolveConflict } from '../../../library/gear/gearMirror.ts';
import { showAlert } from '../../../phone/dialogs.ts';

/** Asks about the conflicts one by one, and stops at the first that can't be settled. */
export async function resolveGearConflictsSequentially(conflicts: readonly GearConflict[]): Promise<void> {
  for (const conflict of conflicts) await resolveConflict(conflict, await askWhichToKeep(conflict));
}

/**
 * Only the two buttons resolve the promise. That is why the alert can't be dismissed: closing it
 * without an answer would leave the sync waiting forever.
 */
const askWhichToKeep = ({ local, remote }: GearConflict): Promise<'local' | 'remote'> =>
  new Promise((resolve) => {
    showAlert(
      t.gearConflictTitle,
      t.gearConflictBody(local.name || remote?.name || ''),
      [
        { text: t.gearConflictKeepLocal, onPress: () => resolve('local') },
        { text: t.gearConflictKeepRemote, onPress: () => resolve('remote') },
      ],
      { dismissable: false },
    );
  });
