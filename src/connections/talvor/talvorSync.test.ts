import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { writeGpxFile } from '../../library/files/activityFiles.ts';
import { importFitFromPath } from '../../library/import/importActivity.ts';
import { importActivitiesFromIntervals } from '../../library/import/intervalsImport.ts';
import { readArrivals } from '../../library/outings/arrivals.ts';
import { recordingOfFile } from '../../library/outings/wholeTime.ts';
import { type ActivityRow, getAllActivities, markActivitySynced } from '../../library/store/activityStore.ts';
import { deleteActivity, getDeletedIds } from '../../library/store/deletedActivities.ts';
import { getDb } from '../../library/store/libraryDatabase.ts';
import { installPhone } from '../../phone/phone.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { on, sharingPhone, syncAddress } from '../test/sharingPhones.ts';
import { startServices } from '../test/standInServices.ts';
import { runTalvorGearSync } from './talvorGearSync.ts';
import { getTalvorSyncCfg, setTalvorSyncCfg, testTalvorSync } from './talvorServer.ts';
import { runTalvorSync } from './talvorSync.ts';

const services = await startServices();
afterAll(services.close);

let first: TestPhone;
let second: TestPhone;

const sync = (phone: TestPhone) => on(phone, runTalvorSync);
const activities = (phone: TestPhone) => on(phone, getAllActivities);
const url = syncAddress(services);

beforeEach(async () => {
  services.reset();
  first = await sharingPhone(services);
  second = await sharingPhone(services);
});

const row = (id: string, more: Partial<ActivityRow> = {}): ActivityRow => ({
  id,
  synced_at: 1000,
  gpx_path: '',
  date: `${id.slice(0, 4)}-${id.slice(4, 6)}-${id.slice(6, 8)}T${id.slice(9, 11)}:${id.slice(11, 13)}:00.000Z`,
  duration_s: 3600,
  distance_m: 10_000,
  d_plus: 100,
  activity_type: 'Running',
  device: 'Ambit3 Peak',
  updated_at: 1000,
  energy_kcal: 0,
  ...more,
});

async function addWithTrack(phone: TestPhone, id: string, more?: Partial<ActivityRow>): Promise<void> {
  await on(phone, async () => {
    const gpx_path = (await writeGpxFile(id, `<gpx>${id}</gpx>`)) ?? '';
    await markActivitySynced(row(id, { gpx_path, ...more }));
  });
}

test('an activity made on one phone comes to the other with its track, and its deletion too', async () => {
  await addWithTrack(first, '20240501T073000');
  expect(await sync(first)).toEqual({ pulled: 0, pushed: 1, ok: true });
  expect(await sync(second)).toMatchObject({ pulled: 1, ok: true });
  const [copy] = await activities(second);
  expect(copy).toMatchObject({ id: '20240501T073000', distance_m: 10_000, device: 'Ambit3 Peak' });
  expect(await second.files.readText(copy!.gpx_path)).toBe('<gpx>20240501T073000</gpx>');
  const tracksSent = ({ http }: TestPhone) =>
    http.requests.filter(({ method, url }) => method === 'POST' && url.includes('blob=')).length;
  expect([tracksSent(first), tracksSent(second)]).toEqual([1, 0]);

  await on(second, () => deleteActivity('20240501T073000'));
  await sync(second);
  await sync(first);
  expect(await activities(first)).toEqual([]);
  // Neither the file nor a later sync may bring it back.
  expect(await first.files.list(`${first.files.documents}/activities`)).toEqual([]);
  expect(await on(first, getDeletedIds)).toEqual(['20240501T073000']);
  expect(await sync(first)).toMatchObject({ pulled: 0, pushed: 0 });
});

test('a track that does not come is fetched by the next sync', async () => {
  await addWithTrack(first, '20240501T073000');
  await sync(first);
  second.http.fail = (_, url) => url.includes('blob=');
  expect(await sync(second)).toMatchObject({ pulled: 1, ok: true });
  second.http.fail = false;
  await addWithTrack(first, '20240502T073000');
  await sync(first);
  await sync(second);
  expect((await activities(second)).at(-1)?.gpx_path).toMatch(/20240501T073000\.gpx$/);
});

