import { messageOf } from '../../app/errors.ts';
import { getAthleteThresholds } from '../../services/athleteThresholds.ts';
import { type DeviceProfile, diffProfile, type ProfileDiff } from './profileDiff.ts';

export interface Comparison {
  diffs: ProfileDiff[];
  /** Where the maximal aerobic power of intervals.icu comes from. */
  mapSource?: string;
}

/** "not connected": there is no account to compare with. `trouble`: why the comparison failed this time. */
export type ComparisonState = Comparison | 'not connected' | { trouble: string };

export const isCompared = (state: ComparisonState): state is Comparison =>
  typeof state === 'object' && 'diffs' in state;

/** Compares the device's profile with intervals.icu. Never fails, because the rest of a screen works without it. */
export async function compareWithIntervals(profile: DeviceProfile): Promise<ComparisonState> {
  try {
    const athlete = await getAthleteThresholds();
    if (!athlete) return 'not connected';
    return { diffs: diffProfile(profile, athlete), mapSource: athlete.mapSource };
  } catch (error) {
    return { trouble: messageOf(error) };
  }
}
