import { afterAll, expect, test } from 'vitest';
import { DAY_MS } from '../../base/calendarDays.ts';
import { runGearMirror } from '../../library/gear/gearMirror.ts';
import { createReminderNow, resetReminderNow, snoozeReminderNow } from '../../library/gear/gearReminders.ts';
import {
  editGear,
  getAllGear,
  getGearById,
  getReminders,
  newGear,
  setAssignments,
  setGearBaseline,
  upsertGear,
} from '../../library/gear/gearStore.ts';
import {
  anyBike,
  choose,
  connectLog,
  kmCreditedTo,
  kmOn,
  type Ride,
  record,
  someRide,
} from '../../library/gear/test/bikesInLog.ts';
import { runIntervalsAutoSync } from '../../library/import/intervalsImport.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { seeded } from '../../virtual/generator/random.ts';
import { inNewPage, on, sharingPhone, syncGear } from '../test/sharingPhones.ts';
import { startServices } from '../test/standInServices.ts';
import { exchangeWithServer } from './exchange.ts';
import { runTalvorGearSync } from './talvorGearSync.ts';

const services = await startServices();
afterAll(services.close);

test.each([1, 2, 3, 4, 5, 6, 7, 8])(
  'season %s: whatever three phones change about one bike, and whatever is interrupted, they agree in the end',
  async (season) => {
    // The services are started once for all tests, so each run has to clear what the one before
    // left there.
    services.reset();
    // The season's number is part of the seed, so a season that fails can be run again with the
    // same draws.
    const { next: chance, pick } = seeded(`gear ${season}`);
    const phones = [await sharingPhone(services), await sharingPhone(services), await sharingPhone(services)];
    const startMs = phones[0]!.clock.now();
    // The phones must start at the same moment. With clocks apart, an earlier edit could carry the
    // later time and win.
    for (const { clock } of phones) clock.set(startMs);
    const bike = await on(phones[0]!, async () => {
      const gear = newGear('Bike', 'Bike');
      await upsertGear(gear);
      await createReminderNow(gear, { name: 'Wax', distanceM: 1000, timeS: 0, days: 0, activities: 0 });
      return gear;
    });
    const reminder = async () => (await getReminders(bike.id))[0]!;
    const stateOn = (phone: TestPhone) =>
      on(phone, async () => {
        // Only what a user can set is compared. Times of storing may differ between phones that
        // agree.
        const { name, retired, startingDistanceM } = (await getGearById(bike.id))!;
        const { snoozedUntil, lastReset } = await reminder();
        return { name, retired, startingDistanceM, snoozedUntil, lastReset };
      });
    // All phones need the bike and its reminder before the first step, since the changes below
    // take for granted that both exist.
    await syncGear(...phones);

    let lastKm = 0;
    for (let step = 1; step <= 20; step++) {
      for (const { clock } of phones) await clock.advance(60_000);
      // These are functions, so that just the picked one runs, and reads its bike and reminder on
      // the phone that was picked for it.
      const changes = [
        () => editGear(bike.id, { name: `Bike ${step}` }),
        async () => editGear(bike.id, { retired: !(await getGearById(bike.id))!.retired }),
        () => {
          // Noted only when this change is the one picked, so it holds the last total that any
          // phone has set.
          lastKm = step;
          return setGearBaseline(bike.id, step);
        },
        async () => snoozeReminderNow(bike, await reminder(), step),
        async () => resetReminderNow(bike, await reminder()),
      ];
      if (chance() < 0.6) await on(pick(phones), pick(changes));
      // With a draw of 0.5, the page closes after floor(6) = 6, and the lost answer is number
      // ceil(4) = 4. Infinity and 0 stand for a sync without that trouble.
      const closesAfter = chance() < 0.3 ? Math.floor(chance() * 12) : Number.POSITIVE_INFINITY;
      const losesAnswer = chance() < 0.3 ? Math.ceil(chance() * 8) : 0;
      if (chance() < 0.5) await inNewPage(pick(phones), runTalvorGearSync, { closesAfter, losesAnswer });
    }
    // In one round, the first phone syncs before the others have sent their leftovers, so it needs
    // a further round to hear of them.
    await syncGear(...phones, ...phones, ...phones);
    const state = await stateOn(phones[0]!);
    // The baseline is set in kilometres and stored in metres: 17 becomes 17000. If no step set
    // one, 0 is expected.
    expect(state.startingDistanceM).toBe(lastKm * 1000);
    for (const phone of phones) expect(await stateOn(phone)).toEqual(state);
  },
);

