import { wholeNumber } from '../../base/figures.ts';
import type { ActivityStreams } from '../streams/activityStreams.ts';
import type { ZoneGroup } from '../streams/streamsSource.ts';
import type { SportKey } from './viewTypes.ts';

export interface ZoneSet {
  /** The upper limit of each zone except the top one, in ascending order. */
  bounds: number[];
  names: string[];
  ftp?: number;
}

export interface ActivityZones {
  hr: ZoneSet | null;
  power: ZoneSet | null;
}

const GROUP_OF: Partial<Record<SportKey, string>> = {
  ride: 'Ride',
  indoor_ride: 'Ride',
  run: 'Run',
  pool_swim: 'Swim',
  open_swim: 'Swim',
};

function groupFor(groups: ZoneGroup[], sport: SportKey): ZoneGroup | undefined {
  const wanted = GROUP_OF[sport] ?? 'Other';
  return (
    groups.find((group) => group.types?.includes(wanted)) ??
    groups.findLast((group) => group.types?.includes('Other'))
  );
}

export function zonesFor(groups: ZoneGroup[] | null, sport: SportKey): ActivityZones {
  const own = groupFor(groups ?? [], sport);
  const ride = groupFor(groups ?? [], 'ride');
  // The last heart-rate entry is the maximum heart rate, not a limit between zones.
  const hr = own?.hr_zones ? { bounds: own.hr_zones.slice(0, -1), names: own.hr_zone_names ?? [] } : null;
  if (!ride?.ftp || !ride.power_zones) return { hr, power: null };
  const { ftp } = ride;
  const bounds = ride.power_zones.map((percent) => (percent * ftp) / 100);
  return { hr, power: { bounds, names: ride.power_zone_names ?? [], ftp } };
}

/** The zone's index from 0. A value on a limit belongs to the lower zone. */
export function zoneOf(value: number, bounds: readonly number[]): number {
  let zone = 0;
  for (const bound of bounds) if (bound < value) zone++;
  return zone;
}

/** Seconds in each zone, from the full histogram if there is one. */
export function zoneTimes(
  streams: ActivityStreams,
  channel: 'hr' | 'pw',
  bounds: readonly number[],
): number[] {
  const seconds = new Array<number>(bounds.length + 1).fill(0);
  const add = (value: number, time: number) => {
    seconds[zoneOf(value, bounds)]! += time;
  };

  const histogram = streams.hist?.[channel];
  if (histogram?.length) {
    for (const [value, time] of histogram) add(value, time);
    return seconds;
  }

  const { t } = streams.streams;
  const values = streams.streams[channel];
  if (!values || !t.length) return seconds;
  const spacing = t.length > 1 ? (t.at(-1)! - t[0]!) / (t.length - 1) : 1;
  const longestStep = Math.max(10, 3 * spacing);
  for (let i = 0; i + 1 < t.length; i++) {
    const value = values[i];
    const step = t[i + 1]! - t[i]!;
    if (value !== null && value !== undefined && step > 0 && step <= longestStep) add(value, step);
  }
  return seconds;
}

/** The training log's top power zone ends this many times above the threshold, which nobody reaches. */
const ENDLESS = 9;

/** "Z1 ≤130 · Z2 131–150 · Z3 151+ bpm" */
export function zoneBoundsText({ bounds, ftp = Number.POSITIVE_INFINITY }: ZoneSet, unit = ''): string {
  const rounded = bounds.filter((bound) => bound < ENDLESS * ftp).map(wholeNumber);
  if (!rounded.length) return '';
  const zones = [...rounded, Number.POSITIVE_INFINITY].map((bound, i) => {
    const below = rounded[i - 1];
    if (below === undefined) return `Z1 ≤${bound}`;
    return bound === Number.POSITIVE_INFINITY ? `Z${i + 1} ${below + 1}+` : `Z${i + 1} ${below + 1}–${bound}`;
  });
  return zones.join(' · ') + (unit && ` ${unit}`);
}