test('a new server gets all that the old one had', async () => {
  await addWithTrack(first, '20240501T073000');
  await sync(first);
  const moved = { url: url.replace('sync.php', 'moved.php'), token: 'moved' };
  for (const phone of [first, second]) {
    await on(phone, () => setTalvorSyncCfg(moved));
    await sync(phone);
  }
  expect(await activities(second)).toMatchObject([{ gpx_path: expect.stringContaining('.gpx') }]);
});

test('an activity that is deleted while its track is on the way stays away', async () => {
  await addWithTrack(first, '20240501T073000');
  await sync(first);
  second.http.answer(/blob=/, async () => {
    await deleteActivity('20240501T073000');
    return { text: '<gpx/>' };
  });
  await sync(second);
  expect(await activities(second)).toEqual([]);
});

test('a week of edits on both phones loses nothing', async () => {
  for (const day of [1, 2, 3]) await addWithTrack(first, `2024050${day}T073000`);
  for (const day of [4, 5]) await addWithTrack(second, `2024050${day}T073000`);
  for (const phone of [first, second, first, second]) await sync(phone);
  await on(first, () =>
    markActivitySynced(row('20240502T073000', { activity_type: 'Hiking', updated_at: 2000 })),
  );
  await on(second, () => markActivitySynced(row('20240505T073000', { energy_kcal: 450, updated_at: 3000 })));
  await addWithTrack(second, '20240506T073000');
  for (const phone of [second, first, second]) await sync(phone);
  const figures = async (phone: TestPhone) =>
    (await activities(phone)).map(({ id, activity_type, energy_kcal }) => [id, activity_type, energy_kcal]);
  expect(await figures(first)).toEqual(await figures(second));
  expect(await figures(first)).toHaveLength(6);
  expect(await figures(first)).toContainEqual(['20240502T073000', 'Hiking', 0]);
  expect(await figures(first)).toContainEqual(['20240505T073000', 'Running', 450]);
});

test("a watch's own row without a device is the same activity, and keeps its track", async () => {
  await on(first, () => markActivitySynced(row('20240501T073000', { updated_at: 5000 })));
  await sync(first);
  await addWithTrack(second, '20240501T073000', { device: '' });
  await sync(second);
  const [own, ...others] = await activities(second);
  expect(others).toEqual([]);
  expect(own?.gpx_path).toMatch(/20240501T073000\.gpx$/);
});

describe('the file of a bike computer', () => {
  const startMs = Date.UTC(2024, 4, 1, 7, 30);
  const fit = toFit(generateActivity('ride', 1, { startMs, minutes: 10 }));
  const fitOn = async ({ files }: TestPhone) => {
    const path = `${files.documents}/activities/20240501T073000.fit`;
    return (await files.exists(path)) ? files.readBytes(path) : null;
  };
  beforeEach(() =>
    on(first, async () => {
      await first.files.writeBytes('/Caches/ride.fit', fit);
      expect(await importFitFromPath('/Caches/ride.fit')).toMatchObject({ status: 'imported' });
    }),
  );

  test('comes to the other phone too, with its power', async () => {
    expect(await sync(first)).not.toHaveProperty('isWithoutFits');
    await sync(second);
    expect(await fitOn(second)).toEqual(fit);
    const sent = first.http.requests.length;
    await sync(first);
    expect(first.http.requests.slice(sent).filter(({ url }) => url.includes('blob='))).toEqual([]);
  });

  test.each([
    ['refuses it', { status: 415 }],
    ['knows only tracks', { text: '<gpx></gpx>' }],
  ])('stays at home when the server %s, and the track is safe', async (_, answer) => {
    first.http.answer(/fmt=fit/, answer);
    expect(await sync(first)).toMatchObject({ ok: true, isWithoutFits: true });
    expect(
      first.http.requests.filter(({ method, url }) => method === 'POST' && url.includes('fit')),
    ).toHaveLength('status' in answer ? 1 : 0);
    await sync(first);
    await sync(second);
    expect(await fitOn(second)).toBe(null);
    expect((await activities(second))[0]?.gpx_path).toMatch(/gpx$/);
  });
});

