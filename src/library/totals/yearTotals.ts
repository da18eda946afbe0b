import { toDate } from '../../base/dates.ts';
import { addTo } from '../../base/lists.ts';
import { numberOr0 } from '../../phone/answers.ts';
import { activityForName, isIndoorSport } from '../sports/sportNames.ts';
import type { ActivityRow } from '../store/activityStore.ts';

export interface SportDistanceGroup {
  id: number;
  name: string;
  meters: number;
  count: number;
}

export interface YearTotals {
  /** Activities of the year. */
  count: number;
  /** Outdoor activities with a distance, and the time they took. */
  trackCount: number;
  hours: number;
  energyCount: number;
  energyKcal: number;
  /** The longest distance first. */
  sports: SportDistanceGroup[];
}

const sumOf = (rows: readonly ActivityRow[], field: 'duration_s' | 'distance_m' | 'energy_kcal'): number =>
  rows.reduce((sum, row) => sum + numberOr0(row[field]), 0);

/** The activities of each local year, the latest year first. Activities without a date are left out. */
export function byYear(activities: readonly ActivityRow[]): Map<number, ActivityRow[]> {
  const years = new Map<number, ActivityRow[]>();
  for (const row of activities) {
    const year = toDate(row.date).getFullYear();
    if (year > 0) addTo(years, year, row);
  }
  return new Map([...years].sort(([a], [b]) => b - a));
}

export function yearTotals(rows: readonly ActivityRow[]): YearTotals {
  const tracks = rows.filter((row) => numberOr0(row.distance_m) > 0 && !isIndoorSport(row.activity_type));
  const withEnergy = rows.filter((row) => numberOr0(row.energy_kcal) > 0);
  return {
    count: rows.length,
    trackCount: tracks.length,
    hours: sumOf(tracks, 'duration_s') / 3600,
    energyCount: withEnergy.length,
    energyKcal: sumOf(withEnergy, 'energy_kcal'),
    sports: sportDistances(rows),
  };
}

function sportDistances(rows: readonly ActivityRow[]): SportDistanceGroup[] {
  const groups = new Map<number, SportDistanceGroup>();
  for (const row of rows) {
    const { id, name } = activityForName(row.activity_type);
    const group = groups.get(id) ?? { id, name, meters: 0, count: 0 };
    group.meters += numberOr0(row.distance_m);
    group.count++;
    groups.set(id, group);
  }
  return [...groups.values()].sort((a, b) => b.meters - a.meters || a.id - b.id);
}

/** The sports to show first: running and cycling if there are any, else the two with the longest distance. */
export function defaultFeatured(sports: readonly SportDistanceGroup[]): number[] {
  const favourites = sports.filter(({ name }) => /run|cycl|bik/i.test(name));
  return (favourites.length ? favourites : sports.slice(0, 2)).map(({ id }) => id);
}