test('on two phones with one training log, each later ride counts only once in a total that the user set', async () => {
  services.reset();
  const phones = [await sharingPhone(services), await sharingPhone(services)];
  const logs = await Promise.all(phones.map((phone) => on(phone, () => connectLog(phone, []))));
  const syncAll = async () => {
    for (const phone of [...phones, ...phones]) {
      for (const { clock } of phones) await clock.advance(1_000_000);
      // The exchange runs on both sides of the import: first to hear what the other phone knows,
      // then to pass on what the import brought.
      await on(phone, exchangeWithServer);
      await on(phone, runIntervalsAutoSync);
      await on(phone, exchangeWithServer);
    }
  };
  await syncAll();
  await on(phones[0]!, () => setGearBaseline('road', 9000));
  await syncAll();
  // Each phone has a log object of its own, so the same 200 km must be added to both.
  for (const log of logs) log.road += 200;
  await syncAll();
  // 9000 + 200 = 9200. If each phone's import counted separately, the total would be 9400.
  for (const phone of phones) expect(await on(phone, () => kmOn('road'))).toEqual([9200]);
});

test('switching to another account deletes no gear, though the server and the other phone know it by its old ids', async () => {
  services.reset();
  const phones = [await sharingPhone(services), await sharingPhone(services)];
  const syncAll = async () => {
    for (const phone of [...phones, ...phones]) {
      for (const { clock } of phones) await clock.advance(1_000_000);
      await on(phone, runIntervalsAutoSync);
      await on(phone, runGearMirror);
      await on(phone, exchangeWithServer);
    }
  };
  for (const phone of phones) await on(phone, () => connectLog(phone, []));
  await on(phones[0]!, () => upsertGear(newGear('My bike', 'Bike')));
  await syncAll();
  for (const phone of phones) {
    // The phones switch one after the other, so the first round of syncing runs while one of them
    // still uses the old account.
    await on(phone, () => saveIntervalsIcuCredentials('i2', 'key'));
    await syncAll();
    for (const each of phones)
      expect((await on(each, getAllGear)).map(({ name }) => name)).toEqual(['My bike', 'gravel', 'road']);
  }
  // The gear keeps its id `road` here, and just its remote id moves to the new account.
  for (const phone of phones) expect((await on(phone, () => getGearById('road')))?.remoteId).toBe('i2road');
});

test.each(Array.from({ length: Number(process.env.SEASONS ?? 4) }, (_, at) => at + 1))(
  'season %s: two phones with one training log agree on each ride’s gear, whichever heard of the ride first',
  async (season) => {
    services.reset();
    const random = seeded(`shared rides ${season}`);
    // Both logs are given this same array. New rides must be pushed onto it, as a new array would
    // not reach them.
    const rides: Ride[] = [];
    const phones = [await sharingPhone(services), await sharingPhone(services)];
    const startMs = phones[0]!.clock.now();
    for (const phone of phones) {
      phone.clock.set(startMs);
      await on(phone, () => connectLog(phone, rides));
    }
    const syncAll = async (...all: TestPhone[]) => {
      for (const phone of all) {
        for (const { clock } of phones) await clock.advance(1_000_000);
        await on(phone, runIntervalsAutoSync);
        await on(phone, exchangeWithServer);
      }
    };
    await syncAll(...phones);
    // Set on one phone only, so the other has to learn the default through the server before the
    // rides begin.
    await on(phones[0]!, () => setAssignments('Cycling', ['gravel']));
    await syncAll(...phones, ...phones);
    for (let day = 0; day < 20; day++) {
      for (const { clock } of phones) await clock.advance(DAY_MS);
      const ride = someRide(random, phones[0]!.clock.now(), `i${day}`);
      rides.push(ride);
      if (ride.isRecorded) await on(random.pick(phones), () => record(ride));
      // At most one phone syncs per day, and on some days none, so the phones hear of rides in
      // differing order.
      if (random.next() < 0.7) await syncAll(random.pick(phones));
      // Both phones may choose gear for the same ride before they sync. The later choice wins.
      for (const phone of phones) {
        // Choices fall on one of the last three rides, which makes it likely that both phones
        // choose for the same one.
        if (random.next() < 0.4) await on(phone, () => choose(random.pick(rides.slice(-3)), anyBike(random)));
        // The second between the two phones' turns gives their choices different times, so one is
        // clearly the later.
        for (const { clock } of phones) await clock.advance(1000);
      }
    }
    for (const { clock } of phones) await clock.advance(DAY_MS);
    await syncAll(...phones, ...phones, ...phones);
    // Credited rides come on top of 5000 km for `road` and 100 km for `gravel`. With 120 km
    // credited to `road`, both phones must show 5120.
    const expected = [5000 + kmCreditedTo(rides, 'road'), 100 + kmCreditedTo(rides, 'gravel')];
    for (const phone of phones) expect(await on(phone, () => kmOn('road', 'gravel'))).toEqual(expected);
  },
);
