import {
  ACTIVITY_TYPES,
  intervalsTypeForSport,
  isKnownSport,
  sportNameForIntervalsType,
} from '../../library/sports/sportNames.ts';
import type { WorkoutPlanEntry } from '../plan/planStore.ts';

/** What workouts need to know about a sport mode of the watch. */
export interface SportMode {
  name: string;
  activityId: number;
}

/** Parts of mode names for each sport, with the best match first. Sports have their intervals.icu names. */
const KEYWORDS: Record<string, readonly string[]> = {
  Ride: ['cycl', 'bike', 'ride', 'vélo', 'velo'],
  VirtualRide: ['indoor', 'cycl', 'bike'],
  GravelRide: ['gravel', 'cycl', 'bike'],
  MountainBikeRide: ['mountain', 'mtb', 'cycl', 'bike'],
  Run: ['run'],
  VirtualRun: ['treadmill', 'run'],
  TrailRun: ['trail', 'run'],
  Walk: ['walk'],
  Hike: ['hik', 'trek', 'walk'],
  Rowing: ['row'],
  NordicSki: ['ski'],
  Swim: ['pool', 'swim'],
  OpenWaterSwim: ['open', 'swim'],
};

/**
 * Returns the name of the mode that suits the sport, or "". The activity that a mode records counts more than its name.
 */
export function modeForSport(sport: string | undefined, modes: readonly SportMode[]): string {
  const fit = modesByActivity(sport, modes);
  for (const keyword of KEYWORDS[sport ?? ''] ?? []) {
    const mode = (fit ?? modes).find(({ name }) => name.toLowerCase().includes(keyword));
    if (mode) return mode.name;
  }
  return fit?.[0]?.name ?? '';
}

function modesByActivity(sport = '', modes: readonly SportMode[]): SportMode[] | undefined {
  const [kind = sport] = /(Run|Ride|Swim)$/.exec(sport) ?? [];
  const wanted = [sport, kind].map(sportNameForIntervalsType).filter(isKnownSport);
  return wanted
    .map((name) => modes.filter(({ activityId }) => ACTIVITY_TYPES[activityId]?.name === name))
    .find(({ length }) => length > 0);
}

/**
 * Returns the intervals.icu name of a mode's sport. It depends on what the watch records in the mode, not on the mode's
 * name.
 */
export function sportOfMode(mode: string, modes: readonly SportMode[]): string | undefined {
  const activity = modes.find(({ name }) => name === mode)?.activityId;
  return activity === undefined ? undefined : intervalsTypeForSport(ACTIVITY_TYPES[activity]?.name ?? '');
}

/**
 * Returns the mode that the user picked for the workout, otherwise one that suits its sport, otherwise the one that it
 * had. "" when there is none.
 */
export const modeForEntry = (
  { modePicked, mode, sport }: Pick<WorkoutPlanEntry, 'modePicked' | 'mode' | 'sport'>,
  modes: readonly SportMode[],
): string => (!modePicked && modeForSport(sport, modes)) || mode || '';

/** Keeps one mode for each sport. */
export const offeredModes = (modes: readonly SportMode[]): readonly SportMode[] =>
  modes.filter(({ activityId }, i) => modes.findIndex((other) => other.activityId === activityId) === i);
