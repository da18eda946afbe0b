import { beforeEach, describe, expect, test } from 'vitest';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { getGearLedger, recordActivityGear } from './activityGear.ts';
import { getGearAlerts } from './gearAlerts.ts';
import { importFromIntervals, resolveConflict, runGearMirror } from './gearMirror.ts';
import { createReminderNow, deleteReminderNow, snoozeReminderNow } from './gearReminders.ts';
import {
  editGear,
  getAllGear,
  getGearById,
  getReminders,
  newGear,
  softDeleteGear,
  upsertGear,
  upsertReminder,
} from './gearStore.ts';
import { reminderPercentUsed, shownTotals, usageReader } from './gearUsage.ts';

type Json = Record<string, unknown>;

let phone: TestPhone;
/** The gear that the service holds. */
let remote: (Json & { id: string; reminders?: Json[] })[];

beforeEach(async () => {
  phone = installTestPhone();
  remote = [];
  await saveIntervalsIcuCredentials('i 1', 'key');
  let made = 0;
  phone.http.answer(/\/athlete\/i%201\/gear/, ({ method, url, body }) => {
    const [, gearId = '', reminder] = /\/gear(?:\/([^/?]+))?(\/reminder)?/.exec(url) ?? [];
    const found = remote.find(({ id }) => id === decodeURIComponent(gearId));
    const sent = body ? (JSON.parse(String(body)) as Json) : {};
    if (method === 'GET') return { json: remote };
    const id = `new${++made}`;
    if (reminder) {
      if (method === 'POST') found?.reminders?.push({ ...sent, id });
      if (method === 'DELETE') {
        const [kept, gone] = [found?.reminders ?? [], url.split('/').at(-1)];
        if (!kept.some((one) => one.id === gone)) return { status: 404 };
        found!.reminders = kept.filter((one) => one.id !== gone);
      }
      return { json: found };
    }
    if (method === 'POST') {
      if (!['Bike', 'Shoes', 'Equipment'].includes(String(sent.type))) return { status: 422, text: 'type' };
      remote.push({ reminders: [], ...sent, id });
      return { json: { id } };
    }
    if (method === 'DELETE') {
      remote = remote.filter((gear) => gear !== found);
      return { status: 204 };
    }
    // The service ignores null.
    const given = Object.entries(sent).filter(([, value]) => value !== null);
    return { json: Object.assign(found ?? {}, Object.fromEntries(given)) };
  });
});

const bike = (id: string, fields: Json = {}) => ({ id, name: id, type: 'Bike', distance: 1000, ...fields });
const named = async (id: string, name: string) => {
  await phone.clock.advance(1000);
  const gear = (await getGearById(id))!;
  await upsertGear({ ...gear, name, updatedAt: phone.clock.now() });
};

test('a new bike is sent with its chain attached, and both come back that way', async () => {
  const mine = newGear('Gravel', 'Bike');
  const chain = newGear('Chain', 'Other', mine.id);
  await upsertGear(mine);
  await upsertGear(chain);
  remote = [bike('theirs')];
  expect(await runGearMirror()).toMatchObject({
    pulled: 1,
    pushed: 2,
    deleted: 0,
    conflicts: [],
    refused: [],
  });
  const remoteIds = [mine, chain].map(({ name }) => remote.find((gear) => gear.name === name)?.id);
  expect(remote.find(({ name }) => name === 'Gravel')).toMatchObject({ component_ids: [remoteIds[1]] });
  await importFromIntervals();
  expect(await getGearById(chain.id)).toMatchObject({ parentId: mine.id, remoteId: remoteIds[1] });
  expect(await runGearMirror()).toMatchObject({ pulled: 0, pushed: 0 });
});

test('gear of a kind that the service lacks keeps its kind here, and can be retired on both sides', async () => {
  const sail = newGear('5.3', 'Sail');
  await upsertGear(sail);
  await runGearMirror();
  expect(remote).toMatchObject([{ name: '5.3', type: 'Equipment' }]);
  await importFromIntervals();
  await editGear(sail.id, { retired: true });
  await runGearMirror();
  expect(remote[0]?.retired).toBe('2026-06-15');
  await importFromIntervals();
  expect(await getGearById(sail.id)).toMatchObject({ type: 'Sail', retired: true });
  await editGear(sail.id, { retired: false });
  await runGearMirror();
  await importFromIntervals();
  expect(await getGearById(sail.id)).toMatchObject({ retired: false });
  expect(await runGearMirror()).toMatchObject({ pulled: 0, pushed: 0 });
});

