/*
 * Tests the shelf together with the gear store and reminders below it, on a test phone that is
 * installed anew for each test. Changes mostly go through the shelf, as on the screen, and results
 * are read from its state. Activities are written past the shelf, so they show only after a later
 * change has made it load again.
 */
import { beforeEach, expect, test } from 'vitest';
import { typedNumber } from '../../base/figures.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { recordActivityGear } from '../gear/activityGear.ts';
import { upsertGear } from '../gear/gearStore.ts';
import { createGearShelf } from './gearShelf.ts';

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone();
});

const none = { distanceM: 0, timeS: 0, days: 0, activities: 0 };

test('a bike wears out, whatever its starting mileage', async () => {
  const shelf = createGearShelf();
  // Looks the gear up on each call, because every load replaces the entries.
  const named = (name: string) => shelf.get().gear.find((gear) => gear.name === name)!;
  const status = () => named('Chain').reminders[0]?.status;
  const ride = async (km: number) => {
    await phone.clock.advance(1000);
    await recordActivityGear(`${km}`, named('Chain').id, km * 1000, 3600);
    // The name stays the same. This is here because each change ends with a load, which brings in
    // the activity recorded above.
    await shelf.rename(named('Gravel'), 'Gravel');
  };

  await shelf.open();
  expect(shelf.get()).toMatchObject({ loading: false, gear: [] });
  await shelf.add('Gravel', 'Bike');
  await shelf.addPart(named('Gravel'), 'Chain');
  await shelf.setStartingKm(named('Chain'), 2500);
  await shelf.addReminder(named('Chain'), { ...none, name: 'Replace', distanceM: 2_000_000 });
  expect(status()).toBeNull();
  // 1800 of 2000 km is 90 % of the limit. The 2500 km set before the reminder was added don't
  // count towards it.
  await ride(1800);
  expect(status()).toBe('soon');
  // Wear is now exactly 2000 of 2000 km, so reaching the limit is enough to be due.
  await ride(200);
  expect(status()).toBe('due');
  // 2500 km set by hand plus 1800 and 200 ridden. Only the two rides count as added activities.
  expect(named('Chain').total).toMatchObject({ distanceM: 4_500_000, addedCount: 2 });
  await shelf.snooze(named('Chain'), named('Chain').reminders[0]!);
  expect(status()).toBeNull();
  // The chain goes with its bike, so nothing is left.
  await shelf.remove(named('Gravel'));
  expect(shelf.get().gear).toEqual([]);
});

test('gear keeps its kilometres and its wear when it is sent to intervals.icu', async () => {
  const shelf = createGearShelf();
  await shelf.add('Gravel', 'Bike');
  const gravel = () => shelf.get().gear[0]!;
  await recordActivityGear('old', gravel().id, 500_000, 3600);
  // The reminder starts after the first 500 km, so only the 95 km that follow wear it: 95 % of its
  // 100 km. The total still has both, 595 km.
  await shelf.addReminder(gravel(), { ...none, name: 'Chain', distanceM: 100_000 });
  await phone.clock.advance(60_000);
  await recordActivityGear('new', gravel().id, 95_000, 3600);
  await phone.clock.advance(60_000);
  // The service counts it from zero.
  await upsertGear({ ...gravel(), remoteId: 'g1', lastSyncedAt: phone.clock.now() });
  await shelf.rename(gravel(), 'Gravel');
  expect(gravel().total).toMatchObject({ distanceM: 595_000, addedCount: 2 });
  expect(gravel().reminders).toMatchObject([{ status: 'soon', percent: 95 }]);
});

test('only one piece of gear per kind is primary, however its type is written', async () => {
  const shelf = createGearShelf();
  await shelf.add('a', 'Bike');
  await shelf.add('b', 'bike');
  await shelf.add('c', 'Shoes');
  // The order matters: a is primary first and loses that to b, as Bike and bike are one kind.
  // Being of another kind, c is left alone. Primary gear then sorts first, by name, which gives b,
  // c, a.
  for (const name of ['a', 'c', 'b']) {
    await shelf.makePrimary(shelf.get().gear.find((gear) => gear.name === name)!);
  }
  expect(shelf.get().gear.map(({ name, isPrimary }) => [name, isPrimary])).toEqual([
    ['b', true],
    ['c', true],
    ['a', false],
  ]);
});

test('a failure is shown and ends the loading', async () => {
  const shelf = createGearShelf();
  // The shelf catches the error and returns false, so neither call below rejects and open still
  // gets to end the loading.
  phone.openDatabase.fail = true;
  await shelf.open();
  expect(shelf.get().loading).toBe(false);
  expect(phone.dialogs.open?.title).toBe('Error');
  expect(await shelf.add('a', 'Bike')).toBe(false);
});

// A single comma is read as a decimal mark, and spaces and a unit are ignored. With two commas,
// only the figure before the first one counts. The NaN case works because toBe compares with
// Object.is.
test.each([
  ['1,5', 1.5],
  [' 12.5 km', 12.5],
  ['1,234,5', 1],
  ['km', Number.NaN],
])('"%s" reads as %d', (text, number) => expect(typedNumber(text)).toBe(number));
