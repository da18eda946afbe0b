import { roundHalfEven } from './rounding.ts';

/** How places are spaced along a route. */
export interface GapSummary {
  count: number;
  first_km: number | null;
  longest_gap_km: number;
  longest_gap_after_km: number;
}

/** Includes the stretches before the first place and after the last one. Of equally long gaps, the first one counts. */
export function gaps(kms: readonly number[], totalKm: number): GapSummary {
  const stops = [0, ...kms.toSorted((a, b) => a - b), totalKm];
  const lengths = stops.slice(1).map((stop, i) => stop - stops[i]!);
  const longest = Math.max(...lengths);
  return {
    count: kms.length,
    first_km: kms.length ? roundHalfEven(stops[1]!, 1) : null,
    longest_gap_km: roundHalfEven(longest, 1),
    longest_gap_after_km: roundHalfEven(stops[lengths.indexOf(longest)]!, 1),
  };
}
