import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { HOUR_MS } from '../../base/calendarDays.ts';
import {
  clearActivityGear,
  getActivityGears,
  getGearLedger,
  recordActivityGear,
} from '../../library/gear/activityGear.ts';
import { attributeMoveToGear } from '../../library/gear/gearAttribution.ts';
import {
  createReminderNow,
  deleteReminderNow,
  resetReminderNow,
  snoozeReminderNow,
} from '../../library/gear/gearReminders.ts';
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
  setGearBaseline,
  upsertGear,
} from '../../library/gear/gearStore.ts';
import { shownTotals } from '../../library/gear/gearUsage.ts';
import { deleteActivity } from '../../library/import/deletedActivities.ts';
import { settle } from '../../library/import/settle.ts';
import { recordingOf } from '../../library/outings/recording.ts';
import { type ActivityRow, markActivitySynced } from '../../library/store/activityStore.ts';
import { getDb } from '../../library/store/libraryDatabase.ts';
import { installPhone } from '../../phone/phone.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { on, syncAddress, syncGear, twoSharingPhones } from '../test/sharingPhones.ts';
import { startServices } from '../test/standInServices.ts';
import { exchangeWithServer } from './exchange.ts';
import { runTalvorGearSync } from './talvorGearSync.ts';

const services = await startServices();
afterAll(services.close);

let first: TestPhone;
let second: TestPhone;

const syncBoth = () => syncGear(first, second, first);

beforeEach(async () => {
  [first, second] = await twoSharingPhones(services);
});

