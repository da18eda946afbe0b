import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { HOUR_MS } from '../../base/calendarDays.ts';
import { addRecording } from '../../library/import/addRecording.ts';
import { deleteActivity, getDeletedIds } from '../../library/import/deletedActivities.ts';
import { importFitFromPath } from '../../library/import/importActivity.ts';
import {
  getAllActivities,
  getAllRecordings,
  markActivitySynced,
  updateImportedActivity,
} from '../../library/store/activityStore.ts';
import type { SentRequest } from '../../phone/test/testHttp.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import {
  addWithTrack,
  on,
  recordedRun,
  syncAddress,
  trackOf,
  twoSharingPhones,
} from '../test/sharingPhones.ts';
import { startServices } from '../test/standInServices.ts';
import { setTalvorSyncCfg } from './talvorServer.ts';
import { runTalvorSync } from './talvorSync.ts';

const services = await startServices();
afterAll(services.close);

let first: TestPhone;
let second: TestPhone;

/**
 * The library and the sync work on whichever phone is current, so what is done for one of the two
 * goes through `on`.
 */
const sync = (phone: TestPhone) => on(phone, runTalvorSync);
const activities = (phone: TestPhone) => on(phone, getAllActivities);
const url = syncAddress(services);

beforeEach(async () => {
  [first, second] = await twoSharingPhones(services);
});

test('an activity on one phone reaches the other with its track, and so does its deletion', async () => {
  await addWithTrack(first, '20240501T073000');
  // A phone sends all the records that it has, including one that it has just pulled. That is why
  // the second phone counts one as pushed too.
  expect(await sync(first)).toEqual({ pulled: 0, pushed: 1, ok: true });
  // Everything has arrived.
  expect(await sync(second)).toEqual({ pulled: 1, pushed: 1, ok: true });
  const [copy] = await activities(second);
  expect(copy).toMatchObject({ id: '20240501T073000', distance_m: 10_000, device: 'Ambit3 Peak' });
  expect(await second.files.readText(copy!.gpx_path)).toBe(trackOf(copy!));
  // The pattern needs a year in the address, which leaves out the file named "server". The second
  // phone repeats the record, but must not send back the track that it has just fetched.
  const tracksSent = ({ http }: TestPhone) =>
    http.requests.filter(({ method, url }) => method === 'POST' && /blob=.*2024/.test(url)).length;
  expect([tracksSent(first), tracksSent(second)]).toEqual([1, 0]);

  // The second phone's sync carries the deletion to the server, and the first phone's sync then
  // fetches it from there.
  await on(second, () => deleteActivity('20240501T073000'));
  await sync(second);
  await sync(first);
  expect(await activities(first)).toEqual([]);
  // Neither the file nor a later sync may bring it back.
  expect(await first.files.list(`${first.files.documents}/activities`)).toEqual([]);
  expect(await on(first, getDeletedIds)).toEqual(['20240501T073000']);
  expect(await sync(first)).toMatchObject({ pulled: 0, pushed: 0 });
});

test('a track that does not arrive is fetched by the next sync', async () => {
  await addWithTrack(first, '20240501T073000');
  await sync(first);
  // Only files of activities fail. The records and the file named "server" still get through, so
  // the sync is complete but unfinished.
  second.http.fail = (_, url) => /blob=.*2024/.test(url);
  expect(await sync(second)).toMatchObject({ pulled: 1, ok: true, isUnfinished: true });
  second.http.fail = false;
  await addWithTrack(first, '20240502T073000');
  await sync(first);
  await sync(second);
  // The list begins with the newest activity, so the last one is that of May 1, whose track failed
  // before.
  expect((await activities(second)).at(-1)?.gpx_path).toMatch(/20240501T073000\.gpx$/);
});

// The first phone has already sent its track once, to the old place. What it remembers of that
// must not count for another address, nor for another token at the same address.
test.each([
  ['a new server', url.replace('sync.php', 'moved.php'), 'moved'],
  ['another account on the same server', url, 'moved'],
])('%s gets everything that the old one had', async (_, url, token) => {
  await addWithTrack(first, '20240501T073000');
  await sync(first);
  for (const phone of [first, second]) {
    await on(phone, () => setTalvorSyncCfg({ url, token }));
    await sync(phone);
  }
  expect(await activities(second)).toMatchObject([{ gpx_path: expect.stringContaining('.gpx') }]);
});