test('a ride counts once, whether the training log has it, gets it later or never', async () => {
  remote = [bike('a', { distance: 1_000_000, reminders: [{ id: 'r', name: 'Chain', distance: 100_000 }] })];
  const rides = ['2026-06-13', '2026-06-14'];
  const inLog = new Set([rides[0]]);
  phone.http.answer(/\/activities\?/, () => ({
    json: [...inLog].map((day) => ({
      id: day,
      type: 'Ride',
      start_date_local: `${day}T10:00:00`,
      start_date: `${day}T08:00:00Z`,
      elapsed_time: 7200,
      distance: 60_000,
    })),
  }));
  await importFromIntervals();
  const total = async () => shownTotals(await getAllGear(), await getGearLedger()).get('a')?.distanceM;
  for (const day of rides) {
    await phone.clock.advance(1000);
    await recordActivityGear(`${day}T080000`, 'a', 60_000, 7200, `${day}T08:00:00.000Z`);
  }
  expect(await total()).toBe(1_120_000);

  remote[0]!.distance = 1_060_000;
  await phone.clock.advance(900_000);
  await importFromIntervals();
  expect(await total()).toBe(1_120_000);

  inLog.add(rides[1]);
  remote[0]!.distance = 1_120_000;
  await phone.clock.advance(900_000);
  await importFromIntervals({ keepLocalEdits: true });
  expect(await total()).toBe(1_120_000);
});

test.each([
  ['no gear', null, 1_060_000],
  ['another bike', { id: 'b' }, 1_060_000],
  ['this bike', { id: 'a' }, 1_000_000],
  ['a bike unknown here', { id: 'b1' }, 1_000_000],
])('a ride to which the training log assigns %s', async (_, gear, totalM) => {
  remote = [bike('a', { distance: 1_000_000, component_ids: ['chain'] }), bike('b')];
  remote.push({ ...bike('chain', { distance: 1_000_000 }), component: true });
  phone.http.answer(/\/activities\?/, {
    json: [{ id: 'i1', start_date: '2026-06-13T08:00:00Z', elapsed_time: 7200, distance: 60_000, gear }],
  });
  await importFromIntervals();
  for (const id of ['a', 'chain']) {
    await phone.clock.advance(1000);
    await recordActivityGear('20260613T080000', id, 60_000, 7200, '2026-06-13T08:00:00.000Z');
  }
  await phone.clock.advance(900_000);
  await importFromIntervals();
  const totals = shownTotals(await getAllGear(), await getGearLedger());
  expect(['a', 'chain'].map((id) => totals.get(id)?.distanceM)).toEqual([totalM, totalM]);
});

test('rides from before a reminder began don’t count for it, even if the training log never had them', async () => {
  phone.http.answer(/\/activities\?/, { json: [] });
  await recordActivityGear('20260613T080000', 'a', 60_000, 7200, '2026-06-13T08:00:00.000Z');
  const reminder = { id: 'r', name: 'Chain', distance: 100_000, starting_distance: 950_000 };
  remote = [bike('a', { distance: 1_000_000, reminders: [reminder] })];
  const wear = async () => {
    await phone.clock.advance(900_000);
    await importFromIntervals();
    const [gear, ledger] = [(await getGearById('a'))!, await getGearLedger()];
    const [own] = await getReminders('a');
    return reminderPercentUsed(own!, usageReader([gear], ledger)(gear, own!), phone.clock.now());
  };
  expect([await wear(), await wear()]).toEqual([50, 50]);
  await recordActivityGear('20260614T080000', 'a', 20_000, 7200, '2026-06-14T08:00:00.000Z');
  expect([await wear(), await wear()]).toEqual([70, 70]);
});

test.each([
  ['another sync', runGearMirror],
  ['an import', () => importFromIntervals({ keepLocalEdits: true })],
])(
  'new gear whose answer got lost exists once after %s, and deleting it here deletes it there',
  async (_, next) => {
    const mine = newGear('Gravel', 'Bike');
    const chain = newGear('Chain', 'Other', mine.id);
    for (const gear of [mine, chain]) await upsertGear(gear);
    remote = [bike('Race', { component_ids: ['c'] }), { id: 'c', name: 'Chain', type: 'Equipment' }];
    phone.http.answer(/^POST .*gear$/, async ({ body }) => {
      const sent = JSON.parse(String(body)) as Json;
      remote.push({ ...sent, id: `sent ${sent.name}` });
      return { status: 504 };
    });
    expect((await runGearMirror()).refused).toContainEqual(
      expect.stringContaining('Gravel: intervals.icu isn’t working'),
    );
    await editGear(mine.id, { name: 'My gravel' });
    await next();
    await runGearMirror();
    expect(remote).toHaveLength(4);
    expect(remote.find(({ id }) => id === 'sent Gravel')?.name).toBe('My gravel');
    expect(await getAllGear()).toHaveLength(4);
    expect(await getGearById(mine.id)).toMatchObject({ remoteId: 'sent Gravel' });
    expect(await getGearById(chain.id)).toMatchObject({ remoteId: 'sent Chain', parentId: mine.id });
    await softDeleteGear(mine.id);
    expect(await runGearMirror()).toMatchObject({ deleted: 2 });
    expect(remote).toHaveLength(2);
  },
);

