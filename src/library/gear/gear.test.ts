/*
 * Tests gear from storing it to the alerts, through the real functions on a test phone whose clock
 * the tests move by hand. Most of the rules compare instants: when a credit was assigned, when a
 * total was set, when a reminder was reset. The order of clock steps and calls is therefore part
 * of each scenario, and moving a line can change its outcome.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { DAY_MS, HOUR_MS, localDate } from '../../base/calendarDays.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { runTogether } from '../store/libraryDatabase.ts';
import {
  clearActivityGear,
  crediting,
  getActivityGears,
  getGearCredits,
  getGearLedger,
  recordActivityGear,
  removeActivityGear,
} from './activityGear.ts';
import { creditedOutings } from './creditedOutings.ts';
import { getGearAlerts } from './gearAlerts.ts';
import { attributeMoveToGear } from './gearAttribution.ts';
import { gearKindOf } from './gearKinds.ts';
import { createReminderNow, resetReminderNow, snoozeReminderNow } from './gearReminders.ts';
import {
  type Gear,
  getAllGear,
  getGearById,
  getReminders,
  newGear,
  setAssignments,
  setGearBaseline,
  softDeleteGear,
  upsertGear,
} from './gearStore.ts';
import { reminderPercentUsed, shownTotals } from './gearUsage.ts';

let phone: TestPhone;
// Each test gets a phone of its own, so that no gear or clock setting carries over.
beforeEach(() => {
  phone = installTestPhone();
});

/**
 * A reminder without limits; tests spread it and set just the limits they need.
 */
const none = { distanceM: 0, timeS: 0, days: 0, activities: 0 };

async function store(name: string, type = 'Bike', fields: Partial<Gear> = {}): Promise<Gear> {
  const gear = { ...newGear(name, type), ...fields };
  await upsertGear(gear);
  return gear;
}

/**
 * Calculates the total as the app shows it, from the stored gear and the ledger. The gear must
 * exist.
 */
const totalKm = async (id: string) => {
  const gear = (await getGearById(id))!;
  return shownTotals([gear], await getGearLedger()).get(id)!.distanceM / 1000;
};

test('a starting mileage survives edits, and later activities are added to it', async () => {
  const bike = await store('Gravel');
  await recordActivityGear('old', bike.id, 40_000, 3600);
  expect(await totalKm(bike.id)).toBe(40);
  // The total covers credits assigned up to the moment it was set. The step puts the old ride
  // clearly before the baseline and, further down, the new ride clearly after it.
  await phone.clock.advance(1);
  await setGearBaseline(bike.id, 2500);
  // `bike` is the object from before the baseline was set, so saving it must not bring the old
  // total back.
  await upsertGear({ ...bike, name: 'Gravel 2' });
  expect(await totalKm(bike.id)).toBe(2500);
  await phone.clock.advance(1);
  await recordActivityGear('new', bike.id, 30_000, 3600);
  // Recording the same activity again replaces its row: 2500 + 30 = 2530, not 2560.
  await recordActivityGear('new', bike.id, 30_000, 3600);
  expect(await totalKm(bike.id)).toBe(2530);
  await clearActivityGear('new');
  expect(await totalKm(bike.id)).toBe(2500);
});

test('primary gear is listed first, and deleting gear deletes its parts', async () => {
  const bike = await store('b');
  await store('a');
  await store('z', 'Bike', { isPrimary: true });
  await store('chain', 'Other', { parentId: bike.id });
  expect((await getAllGear()).map(({ name }) => name)).toEqual(['z', 'a', 'b', 'chain']);
  await softDeleteGear(bike.id);
  expect((await getAllGear()).map(({ name }) => name)).toEqual(['z', 'a']);
  // With `true` the deleted gear is listed too, so deletion keeps the rows.
  expect(await getAllGear(true)).toHaveLength(4);
});

// Usage counts from the start of 50: (140 − 50) / 100 gives 90, while 40 lies below the start and
// gives 0. With several limits the highest share wins: 50 of 100 seconds is 50, 3 of 4 activities
// is 75. Five days after a reset at 0, a limit of ten days is at 50.
test.each([
  ['no limit', {}, {}, 0],
  ['below the start', { distanceM: 100 }, { distanceM: 40 }, 0],
  ['a distance', { distanceM: 100 }, { distanceM: 140 }, 90],
  [
    'the nearest of several limits',
    { timeS: 100, activities: 4 },
    { timeS: 50, activitiesSinceReset: 3 },
    75,
  ],
  ['days', { days: 10 }, {}, 50],
])('%s', (_, limits, usage, percent) => {
  const reminder = { ...none, startingDistanceM: 50, startingTimeS: 0, lastReset: 0, ...limits };
  const used = { distanceM: 0, timeS: 0, activitiesSinceReset: 0, ...usage };
  expect(reminderPercentUsed(reminder, used, 5 * DAY_MS)).toBe(percent);
});