test('a new phone with a mistyped token gets everything once it has the right one', async () => {
  await addWithTrack(first, '20240501T073000');
  await sync(first);
  await on(second, () => setTalvorSyncCfg({ url, token: 'sercet' }));
  // This token isn't refused. It opens an account that is still empty, so the sync succeeds with
  // nothing pulled. The time of that sync must not limit what is asked for with the right token.
  expect(await sync(second)).toMatchObject({ pulled: 0, ok: true });
  await on(second, () => setTalvorSyncCfg({ url, token: 'secret' }));
  expect(await sync(second)).toMatchObject({ pulled: 1, ok: true });
  // The stored values are searched for both tokens, because whatever tells the accounts apart must
  // not reveal a token.
  const notes = await Promise.all((await second.preferences.keys()).map(second.preferences.getItem));
  expect(notes.join()).not.toMatch(/secret|sercet/);
});

test('a phone that an earlier version left stuck after a mistyped token gets everything too', async () => {
  await addWithTrack(first, '20240501T073000');
  await sync(first);
  await second.preferences.setItem('talvor.sync.server', url);
  // This time lies a second ahead. If the phone asked for changes since then, the server would
  // leave out the activity, which it received earlier.
  await second.preferences.setItem('talvor.sync.lastPull', String(Date.now() + 1000));
  await second.preferences.setItem('talvor.sync.repull.kcal1', '1');
  expect(await sync(second)).toMatchObject({ pulled: 1, ok: true });
});

// The orders are functions because the table is built before `beforeEach` has assigned the phones.
// In the second case the phone without the track reaches the empty server first. The other one
// then finds a server that is already in use, and must still notice that its track is gone.
test.each([
  ['at the next exchange', () => [first, second]],
  ['even if another phone, which is still waiting for one, syncs first', () => [second, first, second]],
])('a server that was set up again at its old address gets the tracks again, %s', async (_, order) => {
  await addWithTrack(first, '20240501T073000');
  await sync(first);
  second.http.fail = (_, url) => /blob=.*2024/.test(url);
  await sync(second);
  second.http.fail = false;
  services.reset();
  await first.clock.advance(HOUR_MS);
  for (const phone of order()) await sync(phone);
  expect(await activities(second)).toMatchObject([{ gpx_path: expect.stringMatching(/gpx$/) }]);
});

test('on a server that was set up again, a name may belong to what another phone recorded in that minute', async () => {
  // Both runs start in the same minute, at 07:30:10 and 07:30:40, so they can compete for one
  // name.
  const started = (second: number) => ({ device: '', date: `2024-05-01T07:30:${second}.000Z` });
  const whole = trackOf(recordedRun('run', started(10)));
  // Cuts off the last track point. `[^/]*` can't run past a closing tag, so the match can't begin
  // at an earlier point.
  const half = whole.replace(/<trkpt [^/]*<.time><.trkpt>(?=<.trkseg>)/, '');
  await on(first, () => addRecording({ id: 'run', gpx: half }));
  await sync(first);
  services.reset();
  expect(await on(first, () => addRecording({ id: 'run', gpx: whole }))).toMatchObject({ outcome: 'more' });
  await addWithTrack(second, '20240501T073040', started(40));
  // The second phone gets to the empty server first, and so may take a name there that the first
  // phone used before. Both runs must remain on both phones, with neither taken for a copy of the
  // other.
  for (const phone of [second, first, second]) await sync(phone);
  for (const phone of [first, second]) expect(await on(phone, getAllRecordings)).toHaveLength(2);
});

test('a server that was set up again gets the tracks even if it failed when it was asked whether it has them', async () => {
  await addWithTrack(first, '20240501T073000');
  await sync(first);
  services.reset();
  await first.clock.advance(HOUR_MS);
  // A pattern is matched against the method and the address together. This one makes every
  // question about a file fail, including the one for "server", while records still go through.
  first.http.answer(/^GET .*blob=/, { status: 503 });
  await sync(first);
  services.connect(first);
  for (const phone of [first, second]) await sync(phone);
  expect(await activities(second)).toMatchObject([{ gpx_path: expect.stringMatching(/gpx$/) }]);
});

test('a server that fails for a while isn’t taken for another one', async () => {
  await addWithTrack(first, '20240501T073000');
  for (const _ of [1, 2]) await sync(first);
  // First the question for "server" gets no answer at all, and further down it gets a 503. Neither
  // says that the file is gone, so the phone must not start over as with a new server.
  first.http.fail = (_, url) => url.includes('=server');
  expect(await sync(first)).toMatchObject({ ok: false });
  first.http.fail = false;
  first.http.answer(/=server/, { status: 503 });
  expect(await sync(first)).toMatchObject({ ok: false });
  services.connect(first);
  const asked = first.http.requests.length;
  expect(await sync(first)).toMatchObject({ ok: true });
  // The first request of the last sync continues from a time other than 0. A phone that believed
  // in a new server would ask for everything.
  expect(first.http.requests[asked]!.url).toMatch(/since=[1-9]/);
});

