import { afterAll, beforeEach, expect, test } from 'vitest';
import type { Account } from '../../../stand-ins/talvor.ts';
import { DAY_MS } from '../../base/calendarDays.ts';
import { twoDigits } from '../../base/figures.ts';
import { getAllGear, newGear, upsertGear } from '../../library/gear/gearStore.ts';
import { addRecording } from '../../library/import/addRecording.ts';
import { getAllActivities } from '../../library/store/activityStore.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { toGpx } from '../../virtual/generator/encodeGpx.ts';
import { addWithTrack, on, sharingPhone, twoSharingPhones } from '../test/sharingPhones.ts';
import { startServices } from '../test/standInServices.ts';
import { exchangeWithServer } from './exchange.ts';

const services = await startServices();
afterAll(services.close);

const server = () => services.stateOf('talvor') as { accounts: Map<string, Account>; lastAnswer: number };
const files = () => server().accounts.get('secret')!.blobs;
const nameIn = (url: string) => {
  const query = new URL(url).searchParams;
  return `${query.get('uid')}.${query.get('fmt')}`;
};
const lose = (...days: number[]) => {
  for (const name of files().keys())
    if (days.some((day) => name.includes(`2024-05-0${day}`))) files().delete(name);
};

let first: TestPhone;
let second: TestPhone;

const sync = (phone: TestPhone) => on(phone, exchangeWithServer);
const addRides = async (phone: TestPhone, ...days: number[]) => {
  for (const day of days) await addWithTrack(phone, `202405${twoDigits(day)}T073000`);
};
/** The days of the rides that have their tracks. */
const ridesOn = async (phone: TestPhone) =>
  (await on(phone, getAllActivities))
    .flatMap(({ date, gpx_path }) => (gpx_path ? Number(date.slice(8, 10)) : []))
    .sort();
const ridesOnNewPhone = async () => {
  const phone = await sharingPhone(services);
  await sync(phone);
  return ridesOn(phone);
};

beforeEach(async () => {
  [first, second] = await twoSharingPhones(services);
});

test.each([
  ['the phone that has it', () => [first]],
  ['another phone and then the one that has it, which has recorded new rides by now', () => [second, first]],
])('a server that was restored from a backup gets the files since then again, from %s', async (_, phones) => {
  await addRides(first, 1);
  for (const phone of [first, second]) await sync(phone);
  const backup = structuredClone(server());
  await addRides(first, 2, 3);
  await on(first, () => upsertGear(newGear('Gravel', 'Bike')));
  for (const phone of [first, second]) await sync(phone);
  Object.assign(server(), backup);
  await addRides(first, 4);
  await addRides(second, 5);
  for (const phone of phones()) expect(await sync(phone)).not.toHaveProperty('isUnfinished');
  const fresh = await sharingPhone(services);
  await sync(fresh);
  expect(await ridesOn(fresh)).toEqual(phones().includes(second) ? [1, 2, 3, 4, 5] : [1, 2, 3, 4]);
  expect(await on(fresh, getAllGear)).toMatchObject([{ name: 'Gravel' }]);
});

test('a server that lost some of its files, but still lists them, gets them again', async () => {
  await addRides(first, 1, 2, 3, 4, 5, 6, 7);
  const ride = generateActivity('ride', 1, { startMs: Date.UTC(2024, 4, 8, 7, 30), minutes: 10 });
  await on(first, () => addRecording({ id: 'ride', gpx: toGpx(ride), fit: toFit(ride) }));
  await sync(first);
  const all = [...files().keys()].sort();
  lose(2, 8);
  await sync(first);
  expect([...files().keys()].sort()).toEqual(all);
  expect(await ridesOnNewPhone()).toEqual([1, 2, 3, 4, 5, 6, 7, 8]);
});

test('a phone reports a track that the server has lost, and gets it once the phone that has it has synced', async () => {
  await addRides(first, 1, 2);
  await sync(first);
  lose(1);
  expect(await sync(second)).toMatchObject({ ok: true, isUnfinished: true });
  for (const phone of [first, second]) expect(await sync(phone)).not.toHaveProperty('isUnfinished');
  expect(await ridesOn(second)).toEqual([1, 2]);
});

test('a new phone says how many tracks nobody has, and gets them if the server has them again', async () => {
  await addRides(first, 1, 2);
  await sync(first);
  const kept = new Map(files());
  lose(1);
  const fresh = await sharingPhone(services);
  expect(await sync(fresh)).toMatchObject({ isUnfinished: true });
  for (const _ of [1, 2]) {
    const result = await sync(fresh);
    expect(result).toMatchObject({ ok: true, withoutTrack: 1 });
    expect(result).not.toHaveProperty('isUnfinished');
  }
  for (const [name, file] of kept) files().set(name, file);
  expect(await sync(fresh)).not.toHaveProperty('withoutTrack');
  expect(await ridesOn(fresh)).toEqual([1, 2]);
});

test.each([
  ['doesn’t say whether it has a file', /^GET .*blob=.*2024/, new TypeError('No answer')],
  ['has no room left after the first file, but accepts the others', /^POST .*blob=.*05-01/, { json: {} }],
])('if the server %s, the exchange isn’t complete, and the file is sent again', async (_, asked, answer) => {
  await addRides(first, 1, 2);
  first.http.answer(asked, answer);
  expect(await sync(first)).toMatchObject({ isUnfinished: true });
  services.connect(first);
  expect(await sync(first)).not.toHaveProperty('isUnfinished');
  expect([...files().keys()].filter((name) => name.includes('2024'))).toHaveLength(2);
});

