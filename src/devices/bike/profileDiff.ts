import type { Both } from '../../base/defineTexts.ts';
import { asTyped } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { AthleteThresholds } from '../../services/athleteThresholds.ts';

/** What both the bike computers and intervals.icu know about the rider, in the order on the screen. */
const PROFILE_FIELDS = ['ftp', 'lthr', 'maxHr', 'map', 'weight', 'height', 'sex', 'age'] as const;
export type ProfileField = (typeof PROFILE_FIELDS)[number];

/** A device leaves out what it doesn't know. */
export type DeviceProfile = { readonly [Field in ProfileField]?: number | null };

export interface ProfileDiff {
  field: ProfileField;
  device: number;
  intervals: number;
}

/** The service calls it gender. */
const intervalsValue = (athlete: AthleteThresholds, field: ProfileField): number | undefined =>
  athlete[field === 'sex' ? 'gender' : field];

const WEIGHT_MARGIN_KG = 0.5;

/** The values that both sides have, but that differ. */
export function diffProfile(profile: DeviceProfile, athlete: AthleteThresholds): ProfileDiff[] {
  return PROFILE_FIELDS.flatMap((field) => {
    const device = profile[field] ?? null;
    const intervals = intervalsValue(athlete, field) ?? null;
    if (device === null || intervals === null) return [];
    const isSame =
      field === 'weight' ? Math.abs(device - intervals) < WEIGHT_MARGIN_KG : device === intervals;
    return isSame ? [] : [{ field, device, intervals }];
  });
}

/** The values that make the device agree with intervals.icu. */
export const intervalsValues = (diffs: readonly ProfileDiff[]): Partial<Record<ProfileField, number>> =>
  Object.fromEntries(diffs.map(({ field, intervals }) => [field, intervals]));

const PROFILE_LABELS: Record<ProfileField, Both<string>> = {
  ftp: ['FTP (W)', 'FTP (W)'],
  lthr: ['Threshold HR (bpm)', 'FC seuil (bpm)'],
  maxHr: ['Max HR (bpm)', 'FC max (bpm)'],
  map: ['MAP (W)', 'PMA (W)'],
  weight: ['Weight (kg)', 'Poids (kg)'],
  height: ['Height (cm)', 'Taille (cm)'],
  sex: ['Gender', 'Sexe'],
  age: ['Age', 'Âge'],
};

export const profileLabel = (field: ProfileField): string => either(...PROFILE_LABELS[field]);

function fmtProfile(field: ProfileField, value: number | null | undefined): string {
  if (value === null || value === undefined) return '—';
  if (field !== 'sex') return asTyped(value);
  return value === 1 ? either('Male', 'Homme') : either('Female', 'Femme');
}

/** "250 → 265", from the device's value to the other one. */
export const diffText = ({ field, device, intervals }: ProfileDiff): string =>
  `${fmtProfile(field, device)} → ${fmtProfile(field, intervals)}`;