test('a track that the server returns only in part is fetched again', async () => {
  await addWithTrack(first, '20240501T073000');
  await sync(first);
  const whole = trackOf(recordedRun('20240501T073000'));
  // The first answer lacks the last 60 characters and with them the closing tag. Such a track must
  // not be kept, or the next sync would have no reason to fetch it again.
  const answers = [whole.slice(0, -60), whole];
  second.http.answer(/^GET .*blob=.*2024/, () => ({ text: answers.shift() }));
  expect(await sync(second)).toMatchObject({ isUnfinished: true });
  await sync(second);
  expect(await second.files.readText((await activities(second))[0]!.gpx_path)).toBe(whole);
});

test('the app says that a server has no room for tracks, and sends them once it has', async () => {
  await addWithTrack(first, '20240501T073000');
  first.http.answer(/^POST .*blob=/, { status: 507 });
  expect(await sync(first)).toMatchObject({ ok: true, isUnfinished: true });
  services.connect(first);
  // `pushed` counts records, which are sent again every time. That the track got through shows in
  // the absence of `isUnfinished`.
  expect(await sync(first)).toEqual({ pulled: 0, pushed: 1, ok: true });
});

test('a track that is too large for the server is reported and doesn’t hold up the others', async () => {
  for (const day of [1, 2, 3]) await addWithTrack(first, `2024050${day}T073000`);
  // This file has 5011 characters, above the 4000 at which the server below refuses a body. The
  // track of May 1 stays below that.
  const large = `<gpx>${' '.repeat(5000)}</gpx>`;
  for (const day of [2, 3]) {
    await first.files.writeText(`${first.files.documents}/activities/2024050${day}T073000.gpx`, large);
  }
  first.http.answer(({ body }) => body.length > 4000, { status: 413 });
  expect(await sync(first)).toMatchObject({ ok: true, tooLarge: 2 });
  await sync(second);
  // Newest first: May 3 and May 2 have no track, and "3000.gpx" is the end of 20240501T073000.gpx.
  expect((await activities(second)).map(({ gpx_path }) => gpx_path.slice(-8))).toEqual(['', '', '3000.gpx']);
});

test('an activity that is deleted while its track is being fetched stays deleted', async () => {
  await addWithTrack(first, '20240501T073000');
  await sync(first);
  // The deletion takes place while the phone waits for a file. The answer comes afterwards, when
  // there is no longer an activity to attach it to.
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
  // Each phone has to sync twice, because the first one can get the activities of May 4 and 5 only
  // after the second one has sent them.
  for (const phone of [first, second, first, second]) await sync(phone);
  // The edits travel in opposite directions, and each has a later `updated_at` than the row on the
  // other phone. A phone sends its older rows as well, and these must not undo the edit.
  await on(first, () =>
    updateImportedActivity('20240502T073000', { activity_type: 'Hiking', updated_at: 2000 }),
  );
  await on(second, () => updateImportedActivity('20240505T073000', { energy_kcal: 450, updated_at: 3000 }));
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
  // This row has no track, but its `updated_at` of 5000 is the later one. It must neither appear
  // beside the second phone's recording nor take the track from it.
  await on(first, () => markActivitySynced(recordedRun('20240501T073000', { updated_at: 5000 })));
  await sync(first);
  await addWithTrack(second, '20240501T073000', { device: '' });
  await sync(second);
  const [own, ...others] = await activities(second);
  expect(others).toEqual([]);
  expect(own?.gpx_path).toMatch(/20240501T073000\.gpx$/);
});

describe('the file of a bike computer', () => {
  // Months count from 0, so this is May 1, 07:30, which gives the file its name in `fitOn`.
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

  test('reaches the other phone too, with its power', async () => {
    expect(await sync(first)).not.toHaveProperty('isWithoutFits');
    await sync(second);
    expect(await fitOn(second)).toEqual(fit);
    const sent = first.http.requests.length;
    await sync(first);
    // Requests with a range ask only for the start of a file, to see whether the server still has
    // it. Without them nothing may remain, or each sync would transfer the whole file again.
    const files = first.http.requests
      .slice(sent)
      .filter(({ url, headers }) => /blob=.*2024/.test(url) && !headers.range);
    expect(files).toEqual([]);
  });

  test('is sent to a server that was set up again, even if the old one never got the track', async () => {
    // The old server gets the device's file but not the track, so the phone can't rely on a lost
    // track to notice that the server is a new one.
    first.http.answer(/^POST .*2024.*fmt=gpx/, { status: 503 });
    await sync(first);
    services.reset();
    services.connect(first);
    for (const phone of [first, second]) await sync(phone);
    expect(await fitOn(second)).toEqual(fit);
  });

  test.each([
    ['refuses it', { status: 415 }],
    ['knows only tracks', { text: '<gpx></gpx>' }],
  ])('stays on its phone when the server %s, and the track is safe', async (_, answer) => {
    first.http.answer(/fmt=fit/, answer);
    expect(await sync(first)).toMatchObject({ ok: true, isWithoutFits: true });
    // The phone asks for the file before it sends it. A server that answers with a track ignores
    // `fmt`, so nothing is sent that could take the track's place. One that answers 415 gets a
    // single attempt.
    expect(
      first.http.requests.filter(({ method, url }) => method === 'POST' && url.includes('fit')),
    ).toHaveLength('status' in answer ? 1 : 0);
    await sync(first);
    await sync(second);
    expect(await fitOn(second)).toBe(null);
    expect((await activities(second))[0]?.gpx_path).toMatch(/gpx$/);
  });
});

