import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import {
  clearActivityGear,
  getActivityGears,
  getGearLedger,
  recordActivityGear,
} from '../../library/gear/activityGear.ts';
import { attributeMoveToGear } from '../../library/gear/gearAttribution.ts';
import { importFromIntervals, runGearMirror } from '../../library/gear/gearMirror.ts';
import { createReminderNow, deleteReminderNow } from '../../library/gear/gearReminders.ts';
import {
  editGear,
  type Gear,
  getAllGear,
  getAssignments,
  getGearById,
  getReminders,
  newGear,
  purgeGear,
  setAssignments,
  softDeleteGear,
  upsertGear,
} from '../../library/gear/gearStore.ts';
import { shownTotals } from '../../library/gear/gearUsage.ts';
import { markActivitySynced, type NewActivityRow } from '../../library/store/activityStore.ts';
import { deleteActivity } from '../../library/store/deletedActivities.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { on, sharingPhone } from '../test/sharingPhones.ts';
import { startServices } from '../test/standInServices.ts';
import { exchangeWithServer } from './exchange.ts';
import { runTalvorGearSync } from './talvorGearSync.ts';

const services = await startServices();
afterAll(services.close);

let first: TestPhone;
let second: TestPhone;

async function syncBoth(): Promise<void> {
  for (const phone of [first, second, first]) {
    await phone.clock.advance(1000);
    await on(phone, runTalvorGearSync);
  }
}

beforeEach(async () => {
  services.reset();
  first = await sharingPhone(services);
  second = await sharingPhone(services);
});

test('what one phone deletes goes from the other too, and does not come back', async () => {
  const bike = newGear('Gravel', 'Bike');
  await on(first, async () => {
    await upsertGear(bike);
    await createReminderNow(bike, { name: 'Chain', distanceM: 1000, timeS: 0, days: 0, activities: 0 });
  });
  await syncBoth();
  const count = (phone: TestPhone) =>
    on(phone, async () => [(await getAllGear()).length, (await getReminders(bike.id)).length]);
  for (const phone of [first, second]) expect(await count(phone)).toEqual([1, 1]);

  await on(second, async () => deleteReminderNow(bike, (await getReminders(bike.id))[0]!));
  await syncBoth();
  for (const phone of [first, second]) expect(await count(phone)).toEqual([1, 0]);
  await on(first, () => purgeGear(bike.id));
  await syncBoth();
  for (const phone of [first, second]) expect(await count(phone)).toEqual([0, 0]);
});

describe('what gear has done', () => {
  let sail: Gear;
  const session = (day: number, km: number): NewActivityRow => ({
    id: `2024050${day}T073000`,
    synced_at: 1,
    gpx_path: '',
    date: `2024-05-0${day}T07:30:00.000Z`,
    duration_s: 3600,
    distance_m: km * 1000,
    d_plus: 0,
    activity_type: 'Windsurfing',
  });
  const sailed = async (day: number, km: number) => {
    const { id, date, ...row } = session(day, km);
    await markActivitySynced({ ...row, id, date });
    await attributeMoveToGear(id, row.activity_type, row.distance_m, row.duration_s, date);
  };
  const kmOn = (phone: TestPhone) =>
    on(phone, async () => {
      const totals = shownTotals(await getAllGear(), await getGearLedger());
      return totals.get(sail.id)!.distanceM / 1000;
    });
  const exchange = async (...phones: TestPhone[]) => {
    for (const phone of phones) {
      await phone.clock.advance(1000);
      expect(await on(phone, exchangeWithServer)).toMatchObject({ ok: true });
    }
  };
  beforeEach(() =>
    on(first, async () => {
      sail = newGear('Sail', 'Sail');
      await upsertGear(sail);
      await setAssignments('Windsurfing', [sail.id]);
      await sailed(1, 30);
      await sailed(2, 10);
      await deleteActivity(session(2, 10).id);
    }),
  );

  test('a new phone knows too, with the activities and the sport that it is for, and both go on counting', async () => {
    await exchange(first, second);
    const sent = first.http.requests.find(({ method, url }) => method === 'POST' && url.endsWith('c=gear'));
    expect(JSON.parse(String(sent?.body)).records).toMatchObject([{ name: 'Sail', distance_m: 40_000 }]);
    expect(await kmOn(second)).toBe(40);
    expect(await on(second, () => getActivityGears(session(1, 30).id))).toEqual([sail.id]);

    await on(second, () => sailed(3, 5));
    await on(first, () => sailed(4, 7));
    await exchange(second, first, second, first);
    expect([await kmOn(first), await kmOn(second)]).toEqual([52, 52]);

    await on(second, async () => {
      await clearActivityGear(session(1, 30).id);
      await setAssignments('Windsurfing', []);
    });
    await exchange(second, first, second);
    expect([await kmOn(first), await kmOn(second)]).toEqual([22, 22]);
    expect(await on(first, getAssignments)).toEqual(new Map());
  });

  test('an activity that each phone has from another device counts once', async () => {
    await exchange(first, second);
    const recorded = { ...session(5, 20), id: 'bryton_5', date: '2024-05-05T07:31:10.000Z' };
    await on(second, async () => {
      await markActivitySynced(recorded);
      await attributeMoveToGear(recorded.id, 'Windsurfing', 20_000, 3600, recorded.date);
    });
    await on(first, () => sailed(5, 20));
    await exchange(second, first, second, first);
    expect([await kmOn(first), await kmOn(second)]).toEqual([60, 60]);
  });

  test('a server that takes only the gear itself still tells the total, which does not grow by itself', async () => {
    for (const { http } of [first, second]) http.answer(/c=gear_(use|default)/, { status: 404 });
    await exchange(first, second);
    expect(await kmOn(second)).toBe(40);
    await on(second, () => sailed(3, 5));
    await on(second, () => recordActivityGear(session(3, 5).id, sail.id, 5000, 3600));
    await exchange(second, first, second, first, second);
    expect([await kmOn(first), await kmOn(second)]).toEqual([40, 45]);
  });
});

test('two phones that both know intervals.icu show all gear and reminders once', async () => {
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

test('an edit of a phone that has not heard of intervals.icu leaves the bond with it', async () => {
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

describe('phones that all know intervals.icu', () => {
  const connect = async (...phones: TestPhone[]) => {
    for (const phone of phones) await on(phone, () => saveIntervalsIcuCredentials('i1', 'key'));
  };
  const names = (phone: TestPhone) => on(phone, async () => (await getAllGear()).map(({ name }) => name));
  const mirrorAndSync = async (phone: TestPhone) => {
    await phone.clock.advance(1000);
    await on(phone, runGearMirror);
    await on(phone, runTalvorGearSync);
  };

  test('keep gear of which each had a copy under another id', async () => {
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

  test('have gear again that the user fetched back after deleting it', async () => {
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

  test('keep an edit and a deletion, whoever copies the gear later', async () => {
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
