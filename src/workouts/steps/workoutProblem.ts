/*
 * Finds the first reason a workout can't go to the device and words it for the user. The checks
 * run from the whole list to the single step: repeat markers first, then what the device accepts,
 * then each row's own values. The first failure wins, so fixing one problem may bring up the next.
 */
import { either } from '../../base/language.ts';
import { DEVICE_LABELS, fitsDevice } from './deviceCaps.ts';
import { isMarker, type WorkoutStepRow } from './stepRow.ts';
import { repeatsBalanced } from './stepRows.ts';
import type { SwimKind } from './swimWords.ts';

/** Nobody does more repeats than this, and each one is sent to the device in full. */
export const MOST_REPEATS = 99;

export const tooManyRepeats = () =>
  either(
    `A repeat can have up to ${MOST_REPEATS} rounds.`,
    `Une répétition peut avoir jusqu’à ${MOST_REPEATS} tours.`,
  );

export const durationHint = either(
  'Enter durations like 90, 4:30, 30s or 2h30.',
  'Saisissez les durées sous la forme 90, 4:30, 30s ou 2h30.',
);

/** Returns why the device can't accept the workout, or null when it can. */
export function workoutProblem(
  rows: readonly WorkoutStepRow[],
  device: string,
  swim: SwimKind,
): string | null {
  if (!repeatsBalanced(rows)) {
    return either(
      'Each “Repeat ×” needs a “Repeat end”, with no other repeat between them.',
      'Chaque « Répéter × » demande une « Fin de répétition », sans autre répétition entre les deux.',
    );
  }
  if (!fitsDevice(rows, device, swim)) {
    return either(
      `Steps marked ⚠ can’t go to the ${DEVICE_LABELS[device] ?? 'device'} — tap them to change.`,
      `Les étapes marquées ⚠ ne conviennent pas à l’appareil ${DEVICE_LABELS[device] ?? ''} — touchez-les pour les changer.`,
    );
  }
  // The number counts every row, repeat markers included: a fault at index 2 reads “Step 3: ”.
  const at = rows.findIndex((row) => stepProblem(row) !== null);
  return at < 0 ? null : either(`Step ${at + 1}: `, `Étape ${at + 1} : `) + stepProblem(rows[at]!);
}

function stepProblem(row: WorkoutStepRow): string | null {
  // Stands before the marker check, because that check ends the examination of a row. Exactly 99
  // rounds still pass.
  if (row.stepType === 'repeatStart' && row.repeatCount > MOST_REPEATS) return tooManyRepeats();
  if (isMarker(row)) return null;
  const isTimed = row.durationKind !== 'lap';
  // NaN stands for text that couldn't be read. It also fails the comparison with zero below, so it
  // must be caught first to get its own message.
  if (isTimed && Number.isNaN(row.durationValue)) {
    return either('its length can’t be read. ', 'sa longueur est illisible. ') + durationHint;
  }
  if (isTimed && !(row.durationValue > 0)) {
    return either('its length is missing.', 'sa durée ou sa distance manque.');
  }
  // One limit above zero is enough, so a target of 0 to 150 passes while 0 to 0 doesn't.
  if (row.targetKind === 'none' || row.targetMin > 0 || row.targetMax > 0) return null;
  return either('its target has no limit yet.', 'sa cible n’a pas encore de limite.');
}
