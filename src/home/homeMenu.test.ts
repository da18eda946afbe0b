/*
 * Checks which menu entries appear for each kind of linked device, and what the yearly summary
 * counts. The menu cases build a Home state from the initial one, run the menu on it and compare
 * only the ids, because labels and icons don't decide what is offered.
 */
import { expect, test } from 'vitest';
import { homeMenu } from './homeMenu.ts';
import { type HomeState, initialHomeState } from './homeState.ts';
import { yearSoFar } from './yearSoFar.ts';

const features = {
  intervals: true,
  appZone: true,
  smartSensor: true,
  coach: true,
  workoutCalendar: true,
  magene: false,
  glimra: false,
  racePlan: false,
};
/**
 * The overrides come last, so a case can replace even the status or the watch set here.
 */
const linked = (model: string, rest: Partial<HomeState> = {}): HomeState => ({
  ...initialHomeState,
  status: 'connected',
  deviceKind: 'ambit',
  watch: { name: '', model, serial: '', fwVersion: '', hwVersion: '', battery: -1 },
  ...rest,
});
const menuOf = (state: HomeState, magene: string | null = null) => homeMenu({ state, features, magene });

/**
 * Coach and smartSensor belong here only because their features are switched on above.
 */
const ALWAYS = 'home activities routes health weight coach gear calendar totals smartSensor settings';
const garmin = { volumes: [], hasSdCard: true };

// The last column lists the additional ids in menu order; an empty text means that the device adds
// nothing.
test.each([
  ['nothing linked', initialHomeState, ''],
  ['an Ambit3 by cable', linked('Emu'), 'pois workoutCalendar apps watchSettings firmware sportModes'],
  [
    'an Ambit3 over Bluetooth',
    linked('Emu', { overBle: true }),
    'pois workoutCalendar apps watchSettings sportModes',
  ],
  ['a Dedozev', linked('Hoopoe'), 'watchSettings firmware'],
  ['a first-generation watch', linked('Duck'), 'pois watchSettings firmware sportModes'],
  ['a Garmin handheld', linked('', { deviceKind: 'garmin-storage', watch: null, garmin }), 'pois'],
  ['a watch that went away', linked('Emu', { status: 'searching' }), ''],
  ['a watch that waits for its firmware', linked('BSL'), 'firmware'],
  ['a bike computer', { ...initialHomeState, hasBryton: true }, 'bikeWorkouts brytonProfile'],
  [
    'a bike computer next to a Dedozev',
    linked('Hoopoe', { hasBryton: true }),
    'bikeWorkouts watchSettings brytonProfile firmware',
  ],
])('the menu offers what fits %s', (_, state, added) => {
  const ids = menuOf(state).map(({ id }) => id);
  // The ids are split into additional and constant ones, and each group is compared as one text. A
  // missing, doubled or misplaced id within a group fails: for a Dedozev, "firmware watchSettings"
  // would not match. How the two groups interleave isn't checked.
  expect(ids.filter((id) => !ALWAYS.split(' ').includes(id)).join(' ')).toBe(added);
  expect(ids.filter((id) => ALWAYS.split(' ').includes(id)).join(' ')).toBe(ALWAYS);
});

test('the current year is shown, from its first day on', () => {
  const row = { id: '', synced_at: 0, gpx_path: '', d_plus: 0, activity_type: '', device: '' };
  // One row has no readable date and one is from the year before, so only the middle row may count
  // for 2024.
  const rows = [
    { ...row, updated_at: 0, energy_kcal: 0, date: 'soon', duration_s: 9, distance_m: 9 },
    {
      ...row,
      updated_at: 0,
      energy_kcal: 0,
      date: '2024-07-02T10:00:00Z',
      duration_s: 3599,
      distance_m: 5000,
    },
    { ...row, updated_at: 0, energy_kcal: 0, date: '2023-07-02T10:00:00Z', duration_s: 1, distance_m: 1 },
  ];
  expect(yearSoFar(rows, 2024)).toMatchObject({ meters: 5000, seconds: 3599, count: 1 });
  // Older rows exist, so a year without activities gives zeros; null is kept for an empty library.
  expect(yearSoFar(rows, 2025)).toEqual({ meters: 0, seconds: 0, count: 0, teaser: '' });
  expect(yearSoFar([], 2025)).toBeNull();
});