describe('alerts', () => {
  // The distance doubles as the activity's id, so two rides of equal length in one test would need
  // ids of their own.
  const ride = async (gear: Gear, km: number, id = `${km}`) => {
    await phone.clock.advance(1000);
    await recordActivityGear(id, gear.id, km * 1000, 3600);
  };
  const percents = async () => {
    const { due, soon } = await getGearAlerts();
    return { due: due.map(({ percent }) => percent), soon: soon.map(({ percent }) => percent) };
  };

  test('appear when gear is due soon and when it is due, but not while snoozed', async () => {
    const bike = await store('Gravel');
    await ride(bike, 500);
    // The limit is 2000 km from here on; the 500 km ridden before don't count.
    await createReminderNow(bike, { ...none, name: 'Chain', distanceM: 2_000_000 });
    expect(await percents()).toEqual({ due: [], soon: [] });
    await ride(bike, 1800);
    expect(await percents()).toEqual({ due: [], soon: [90] });
    // 1990 of 2000 km is 99.5 %, which is given as 100 but isn't due yet: the rounded figure
    // doesn't decide.
    await ride(bike, 190);
    expect(await percents()).toEqual({ due: [], soon: [100] });
    await ride(bike, 10);
    expect(await percents()).toEqual({ due: [100], soon: [] });

    const [reminder] = await getReminders(bike.id);
    await snoozeReminderNow(bike, reminder!, 30);
    // One millisecond before the 30 days are over the alert is still silent; the next one brings
    // it back.
    await phone.clock.advance(30 * DAY_MS - 1);
    expect(await percents()).toEqual({ due: [], soon: [] });
    await phone.clock.advance(1);
    expect(await percents()).toEqual({ due: [100], soon: [] });
    await resetReminderNow(bike, reminder!);
    expect(await percents()).toEqual({ due: [], soon: [] });
  });

  test('count activities since the reminder was created, even after a sync', async () => {
    const bike = await store('Gravel');
    await ride(bike, 1);
    await ride(bike, 2);
    await createReminderNow(bike, { ...none, name: 'Wash', activities: 2 });
    expect(await percents()).toEqual({ due: [], soon: [] });
    await ride(bike, 3);
    // Saves the gear again as a sync would, which must not restart the count: rides 3 and 4 make
    // two of two.
    await upsertGear({ ...bike, lastSyncedAt: phone.clock.now() });
    await ride(bike, 4);
    expect(await percents()).toEqual({ due: [100], soon: [] });
  });

  test('leave out rides from before "Done", even if read later, but count rides from before the reminder was created', async () => {
    const bike = await store('Gravel');
    await createReminderNow(bike, { ...none, name: 'Wax', distanceM: 100_000 });
    await createReminderNow(bike, { ...none, name: 'Wash', activities: 2 });
    const dayMs = phone.clock.now();
    // The ride is dated by `day` but stored now, as happens when a watch is read late.
    const rideOn = async (day: number) => {
      await phone.clock.advance(1000);
      const date = new Date(dayMs + day * DAY_MS).toISOString();
      await recordActivityGear(date, bike.id, 60_000, 3600, date);
    };
    // Two rides of 60 km make 120 % of the 100 km, and two of two activities.
    for (const day of [-2, -1]) await rideOn(day);
    expect(await percents()).toEqual({ due: [120, 100], soon: [] });
    await phone.clock.advance(8 * DAY_MS);
    for (const reminder of await getReminders(bike.id)) await resetReminderNow(bike, reminder);
    // These took place before "Done", which was pressed on day 8, so they don't count although
    // they are stored after it.
    for (const day of [1, 3, 5]) await rideOn(day);
    expect(await percents()).toEqual({ due: [], soon: [] });
    for (const day of [9, 10]) await rideOn(day);
    expect(await percents()).toEqual({ due: [120, 100], soon: [] });
  });
});

test('an activity is credited to all gear of its sport that is still in use', async () => {
  const gear = await Promise.all([store('a'), store('b', 'Shoes', { retired: true }), store('c')]);
  await softDeleteGear(gear[2].id);
  // Of these four only the first can be credited: the second is retired, the third deleted, and
  // the last id has no gear at all.
  await setAssignments('Cycling', [...gear.map(({ id }) => id), 'purged']);
  await attributeMoveToGear('1', 'Ride', 1000, 60, '2026-05-01');
  await attributeMoveToGear('2', 'Running', 1000, 60);
  expect((await getGearLedger()).map(({ gearId }) => gearId)).toEqual([gear[0].id]);
  // The call after this must still resolve; a rejection would fail the test.
  phone.openDatabase.fail = true;
  await attributeMoveToGear('3', 'Cycling', 1000, 60);
});

