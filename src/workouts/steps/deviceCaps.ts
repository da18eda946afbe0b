/*
 * Decides which step endings and targets a device accepts, and adapts rows to them. The check and
 * the adaptation take their lists from the same lookup, so they agree on what is allowed. Nothing
 * here changes a row in place.
 */
import { either } from '../../base/language.ts';
import { type DeviceCaps, isMarker, type WorkoutStepRow } from './stepRow.ts';
import { fitRow, type SwimKind, swimCaps } from './swimWords.ts';

/** The device that a workout is for. "" means that none was chosen, and counts as the watch. */
export type DeviceId = 'suunto' | 'bryton' | 'magene' | '';

export const DEVICE_LABELS: Record<string, string> = {
  suunto: either('Suunto watch', 'Montre Suunto'),
  bryton: 'Bryton',
  magene: 'Magene C406',
};

const CAPS: Record<string, DeviceCaps> = {
  magene: { durations: ['time_min', 'time_s'], targets: ['none', 'power', 'cadence'] },
  bryton: {
    durations: ['time_min', 'time_s', 'distance_km', 'distance_m'],
    targets: ['none', 'power', 'hr', 'speed', 'cadence'],
  },
};

const WATCH_CAPS: DeviceCaps = {
  durations: [
    'time_min',
    'time_s',
    'distance_km',
    'distance_m',
    'lap',
    'energy_kcal',
    'hr_above',
    'hr_below',
  ],
  targets: ['none', 'hr', 'pace', 'speed', 'power', 'cadence'],
};

export const isWatch = (device: string | undefined): boolean => device === 'suunto' || !device;

export const isBikeComputer = (device: string | undefined): device is 'bryton' | 'magene' =>
  device === 'bryton' || device === 'magene';

export function capsFor(device: string, swim: SwimKind = ''): DeviceCaps {
  // For a watch the swim lists win, but swimCaps has none for "", so a watch on land goes on to
  // WATCH_CAPS. Bike computers ignore the swim: "magene" with "pool" still gets the two time
  // kinds. An unknown id ends at WATCH_CAPS too.
  return (isWatch(device) && swimCaps(swim)) || (CAPS[device] ?? WATCH_CAPS);
}

export function fitsDevice(rows: readonly WorkoutStepRow[], device: string, swim: SwimKind = ''): boolean {
  const { durations, targets } = capsFor(device, swim);
  // Markers pass unchecked because their duration and target mean nothing, and an empty list fits
  // every device.
  return rows.every(
    (row) => isMarker(row) || (durations.includes(row.durationKind) && targets.includes(row.targetKind)),
  );
}

export function fitRows(
  rows: readonly WorkoutStepRow[],
  device: string,
  swim: SwimKind,
  poolLength: number,
): WorkoutStepRow[] {
  const caps = capsFor(device, swim);
  // The result can still fail fitsDevice: a distance_km row for "magene" becomes "lap", which that
  // device doesn't list.
  return rows.map((row) => fitRow(row, caps, poolLength));
}
