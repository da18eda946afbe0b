import { isRecord } from '../phone/answers.ts';
import { json, preference } from '../phone/preferences.ts';
import { settingOf } from './settings/watchSetting.ts';

/** Stores what a watch's settings say about its wearer, for the features that need it. */

export type Sex = 'M' | 'F';

export interface BodyMeasures {
  heightCm: number;
  sex: Sex;
}

/** Typed by the user, from intervals.icu, and from a watch. */
export type BodyMeasuresBySource = Partial<Record<'manual' | 'cached' | 'watch', BodyMeasures>>;

export const bodyMeasures = preference<BodyMeasuresBySource>('scale.profile', json(isRecord), {});

export interface HrProfile {
  maxHr: number;
  restHr: number;
  male: boolean;
}

const hrProfile = preference<HrProfile | null>(
  'coach.hrProfile',
  json((value): value is HrProfile => {
    if (!isRecord(value)) return false;
    const { maxHr, restHr } = value;
    return typeof maxHr === 'number' && typeof restHr === 'number' && maxHr > restHr && restHr > 0;
  }),
  null,
);

export const loadHrProfile = hrProfile.get;

interface SettingRow {
  key: string;
  value: unknown;
}

/** 1 male, 0 female. */
const sexOf = (settings: readonly SettingRow[]) => settingOf(settings, 'gender', 'is_male')?.value;

const isNumber = (value: unknown): value is number => typeof value === 'number';

export const isHeightCm = (value: unknown): value is number =>
  isNumber(value) && value >= 100 && value <= 230;

/** Never fails; settings without height and sex change nothing. */
export async function rememberWatchBody(settings: readonly SettingRow[]): Promise<void> {
  const heightCm = settingOf(settings, 'body_height', 'height')?.value;
  const sex = sexOf(settings);
  if (!isHeightCm(heightCm) || (sex !== 0 && sex !== 1)) return;
  const watch: BodyMeasures = { heightCm, sex: sex === 1 ? 'M' : 'F' };
  await bodyMeasures.change((known) => ({ ...known, watch })).catch(() => {});
}

/** Never fails; settings without both heart rates change nothing. */
export async function rememberHrProfile(settings: readonly SettingRow[]): Promise<void> {
  const maxHr = settingOf(settings, 'max_hr')?.value;
  const restHr = settingOf(settings, 'rest_hr')?.value;
  if (!isNumber(maxHr) || !isNumber(restHr) || maxHr <= 0 || restHr <= 0) return;
  await hrProfile.keep({ maxHr, restHr, male: sexOf(settings) !== 0 });
}