test.each([
  ['can return a part of a file', null],
  ['only returns whole files', (size: number) => ({ 'Content-Length': String(size) })],
  ['doesn’t even say how long they are', () => ({})],
])('a server that %s gets the files again that its full disk cut off', async (_, headersFor) => {
  await addRides(first, 1, 2, 3, 4);
  let room = 1000;
  first.http.answer(/^POST .*blob=.*2024/, ({ url, body }) => {
    const stored = Buffer.from(body.slice(0, room));
    room -= stored.length;
    files().set(nameIn(url), stored);
    return { json: {} };
  });
  if (headersFor) {
    first.http.answer(/^GET .*blob=.*2024.*gpx/, ({ url }) => {
      const bytes = files().get(nameIn(url));
      return bytes ? { bytes, headers: headersFor(bytes.length) } : { status: 404 };
    });
  }
  expect(await sync(first)).toMatchObject({ isUnfinished: true });
  room = Number.POSITIVE_INFINITY;
  expect(await sync(first)).not.toHaveProperty('isUnfinished');
  expect(await ridesOnNewPhone()).toEqual([1, 2, 3, 4]);
});

test('a lost file that a full server can’t take is sent later, whatever other phones report about it', async () => {
  await addRides(first, 1, 2);
  for (const phone of [first, second]) await sync(phone);
  lose(1);
  first.http.answer(/^POST .*blob=/, { status: 507 });
  for (const _ of [1, 2]) {
    expect(await sync(first)).toMatchObject({ isUnfinished: true });
    second.http.answer(/^GET .*blob=.*2024/, { status: 503 });
    await sync(second);
  }
  services.connect(first);
  await sync(first);
  expect(await ridesOnNewPhone()).toEqual([1, 2]);
});

test.each([
  ['fails', { status: 503 }],
  ['is hidden behind a sign-in page', { text: '<html>Sign in</html>' }],
])('a server that %s when it is asked for files hasn’t lost any', async (_, answer) => {
  await addRides(first, 1, 2);
  await sync(first);
  first.http.answer(/^GET .*blob=.*2024/, answer);
  const asked = first.http.requests.length;
  expect(await sync(first)).toMatchObject({ ok: true });
  const sent = first.http.requests.slice(asked).filter(({ method }) => method === 'POST');
  expect(sent.filter(({ url }) => url.includes('blob='))).toEqual([]);
});

test.each([
  ['claims to have no files at all', { status: 404 }, 0],
  ['claims so from the fifth request on', { status: 404 }, 4],
  ['accepts everything and stores nothing', { text: '' }, 0],
])('when the server %s, no file counts as lost or sent', async (_, answer, from) => {
  await addRides(first, 1, 2, 3, 4);
  for (const phone of [first, second]) await sync(phone);
  await addRides(first, 5);
  const asked = first.http.requests.length;
  first.http.answer(() => first.http.requests.length > asked + from, answer);
  for (const _ of [1, 2]) expect(await sync(first)).toMatchObject({ ok: false });
  services.connect(first);
  await sync(first);
  const sent = first.http.requests.slice(asked).filter(({ url }) => /blob=.*2024/.test(url));
  const posts = sent.filter(({ method }) => method === 'POST').map(({ url }) => url);
  // A file may be sent twice if the server didn't confirm it.
  expect(new Set(posts).size).toBe(1);
  expect(await ridesOnNewPhone()).toEqual([1, 2, 3, 4, 5]);
});

test('a new phone gets its files once the server stops claiming to have none, without the other phone’s help', async () => {
  await addRides(first, 1, 2, 3);
  await sync(first);
  let isDown = false;
  second.http.answer(({ url }) => (isDown ||= /blob=.*2024/.test(url)), { status: 404 });
  expect(await sync(second)).toMatchObject({ ok: false });
  services.connect(second);
  await sync(second);
  expect(await ridesOn(second)).toEqual([1, 2, 3]);
});

test('a server that accepts files but can’t store them is sent only one per exchange, and the app says so', async () => {
  await addRides(first, 1, 2, 3, 4);
  first.http.answer(/^POST .*blob=.*2024/, { json: {} });
  for (const _ of [1, 2]) expect(await sync(first)).toMatchObject({ ok: true, isUnfinished: true });
  const sent = first.http.requests.filter(({ method, url }) => method === 'POST' && /blob=.*2024/.test(url));
  expect(sent).toHaveLength(2);
  services.connect(first);
  await sync(first);
  expect(await ridesOnNewPhone()).toEqual([1, 2, 3, 4]);
});

test('an exchange with nothing new asks only for the start of a few of many files', async () => {
  for (let day = 10; day < 31; day++) await addRides(first, day);
  await sync(first);
  const asked = first.http.requests.length;
  await sync(first);
  const about = first.http.requests.slice(asked).filter(({ url }) => /blob=.*2024/.test(url));
  expect(about.length).toBeLessThan(12);
  for (const { headers } of about) expect(headers.range).toMatch(/^bytes=0-\d{1,4}$/);
});

test('a server whose clock was ahead still reports what is new once the clock is right', async () => {
  server().lastAnswer = Date.now() + 365 * DAY_MS;
  await addRides(first, 1);
  for (const phone of [first, second]) await sync(phone);
  server().lastAnswer = 0;
  await addRides(first, 2);
  for (const phone of [first, second]) await sync(phone);
  expect(await ridesOn(second)).toEqual([1, 2]);
});
