import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { importFromIntervals, runGearMirror } from '../../library/gear/gearMirror.ts';
import { createReminderNow } from '../../library/gear/gearReminders.ts';
import {
  editGear,
  getAllGear,
  getGearById,
  getReminders,
  newGear,
  softDeleteGear,
  upsertGear,
} from '../../library/gear/gearStore.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { on, sharingPhone, syncGear, twoSharingPhones } from '../test/sharingPhones.ts';
import { startServices } from '../test/standInServices.ts';
import { runTalvorGearSync } from './talvorGearSync.ts';

const services = await startServices();
afterAll(services.close);

let first: TestPhone;
let second: TestPhone;

const syncBoth = () => syncGear(first, second, first);

beforeEach(async () => {
  [first, second] = await twoSharingPhones(services);
});

test('two phones that both use intervals.icu show all gear and reminders once', async () => {
  for (const phone of [first, second]) await on(phone, () => saveIntervalsIcuCredentials('i1', 'key'));
  const bike = newGear('Gravel', 'Bike');
  await on(first, async () => {
    await upsertGear(bike);
    await runGearMirror();
    const gear = (await getGearById(bike.id))!;
    await createReminderNow(gear, { name: 'Wax', distanceM: 1000, timeS: 0, days: 0, activities: 0 });
  });
  await on(second, importFromIntervals);
  const shown = (phone: TestPhone) =>
    on(phone, async () => {
      const texts = [];
      for (const { id, name } of await getAllGear()) {
        texts.push([name, ...(await getReminders(id)).map((reminder) => reminder.name)].join());
      }
      return texts.sort();
    });
  const before = await shown(second);
  expect(before).toContain('Gravel,Wax');
  await syncBoth();
  await syncBoth();
  for (const phone of [first, second]) await on(phone, importFromIntervals);
  expect(await shown(first)).toEqual(before);
  expect(await shown(second)).toEqual(before);
});

test('an edit on a phone without intervals.icu keeps the gear linked to it', async () => {
  const bike = newGear('Gravel', 'Bike');
  await on(first, () => upsertGear(bike));
  await syncBoth();
  await on(first, async () => {
    await saveIntervalsIcuCredentials('i1', 'key');
    await runGearMirror();
  });
  await on(second, () => editGear(bike.id, { name: 'Gravel 2' }));
  await on(second, runTalvorGearSync);
  await syncBoth();
  expect(await on(first, runGearMirror)).toMatchObject({ pulled: 0, pushed: 1, conflicts: [] });
  expect((await on(first, () => getAllGear())).filter(({ name }) => name.startsWith('Gravel'))).toHaveLength(
    1,
  );
});

test('shared gear that intervals.icu doesn’t know yet can have reminders', async () => {
  const bike = newGear('Gravel', 'Bike');
  await on(first, () => upsertGear(bike));
  await syncBoth();
  for (const phone of [first, second]) {
    await on(phone, async () => {
      await saveIntervalsIcuCredentials('i1', 'key');
      const gear = (await getGearById(bike.id))!;
      expect(gear.remoteId).toBeNull();
      await createReminderNow(gear, { name: 'Wax', distanceM: 1000, timeS: 0, days: 0, activities: 0 });
    });
  }
});

describe('phones that all use intervals.icu', () => {
  const connect = async (...phones: TestPhone[]) => {
    for (const phone of phones) await on(phone, () => saveIntervalsIcuCredentials('i1', 'key'));
  };
  const names = (phone: TestPhone) => on(phone, async () => (await getAllGear()).map(({ name }) => name));
  const mirrorAndSync = async (phone: TestPhone) => {
    await phone.clock.advance(1000);
    await on(phone, runGearMirror);
    await on(phone, runTalvorGearSync);
  };

  test('keep gear that each of them had under a different id', async () => {
    const third = await sharingPhone(services);
    const all = [first, second, third];
    await connect(...all);
    await on(first, () => upsertGear(newGear('Gravel', 'Bike')));
    for (const phone of [...all, ...all, ...all]) await mirrorAndSync(phone);
    for (const phone of all) expect(await names(phone)).toContain('Gravel');
  });

  test('keep gear that two of them have sent there', async () => {
    await connect(first, second);
    await on(first, () => upsertGear(newGear('Gravel', 'Bike')));
    await syncBoth();
    for (const phone of [first, second]) await on(phone, runGearMirror);
    await syncBoth();
    for (const phone of [first, second, first, second, first, second]) await mirrorAndSync(phone);
    for (const phone of [first, second]) expect(await names(phone)).toContain('Gravel');
  });

  test('show gear again that the user deleted and then imported again', async () => {
    await connect(first, second);
    await on(first, importFromIntervals);
    const [bike] = await on(first, () => getAllGear());
    await syncBoth();
    await on(first, () => softDeleteGear(bike!.id));
    await syncBoth();
    expect(await names(second)).not.toContain(bike!.name);
    await first.clock.advance(1000);
    await on(first, importFromIntervals);
    await syncBoth();
    await syncBoth();
    for (const phone of [first, second]) expect(await names(phone)).toContain(bike!.name);
    await on(second, () => softDeleteGear(bike!.id));
    await syncBoth();
    for (const phone of [first, second]) expect(await names(phone)).not.toContain(bike!.name);
  });

  test('keep an edit and a deletion when another phone imports the gear later', async () => {
    await connect(first, second);
    await on(first, importFromIntervals);
    const [deleted, , renamed] = await on(first, () => getAllGear());
    await first.clock.advance(1000);
    await on(first, async () => {
      await editGear(renamed!.id, { name: 'Renamed' });
      await softDeleteGear(deleted!.id);
    });
    await second.clock.advance(60_000);
    await on(second, importFromIntervals);
    await on(second, runTalvorGearSync);
    await on(first, runTalvorGearSync);
    await on(second, runTalvorGearSync);
    for (const phone of [first, second]) {
      expect(await names(phone)).toContain('Renamed');
      expect(await names(phone)).not.toContain(deleted!.name);
    }
  });
});