test.each([
  ['down', 'down'],
  ['nonsense', 'nonsense'],
  ['a broken connection', 'cut'],
] as const)('%s: the sync says so and nothing is lost', async (_, fault) => {
  await addWithTrack(first, '20240501T073000');
  services.fail('talvor', fault);
  // Each of these faults makes the pull return null, and the sync stops there without sending
  // anything.
  expect(await sync(first)).toEqual({ pulled: 0, pushed: 0, ok: false });
  services.heal('talvor');
  expect(await sync(first)).toMatchObject({ pushed: 1, ok: true });
});

test('a sync with a server that never answers ends after 15 seconds', async () => {
  const asked = new Promise<void>((resolve) => {
    first.http.answer(/c=activities/, () => {
      resolve();
      return new Promise(() => {});
    });
  });
  const running = sync(first);
  // The clock may advance only once the request is under way, because the time limit starts with
  // it. A pull has no body, so its limit is exactly 15 seconds.
  await asked;
  await first.clock.advance(15_000);
  expect(await running).toEqual({ pulled: 0, pushed: 0, ok: false });
});

test.each([
  ['sent', 'POST', () => first],
  ['requested', 'GET', () => second],
])(
  'if the server stops answering when a track is %s, the exchange ends soon and the other tracks get through',
  async (_, method, phoneOf) => {
    for (const day of [1, 2, 3]) await addWithTrack(first, `2024050${day}T073000`);
    if (method === 'GET') await sync(first);
    const phone = phoneOf();
    // Only the track of May 2 meets silence. Names on the server contain the date with hyphens,
    // unlike the ids here.
    const isSilent = ({ method: asked, url }: SentRequest) => asked === method && /blob=.*05-02/.test(url);
    // The other tracks arrive at once, because the clock advances for them too.
    if (method === 'GET')
      phone.http.answer(/^GET .*blob=.*2024/, ({ url }) => ({
        text: trackOf(recordedRun(`202405${/05-(\d\d)/.exec(url)![1]}T073000`)),
      }));
    // The second round shows that a track which got stuck once doesn't hold up the next sync
    // either. The answer is planned anew because each round waits for its own promise.
    for (const _ of [1, 2]) {
      const isAsked = new Promise<void>((resolve) => {
        phone.http.answer(isSilent, () => {
          resolve();
          return new Promise(() => {});
        });
      });
      const running = sync(phone);
      await isAsked;
      // The limit for a file grows by a second for every 50,000 bytes begun, so 20 seconds are
      // enough for up to 250,000 bytes.
      await phone.clock.advance(20_000);
      expect(await running).toMatchObject({ ok: true, isUnfinished: true });
    }
    for (const other of [first, second]) if (other !== phone) await sync(other);
    // Newest first, so the one without a track is May 2.
    expect((await activities(second)).map(({ gpx_path }) => gpx_path !== '')).toEqual([true, false, true]);
  },
);

test('a library of thousands is sent in parts, even if one part never gets through', async () => {
  // One run a day from January 1, 2020, with ids such as 20200101T000000. They have no tracks, so
  // the test is about records alone.
  const rows = Array.from({ length: 1200 }, (_, at) => {
    const date = new Date(Date.UTC(2020, 0, 1) + at * 86_400_000).toISOString();
    return recordedRun(date.replace(/[-:]/g, '').slice(0, 15), { date });
  });
  await on(first, () => markActivitySynced(...rows));
  // The connection breaks whenever a certain activity is being sent.
  const broken = ({ method, body }: SentRequest) => method === 'POST' && String(body).includes('2021-08-01T');
  first.http.answer(broken, new TypeError('The connection broke off'));
  for (const _ of [1, 2]) expect(await sync(first)).toMatchObject({ ok: false });
  // Of the 1200 records, the 500 in the part with August 1, 2021 are held back, and the other 700
  // arrive. If the first phone stopped at the broken part, the parts after it would be lacking
  // too.
  expect(await sync(second)).toMatchObject({ pulled: 700 });
});