describe('what one phone has deleted', () => {
  const ID = '20240501T073000';
  const track = (hours: number) =>
    `<gpx><trk><trkseg>${[0, hours]
      .map((hour) => new Date(Date.UTC(2024, 4, 1, 7, 30) + hour * 3_600_000).toISOString())
      .map((time, at) => `<trkpt lat="45.${at}" lon="6"><time>${time}</time></trkpt>`)
      .join('')}</trkseg></trk></gpx>`;
  const deleteOnFirst = async () => {
    await on(first, async () => {
      const gpx_path = (await writeGpxFile(ID, track(1.5))) ?? '';
      await markActivitySynced(row(ID, { device: '', gpx_path }));
      await deleteActivity(ID);
    });
    for (const phone of [first, second]) await sync(phone);
  };
  /** As another device tells it, with its pauses. */
  const told = (date: string, durationS: number) =>
    on(second, async () =>
      (await readArrivals()).find(
        recordingOfFile({ date, durationS, endMs: 0, distanceM: 10_000, activityType: 'Hiking' }),
      ),
    );

  test('another phone takes from no device', async () => {
    await deleteOnFirst();
    expect(await told('2024-05-01T07:31:40.000Z', 5300)).toBe('deleted');
    expect(await told('2024-05-01T17:30:00.000Z', 5300)).toBe(null);
  });

  test('goes from there, but not the ride that began in the same minute', async () => {
    const [falseStart, ride] = ['20240501T073010', '20240501T073140'];
    for (const phone of [first, second]) {
      await on(phone, () =>
        markActivitySynced(row(falseStart, { duration_s: 40, date: '2024-05-01T07:30:10Z' })),
      );
    }
    await on(second, () => markActivitySynced(row(ride, { date: '2024-05-01T07:30:55Z' })));
    await on(first, () => deleteActivity(falseStart));
    for (const phone of [first, second]) await sync(phone);
    expect((await activities(second)).map(({ id }) => id)).toEqual([ride]);
  });

  test('an older version of the app tells by the minute', async () => {
    await on(second, () => markActivitySynced(row(ID)));
    const deleted = ['Ambit3 Peak|2024-05-01T07:30', '|2024-05-02T07:30'];
    second.http.answer(/^GET .*c=activities/, { json: { records: [], deleted, now: 1 } });
    await sync(second);
    expect(await activities(second)).toEqual([]);
    expect(await told('2024-05-02T07:30:40.000Z', 5300)).toBe('deleted');
    expect(await told('2024-05-02T07:33:00.000Z', 5300)).toBe(null);
  });
});

describe('what a training log knows by its local time', () => {
  beforeEach(() => {
    vi.stubEnv('TZ', 'Europe/Paris');
  });
  const logged = () => markActivitySynced(row('icu:i5', { date: '2024-05-01T09:30:00', updated_at: 5000 }));
  const count = async (phone: TestPhone) => (await activities(phone)).length;

  test('is the same activity as the watch tells of, on every phone and wherever it travels', async () => {
    const third = await sharingPhone(services);
    await addWithTrack(first, '20240501T073000', { device: '' });
    await on(second, logged);
    for (const phone of [first, second, first, third, second, first]) await sync(phone);
    expect([await count(first), await count(second), await count(third)]).toEqual([1, 1, 1]);
    vi.stubEnv('TZ', 'Asia/Tokyo');
    for (const phone of [first, second, first]) await sync(phone);
    expect([await count(first), await count(second)]).toEqual([1, 1]);
  });

  test.each([
    ['the watch', () => first],
    ['the training log', () => second],
  ])('goes from all phones when it is deleted where it came from %s', async (_, deleting) => {
    await addWithTrack(first, '20240501T073000', { device: '' });
    await on(second, logged);
    for (const phone of [first, second, first]) await sync(phone);
    await on(deleting(), async () => deleteActivity((await getAllActivities())[0]!.id));
    for (const phone of [first, second, first, second]) await sync(phone);
    expect([await count(first), await count(second)]).toEqual([0, 0]);
  });

  test('stands there once when the watch tells of it later', async () => {
    await on(second, logged);
    for (const phone of [second, first]) await sync(phone);
    await addWithTrack(first, '20240501T073000', { device: '' });
    for (const phone of [first, second, first]) await sync(phone);
    expect([await count(first), await count(second)]).toEqual([1, 1]);
  });

  test('stands there once again when the phone is back in the zone where it was recorded', async () => {
    await on(second, logged);
    await sync(second);
    vi.stubEnv('TZ', 'Asia/Tokyo');
    await addWithTrack(first, '20240501T073000', { device: '' });
    await sync(first);
    vi.stubEnv('TZ', 'Europe/Paris');
    for (const phone of [second, first]) await sync(phone);
    expect(await count(first)).toBe(1);
  });

  test('is shown under a corrected sport on the other phones too', async () => {
    await on(second, () => saveIntervalsIcuCredentials('i1', 'key'));
    const told = { id: 'i5', start_date_local: '2024-05-01T09:30:00', moving_time: 3600, distance: 10_000 };
    for (const type of ['Run', 'Hike']) {
      second.http.answer(/\/activities\?/, { json: [{ ...told, type }] });
      await on(second, importActivitiesFromIntervals);
      for (const phone of [second, first]) await sync(phone);
    }
    expect((await activities(first)).map((one) => one.activity_type)).toEqual(['Hiking']);
  });

  test('stays away where the user has deleted it', async () => {
    await addWithTrack(first, '20240501T073000', { device: '' });
    await on(first, () => deleteActivity('20240501T073000'));
    await on(second, logged);
    for (const phone of [second, first]) await sync(phone);
    expect(await count(first)).toBe(0);
  });
});