test('an edit counts as the latest, even after one from a phone whose clock runs ahead', async () => {
  remote = [bike('a')];
  await importFromIntervals();
  const ahead = phone.clock.now() + 300_000;
  await upsertGear({ ...(await getGearById('a'))!, name: 'theirs', updatedAt: ahead });
  await editGear('a', { name: 'mine' });
  expect((await getGearById('a'))!.updatedAt).toBeGreaterThan(ahead);
});

test('a new reminder whose answer got lost is created there only once, even if the user tries again', async () => {
  remote = [bike('a', { reminders: [] })];
  await importFromIntervals();
  const [gear] = await getAllGear();
  const none = { distanceM: 0, timeS: 0, days: 0, activities: 0 };
  const loseAnswer = (isOffline: boolean) =>
    phone.http.answer(/POST .*\/reminder/, ({ body }) => {
      const { reminders } = remote[0]!;
      reminders!.push({ ...JSON.parse(String(body)), id: `lost${reminders!.length}` });
      phone.http.fail = isOffline;
      throw new Error('cut');
    });
  loseAnswer(false);
  await createReminderNow(gear!, { ...none, name: 'Chain', distanceM: 1000 });
  loseAnswer(true);
  await expect(createReminderNow(gear!, { ...none, name: 'Wax', days: 30 })).rejects.toThrow('cut');
  phone.http.fail = false;
  await createReminderNow(gear!, { ...none, name: 'Wax', days: 30 });
  expect(remote[0]!.reminders).toHaveLength(2);
  expect((await getReminders('a')).map(({ name }) => name)).toEqual(['Chain', 'Wax']);
});

test('a new reminder that equals an older one stays separate, and deleting it deletes only that one on both sides', async () => {
  remote = [bike('a', { reminders: [{ id: 'r', name: 'Chain', distance: 1000 }] })];
  await importFromIntervals();
  const gear = (await getGearById('a'))!;
  const chain = { name: 'Chain', distanceM: 1000, timeS: 0, days: 0, activities: 0 };
  await createReminderNow(gear, chain);
  await importFromIntervals();
  expect(await getReminders('a')).toHaveLength(2);
  await deleteReminderNow(gear, (await getReminders('a'))[1]!);
  await phone.clock.advance(0);
  await importFromIntervals();
  expect((await getReminders('a')).map(({ remoteId }) => remoteId)).toEqual(['r']);
  expect(remote[0]!.reminders).toHaveLength(1);
});

test('a change to a reminder that could not be sent is kept, and sent later', async () => {
  remote = [bike('a', { reminders: [{ id: 'r', name: 'Chain', distance: 1000 }] })];
  await importFromIntervals();
  const gear = (await getGearById('a'))!;
  phone.http.fail = (_, url) => url.includes('/reminder');
  await deleteReminderNow(gear, (await getReminders('a'))[0]!);
  await phone.clock.advance(60_000);
  await importFromIntervals();
  expect(await getReminders('a')).toEqual([]);
  phone.http.fail = false;
  const deletionsSent = () => phone.http.requests.filter(({ method }) => method === 'DELETE').length;
  const before = deletionsSent();
  await importFromIntervals();
  expect(deletionsSent()).toBe(before + 1);
  await importFromIntervals();
  expect(deletionsSent()).toBe(before + 1);
});

test('a reminder deleted there is deleted here too, even if a snooze was still waiting to be sent', async () => {
  remote = [bike('a', { reminders: [{ id: 'r', name: 'Chain', distance: 1000 }] })];
  await importFromIntervals();
  phone.http.answer(/\/reminder/, { status: 404 });
  await snoozeReminderNow((await getGearById('a'))!, (await getReminders('a'))[0]!, 30);
  remote = [bike('a')];
  await phone.clock.advance(60_000);
  await importFromIntervals();
  expect(await getReminders('a')).toEqual([]);
});

