import { clamp } from '../../base/figures.ts';
import { preference } from '../../phone/preferences.ts';
import { getHeightAndGender } from '../../services/athleteThresholds.ts';
import { type BodyMeasures, bodyMeasures, isHeightCm, type Sex } from '../../watchconfig/wearer.ts';

/** The user's height and sex, which the scale doesn't know. */

export interface BodyProfile extends BodyMeasures {
  source: 'manual' | 'intervals' | 'watch';
}

/** In order of preference. */
const SOURCES = [
  ['manual', 'manual'],
  ['cached', 'intervals'],
  ['watch', 'watch'],
] as const;

export async function getBodyProfile(): Promise<BodyProfile | null> {
  const known = await bodyMeasures.get();
  for (const [slot, source] of SOURCES) {
    const { heightCm = 0, sex } = known[slot] ?? {};
    if (heightCm > 0 && isSex(sex)) return { heightCm, sex, source };
  }
  return null;
}

const isSex = (sex: unknown): sex is Sex => sex === 'M' || sex === 'F';

/** Stores what the user typed. Anything other than a height from 100 to 230 cm and a sex removes it. */
export async function setBodyProfile(heightCm: number | null, sex: Sex | null): Promise<void> {
  const manual = isHeightCm(heightCm) && isSex(sex) ? { heightCm, sex } : undefined;
  await bodyMeasures.change((known) => ({ ...known, manual }));
}

/** Never fails. Without an answer, the profile stays as it is. */
export async function refreshProfileFromIntervals(): Promise<void> {
  try {
    const { height: heightCm, gender } = await getHeightAndGender();
    if (!heightCm || gender === undefined) return;
    const cached: BodyMeasures = { heightCm, sex: gender === 1 ? 'M' : 'F' };
    await bodyMeasures.change((known) => ({ ...known, cached }));
  } catch {
    // The next load asks again.
  }
}

const MOST_OFFSET = 20;

/** Percentage points added to every estimate. */
const bodyFatOffset = preference(
  'scale.bodyFatOffset',
  { read: (text) => (Number.isFinite(Number(text)) ? Number(text) : undefined), write: String },
  0,
);

export const getBodyFatOffset = bodyFatOffset.get;

/** Nothing in the app calls this yet. */
export const setBodyFatOffset = (points: number): Promise<void> =>
  bodyFatOffset.set(clamp(points, -MOST_OFFSET, MOST_OFFSET));