/** The bike is entered at noon. The chain is entered and the ride begins this many hours later. */
test.each([
  ['a chain mounted long after the ride', 240, -24, false],
  ['a chain mounted the day after the ride', 48, 35, false],
  ['a chain mounted in the evening after the ride', 246, 236, true],
  ['a chain mounted before the ride', 240, 480, true],
  ['a chain entered together with its bike', 0.1, -7000, true],
  ['the same around midnight', 12.1, -7000, true],
])('%s: is it credited with the ride?', async (_, mountedH, riddenH, isCredited) => {
  const noon = new Date(2026, 4, 1, 12).getTime();
  phone.clock.set(noon);
  const bike = await store('Gravel');
  await setAssignments('Cycling', [bike.id]);
  // The chain is entered at this moment, which stands for its mounting. 0.1 hours is six minutes
  // after the bike, and 12.1 is shortly after midnight, on the next date.
  phone.clock.set(noon + mountedH * HOUR_MS);
  const chain = await store('Chain', 'Other', { parentId: bike.id });
  // As intervals.icu gives it.
  const purchased = localDate(phone.clock.now());
  // The tyre has a purchase date without a time, and must still be treated like the chain in each
  // case.
  const remoteSnapshot = JSON.stringify({ purchased });
  await store('Tyre', 'Other', { id: 'b7', parentId: bike.id, remoteSnapshot });
  // Later than any of the rides, so the import happens after everything else.
  phone.clock.set(noon + 9000 * HOUR_MS);
  await attributeMoveToGear('1', 'Cycling', 20_000, 3600, new Date(noon + riddenH * HOUR_MS).toISOString());
  const credited = (await getGearLedger()).map(({ gearId }) => gearId);
  expect(credited).toEqual(isCredited ? [bike.id, chain.id, 'b7'] : [bike.id]);
});

test('an outing recorded by several devices counts once for its gear, which moves to the latest id', async () => {
  const bike = await store('Gravel');
  await setAssignments('Cycling', [bike.id]);
  // The app was closed before it stored this one.
  await attributeMoveToGear('20260501T073000', 'Cycling', 20_000, 3600, '2026-05-01T07:30:00.000Z');
  // Starts 70 seconds after the first recording and overlaps it, so its 21 km replace the 20. The
  // third recording starts ten hours later and counts separately: 21 + 20 = 41.
  await attributeMoveToGear('bryton_1', 'Cycling', 21_000, 3500, '2026-05-01T07:31:10.000Z');
  await attributeMoveToGear('bryton_2', 'Cycling', 20_000, 3600, '2026-05-01T17:30:00.000Z');
  expect(await totalKm(bike.id)).toBe(41);
  expect(await getActivityGears('bryton_1')).toEqual([bike.id]);
});

test('a run from another phone is matched to the run, not to the gym session around it', () => {
  const between = (id: string, from: string, to: string) => ({
    ...{ id, date: `2026-05-01T${from}Z`, end_ms: Date.parse(`2026-05-01T${to}Z`) },
    ...{ distance_m: 0, duration_s: 0 },
  });
  // The other phone's run lasts 39 minutes. Together with this run it spans 40 minutes, 39 of them
  // shared, which leaves 1; with the gym session it spans 120 and leaves 81. The smaller remainder
  // wins, in either order of credits.
  const gym = between('gym', '07:00:00', '09:00:00');
  const run = between('run', '07:30:00', '08:10:00');
  for (const credits of [
    [gym, run],
    [run, gym],
  ])
    expect(creditedOutings(credits).idOf(between('other', '07:31:00', '08:10:00'))).toBe('run');
});

test('a change that the user makes during an import is kept', async () => {
  const [road, gravel] = [await store('Road'), await store('Gravel')];
  await setAssignments('Cycling', [road.id]);
  await attributeMoveToGear('1', 'Cycling', 20_000, 3600, '2026-05-01T07:30:00.000Z');
  // The import holds what it read here while the user changes the gear, and writes its outdated
  // credits back at the end.
  const read = await getGearCredits();
  await removeActivityGear('1', road.id);
  await recordActivityGear('1', gravel.id, 20_000, 3600);
  // The removed row carries the time of the user's word, which outranks the default, so
  // `crediting` inserts nothing over it.
  await runTogether(read.map(crediting));
  expect(await getActivityGears('1')).toEqual([gravel.id]);
});

// Case and further words don't matter, but a plural isn't recognised, and "Other" has no kind.
test.each([
  ['SHOE size 43', 'Shoes'],
  ['bike', 'Bike'],
  ['Bikes', undefined],
  ['Other', undefined],
])('the kind of "%s" is %s', (type, kind) => expect(gearKindOf(type)?.type).toBe(kind));