test('gear is sent to a new account, and nothing is lost or doubled on going back to the first', async () => {
  const reminders = [{ id: 'r', name: 'Wax', distance: 1000 }];
  const gearOfOne = [bike('a', { reminders }), bike('b')];
  remote = gearOfOne;
  await runGearMirror();
  await saveIntervalsIcuCredentials('i 2', 'key');
  const gearOfOther: Json[] = [];
  phone.http.answer(/\/athlete\/i%202\/gear/, ({ method, body }) => {
    if (method === 'GET') return { json: gearOfOther };
    const made = { ...JSON.parse(String(body)), id: `${phone.http.requests.length}`, distance: 0 };
    gearOfOther.push(made);
    return { json: made };
  });
  expect(await runGearMirror()).toMatchObject({ pushed: 2, deleted: 0 });
  await importFromIntervals();
  const totals = shownTotals(await getAllGear(), await getGearLedger());
  expect([...totals.values()].map(({ distanceM }) => distanceM)).toEqual([1000, 1000]);
  await saveIntervalsIcuCredentials('i 1', 'key');
  await importFromIntervals({ keepLocalEdits: true });
  expect(await runGearMirror()).toMatchObject({ pushed: 0, deleted: 0 });
  expect((await getAllGear()).map(({ id }) => id)).toEqual(['a', 'b']);
  expect(await getReminders('a')).toMatchObject([{ name: 'Wax', remoteId: 'r' }]);
  expect(remote).toHaveLength(2);
});

test('a refused step doesn’t stop the others, and is tried again', async () => {
  remote = [bike('a'), bike('b')];
  await runGearMirror();
  await named('a', 'mine');
  await named('b', 'mine');
  phone.http.fail = (method, url) => method === 'PUT' && url.endsWith('/a');
  expect(await runGearMirror()).toMatchObject({ pushed: 1 });
  phone.http.fail = false;
  expect(await runGearMirror()).toMatchObject({ pushed: 1 });
  expect(remote.map(({ name }) => name)).toEqual(['mine', 'mine']);
});

test.each([{}, { error: 'maintenance' }, null])(
  'an answer without a list (%j) deletes nothing',
  async (json) => {
    remote = [bike('a')];
    await runGearMirror();
    phone.http.answer(/^GET/, { json });
    await expect(runGearMirror()).rejects.toThrow('intervals.icu gave an answer that can’t be read');
    expect(await getGearById('a')).not.toBeNull();
  },
);

test.each([
  ['an empty list', 0, 3],
  ['a list that lacks one bike', 2, 2],
])('%s: %d bikes there, %d here', async (_, there, here) => {
  remote = ['a', 'b', 'c'].map((id) => bike(id));
  await runGearMirror();
  remote = remote.slice(0, there);
  expect(await runGearMirror()).toMatchObject({ deleted: 3 - here });
  expect(await getAllGear()).toHaveLength(here);
});

test('gear from a phone with another account is sent, not deleted', async () => {
  remote = [bike('a')];
  await upsertGear({ ...newGear('Gravel', 'Bike'), remoteId: 'theirs' });
  expect(await runGearMirror()).toMatchObject({ pushed: 1, deleted: 0 });
  expect(remote.map(({ name }) => name)).toEqual(['a', 'Gravel']);
});

test('a reminder created here ignores what the log had counted before it knew the bike', async () => {
  const mine = newGear('Gravel', 'Bike');
  await upsertGear(mine);
  await createReminderNow(mine, { name: 'Service', distanceM: 1_000_000, timeS: 0, days: 0, activities: 0 });
  remote = [bike('a', { name: 'Gravel', distance: 5_000_000 })];
  await phone.clock.advance(1000);
  await importFromIntervals({ keepLocalEdits: true });
  expect(await getGearAlerts()).toEqual({ due: [], soon: [] });
});