test('what one phone deletes disappears from the other too, and does not come back', async () => {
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

describe('the distance of gear', () => {
  let sail: Gear;
  const session = (day: number, km: number): ActivityRow => ({
    id: `2024050${day}T073000`,
    synced_at: 1,
    gpx_path: '',
    date: `2024-05-0${day}T07:30:00.000Z`,
    duration_s: 3600,
    distance_m: km * 1000,
    d_plus: 0,
    activity_type: 'Windsurfing',
    device: '',
    updated_at: 1,
    energy_kcal: 0,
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

  test('reaches a new phone with the activities and the default sport, and both phones continue to count', async () => {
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

  test('counts an activity only once when the phones got it from different devices', async () => {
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

  test('includes the whole activity on both phones, even if a part of it arrived first', async () => {
    await exchange(first, second);
    const now = first.clock.now();
    const whole = { ...session(1, 50), synced_at: now, updated_at: now };
    await on(first, () => settle(recordingOf(whole), { rows: [whole] }));
    await exchange(first, second, first);
    expect([await kmOn(first), await kmOn(second)]).toEqual([60, 60]);
  });

  test('reaches another phone through a server that accepts only the gear itself, and does not grow by itself', async () => {
    for (const { http } of [first, second]) http.answer(/c=gear_(use|default)/, { status: 404 });
    await exchange(first, second);
    expect(await kmOn(second)).toBe(40);
    await on(second, () => sailed(3, 5));
    await on(second, () => recordActivityGear(session(3, 5).id, sail.id, 5000, 3600));
    await exchange(second, first, second, first, second);
    expect([await kmOn(first), await kmOn(second)]).toEqual([40, 45]);
  });
});

test('gear and reminders are shared: the newer edit wins, totals only grow, and "never reset" stays never', async () => {
  const edit = (phone: TestPhone, sql: string, values: (string | number | null)[]) =>
    on(phone, async () => (await getDb()).run(sql, values));
  const insert =
    'INSERT OR REPLACE INTO gear (id, name, distance_m, is_primary, updated_at) VALUES (?, ?, ?, ?, ?)';
  await edit(first, insert, ['b1', 'Bike', 900_000, 0, 1000]);
  await edit(first, 'INSERT INTO gear_reminder (id, gear_id, name, days) VALUES (?, ?, ?, ?)', [
    'r1',
    'b1',
    'Chain',
    365,
  ]);
  await on(first, runTalvorGearSync);
  await edit(second, insert, ['b1', 'Gravel bike', 100, 1, 2000]);
  expect(await on(second, runTalvorGearSync)).toEqual({ pulled: 0, pushed: 1, ok: true });
  expect(await edit(second, 'SELECT name, distance_m, is_primary FROM gear', [])).toEqual([
    { name: 'Gravel bike', distance_m: 900_000, is_primary: 1 },
  ]);
  expect(await edit(second, 'SELECT name, days, last_reset FROM gear_reminder', [])).toEqual([
    { name: 'Chain', days: 365, last_reset: null },
  ]);
  // The first phone adds another ride before it hears of the new name.
  await edit(first, 'UPDATE gear SET distance_m = ?', [950_000]);
  await on(first, runTalvorGearSync);
  expect(await edit(first, 'SELECT name, distance_m FROM gear', [])).toEqual([
    { name: 'Gravel bike', distance_m: 950_000 },
  ]);
});

describe('edits of one thing on two phones', () => {
  let bike: Gear;
  const reminder = async () => (await getReminders(bike.id))[0]!;
  const changes = {
    kilometres: () => setGearBaseline(bike.id, 5000),
    name: () => editGear(bike.id, { name: 'Gravel 2' }),
    retirement: () => editGear(bike.id, { retired: true }),
    snooze: async () => snoozeReminderNow(bike, await reminder(), 7),
    reset: async () => resetReminderNow(bike, await reminder()),
  };
  const stateOn = (phone: TestPhone) =>
    on(phone, async () => {
      const { name, retired, startingDistanceM } = (await getGearById(bike.id))!;
      const { snoozedUntil, lastReset } = await reminder();
      return { name, retired, startingDistanceM, snoozedUntil, lastReset };
    });
  beforeEach(async () => {
    await on(first, async () => {
      bike = newGear('Gravel', 'Bike');
      await upsertGear(bike);
      await createReminderNow(bike, { name: 'Wax', distanceM: 1000, timeS: 0, days: 0, activities: 0 });
    });
    await syncBoth();
  });

  /** Both phones pull from the server before either has sent anything. */
  const syncAtOnce = async () => {
    second.http.answer(/^GET .*c=gear(_reminder)?&/, async ({ url, headers }) => {
      const json = await (await fetch(url, { headers })).json();
      await on(first, runTalvorGearSync);
      installPhone(second);
      return { json };
    });
    await on(second, runTalvorGearSync);
    services.connect(second);
  };

  describe.each([
    ['the first phone syncs first', () => syncGear(first, second)],
    ['the second phone syncs first', () => syncGear(second, first)],
    ['both sync at once', syncAtOnce],
  ])('are both kept when %s', (_, sync) => {
    test.each<[keyof typeof changes, keyof typeof changes, object]>([
      ['kilometres', 'name', { startingDistanceM: 5_000_000, name: 'Gravel 2' }],
      ['name', 'kilometres', { startingDistanceM: 5_000_000, name: 'Gravel 2' }],
      ['retirement', 'name', { retired: true, name: 'Gravel 2' }],
      ['kilometres', 'retirement', { startingDistanceM: 5_000_000, retired: true }],
      ['snooze', 'name', { snoozedUntil: expect.any(Number), name: 'Gravel 2' }],
    ])('%s, and later %s', async (here, there, expected) => {
      await on(first, changes[here]);
      await second.clock.advance(5000);
      await on(second, changes[there]);
      await sync();
      await syncGear(first, second, first, second);
      expect(await stateOn(first)).toMatchObject(expected);
      expect(await stateOn(second)).toEqual(await stateOn(first));
    });
  });

  test('the later edit wins, even if the clock of the phone with the earlier one is hours ahead', async () => {
    await first.clock.advance(5 * HOUR_MS);
    await on(first, () => setAssignments('Running', [bike.id]));
    await on(first, changes.kilometres);
    await on(first, changes.reset);
    const earlier = await stateOn(first);
    await syncGear(first, second);
    await on(second, () => setAssignments('Running', []));
    await on(second, () => setGearBaseline(bike.id, 6000));
    await on(second, changes.reset);
    await syncGear(second, first, second);
    for (const phone of [first, second]) {
      expect(await on(phone, getAssignments)).toEqual(new Map());
      const { startingDistanceM, lastReset } = await stateOn(phone);
      expect([startingDistanceM, lastReset]).toEqual([6_000_000, earlier.lastReset! + 1]);
    }
  });

  test('a reset ends the snooze on both phones', async () => {
    await on(first, changes.snooze);
    await syncBoth();
    await on(second, changes.reset);
    await syncGear(second, first);
    expect(await stateOn(first)).toMatchObject({ snoozedUntil: null });
    expect(await stateOn(second)).toEqual(await stateOn(first));
  });

  test('an older version of the app, which has one time for the whole record, changes only the fields that it edited', async () => {
    const url = `${syncAddress(services)}?c=gear`;
    const headers = { 'X-Talvor-Token': 'secret' };
    const readRecord = async () => (await (await fetch(`${url}&since=0`, { headers })).json()).records[0];
    const { changed_at, ...before } = await readRecord();
    const edit = async (record: object) => {
      await fetch(url, { method: 'POST', headers, body: JSON.stringify({ records: [record], deleted: [] }) });
      await syncGear(first);
      return stateOn(first);
    };
    await on(first, changes.kilometres);
    await on(first, changes.retirement);
    await syncGear(first);
    const later = { ...before, name: 'Gravel 2', updated_at: first.clock.now() + 1000 };
    const all = { name: 'Gravel 2', retired: true, startingDistanceM: 5_000_000 };
    expect(await edit(later)).toMatchObject(all);
    // It takes the later record as a whole, and then edits that one.
    const reported = await readRecord();
    expect(reported.updated_at).toBeGreaterThan(later.updated_at);
    const { changed_at: _, ...echo } = reported;
    expect(await edit(echo)).toMatchObject(all);
    const unretired = { ...echo, retired: 0, updated_at: echo.updated_at + 1000 };
    expect(await edit(unretired)).toMatchObject({ ...all, retired: false });
  });
});