test('activities without a full start minute stay out of the exchange', async () => {
  await on(first, () => markActivitySynced(row('log_1', { date: '', device: '' })));
  await on(second, () => markActivitySynced(row('log_2', { date: '', device: '' })));
  await on(first, () => deleteActivity('log_1'));
  await sync(first);
  await sync(second);
  expect(await activities(second)).toHaveLength(1);
});

test('what an older version of the app told of such activities is left aside', async () => {
  await on(second, () => markActivitySynced(row('log_2', { date: '', device: '' })));
  const record = { uid: '|2024-05-01', start_time: '2024-05-01', duration_s: 3600, updated_at: 9000 };
  second.http.answer(/^GET .*c=activities/, { json: { records: [record], deleted: ['|'], now: 1 } });
  await sync(second);
  expect((await activities(second)).map(({ id }) => id)).toEqual(['log_2']);
});

test.each([
  ['down', 'down'],
  ['nonsense', 'nonsense'],
  ['a broken connection', 'cut'],
] as const)('%s: the sync says so and nothing is lost', async (_, fault) => {
  await addWithTrack(first, '20240501T073000');
  services.fail('talvor', fault);
  expect(await sync(first)).toEqual({ pulled: 0, pushed: 0, ok: false });
  services.heal('talvor');
  expect(await sync(first)).toMatchObject({ pushed: 1, ok: true });
});

test('a server that never answers is given up after 15 seconds', async () => {
  const asked = new Promise<void>((resolve) => {
    first.http.answer(/c=activities/, () => {
      resolve();
      return new Promise(() => {});
    });
  });
  const running = sync(first);
  await asked;
  await first.clock.advance(15_000);
  expect(await running).toEqual({ pulled: 0, pushed: 0, ok: false });
});

test('a mistyped address that knows no collection takes nothing, and the app says so', async () => {
  await addWithTrack(first, '20240501T073000');
  await on(first, () => setTalvorSyncCfg({ url: `${services.address}/nowhere`, token: 'secret' }));
  expect(await sync(first)).toEqual({ pulled: 0, pushed: 0, ok: false });
});

test('the token moves out of an old configuration into the secrets', async () => {
  installPhone(first);
  await first.secrets.remove('talvor.sync.token');
  await first.preferences.setItem('talvor.sync.cfg', JSON.stringify({ url, token: 'old' }));
  expect(await getTalvorSyncCfg()).toEqual({ url, token: 'old' });
  expect(await first.preferences.getItem('talvor.sync.cfg')).toBe(JSON.stringify({ url }));
  expect((await first.secrets.get('talvor.sync.token'))?.password).toBe('old');
});

test.each([
  [url, 'secret', 'Connected.'],
  [url, 'wrong', 'The token was rejected.'],
  [url, ' ', 'Enter both the server address and the token.'],
  [`${services.address}/nowhere`, 'secret', "Couldn't reach the server (HTTP 404)."],
])('the test of %s with "%s"', async (address, token, message) => {
  installPhone(first);
  expect((await testTalvorSync(address, token)).message).toBe(message);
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
  // That phone has ridden on before it hears of the new name.
  await edit(first, 'UPDATE gear SET distance_m = ?', [950_000]);
  await on(first, runTalvorGearSync);
  expect(await edit(first, 'SELECT name, distance_m FROM gear', [])).toEqual([
    { name: 'Gravel bike', distance_m: 950_000 },
  ]);
});