describe('an import', () => {
  test('keeps the time of the last edit if nothing changed', async () => {
    remote = [bike('a')];
    await importFromIntervals();
    const first = await getGearById('a');
    await phone.clock.advance(1000);
    await importFromIntervals({ keepLocalEdits: true });
    expect(await getGearById('a')).toMatchObject({
      updatedAt: first?.updatedAt,
      lastSyncedAt: phone.clock.now(),
    });
  });

  test('keeps local edits when asked to, but refreshes the totals', async () => {
    remote = [bike('a'), bike('b')];
    await importFromIntervals();
    await named('a', 'mine');
    await softDeleteGear('b');
    remote[0]!.distance = 5000;
    expect(await importFromIntervals({ keepLocalEdits: true })).toBe(1);
    expect(await getGearById('a')).toMatchObject({ name: 'mine', distanceM: 5000 });
    expect(await runGearMirror()).toMatchObject({ pushed: 1, deleted: 1 });
    expect(remote).toMatchObject([{ name: 'mine' }]);
  });

  test('keeps reminders that exist only here, and the ids of the others', async () => {
    const limits = { distanceM: 1000, timeS: 0, days: 0, activities: 0 };
    const mine = newGear('Gravel', 'Bike');
    await upsertGear(mine);
    await createReminderNow(mine, { ...limits, name: 'only here' });
    await createReminderNow(mine, { ...limits, name: 'from another phone' });
    await upsertReminder({ ...(await getReminders(mine.id))[1]!, remoteId: '' });
    await runGearMirror();
    await createReminderNow((await getGearById(mine.id))!, { ...limits, name: 'on both' });
    const before = await getReminders(mine.id);
    await phone.clock.advance(1000);
    await importFromIntervals();
    const after = await getReminders(mine.id);
    expect(after.map(({ id, name }) => [id, name])).toEqual(before.map(({ id, name }) => [id, name]));
    remote[0]!.reminders = [];
    await importFromIntervals();
    expect((await getReminders(mine.id)).map(({ name }) => name)).toEqual([
      'only here',
      'from another phone',
    ]);
  });
});

test('changes that the user makes while intervals.icu answers are kept', async () => {
  const reminders = ['kept', 'snoozed', 'deleted'].map((id) => ({ id, name: id, distance: 1000 }));
  remote = [bike('a', { reminders })];
  await importFromIntervals();
  const gear = (await getGearById('a'))!;
  const [, snoozed, deleted] = await getReminders('a');
  phone.http.answer(/^GET/, async () => {
    const answer = structuredClone(remote);
    await phone.clock.advance(1000);
    await snoozeReminderNow(gear, snoozed!, 30);
    await deleteReminderNow(gear, deleted!);
    await recordActivityGear('ride', 'a', 30_000, 3600);
    return { json: answer };
  });
  await importFromIntervals({ keepLocalEdits: true });
  expect((await getReminders('a')).map(({ name, snoozedUntil }) => [name, snoozedUntil !== null])).toEqual([
    ['kept', false],
    ['snoozed', true],
  ]);
  const totals = shownTotals(await getAllGear(), await getGearLedger());
  expect(totals.get('a')).toMatchObject({ distanceM: 31_000 });
});

describe('a conflict', () => {
  const edit = async () => {
    remote = [bike('a')];
    await runGearMirror();
    await named('a', 'mine');
    remote[0]!.name = 'theirs';
    return (await runGearMirror()).conflicts[0]!;
  };

  test.each(['local', 'remote'])('is settled in favour of the %s side', async (choice) => {
    const conflict = await edit();
    expect(conflict).toMatchObject({
      reason: 'both-edited',
      local: { name: 'mine' },
      remote: { name: 'theirs' },
    });
    await resolveConflict(conflict, choice);
    const name = choice === 'local' ? 'mine' : 'theirs';
    expect(await getGearById('a')).toMatchObject({ name });
    expect(remote[0]).toMatchObject({ name });
    expect(await runGearMirror()).toMatchObject({ pulled: 0, pushed: 0, deleted: 0, conflicts: [] });
  });

  test.each([
    ['local', 1],
    ['remote', 0],
  ])('over gear deleted there is settled in favour of the %s side', async (choice, count) => {
    remote = [bike('a')];
    await runGearMirror();
    await named('a', 'mine');
    remote = [];
    const { conflicts } = await runGearMirror();
    await resolveConflict(conflicts[0]!, choice);
    expect(remote).toHaveLength(count);
    expect(await getAllGear()).toHaveLength(count);
  });
});

test('a new reminder that intervals.icu refuses is not stored, but a snooze and a deletion are', async () => {
  remote = [bike('a', { reminders: [{ id: 'r', name: 'Chain', distance: 1000 }] })];
  await importFromIntervals();
  const gear = (await getGearById('a'))!;
  phone.http.answer(/reminder/, { status: 500, statusText: 'Oops', text: 'no' });
  const values = { name: 'x', distanceM: 0, timeS: 0, days: 1, activities: 0 };
  await expect(createReminderNow(gear, values)).rejects.toThrow(
    'intervals.icu isn’t working at the moment (HTTP 500)',
  );
  const [chain, ...others] = await getReminders('a');
  expect(others).toEqual([]);
  await snoozeReminderNow(gear, chain!, 30);
  expect((await getReminders('a'))[0]?.snoozedUntil).toBe(phone.clock.now() + 2_592_000_000);
  await deleteReminderNow(gear, chain!);
  expect(await getReminders('a')).toEqual([]);
});
