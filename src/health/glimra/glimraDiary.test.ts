/*
 * Drives the Glimra diary on a simulated phone whose storage, clock and HTTP answers the tests
 * control. A tap goes through the diary into the stored log and then, once a sync address is set,
 * to the store, which holds one document per calendar day. The assertions therefore look at three
 * places: what the diary shows, what storage holds, and what the store was sent. The tests share
 * the `phone` variable, which is replaced before each test, so answers and settings must be set up
 * again each time and before the exchange that needs them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { DAY_MS } from '../../base/calendarDays.ts';
import type { Answer } from '../../phone/answers.ts';
import type { Reply } from '../../phone/test/testHttp.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { createGlimraDiary } from './glimraDiary.ts';
import { glimraLog } from './glimraLog.ts';
import { getGlimraSyncCfg, setGlimraSyncCfg } from './glimraServer.ts';

const STORE = 'https://nas.test/glimra.php';
const WATER = { type: 'water' } as const;

let phone: TestPhone;
beforeEach(() => {
  // The tests rely on this phone's clock starting on 15 June 2026, the date under which they look
  // for fresh entries.
  phone = installTestPhone();
});

/**
 * Loading ends only after the exchange with the store, so a test that awaits this can check its
 * outcome at once.
 */
const opened = async () => {
  const diary = createGlimraDiary();
  await diary.load();
  return diary;
};
/**
 * Reads the log from storage instead of from the diary, which also shows edits that couldn't be
 * stored.
 */
const stored = async () => (await glimraLog.get()).entries.length;

test('a tap before the log has been read is added to it', async () => {
  await (await opened()).log(WATER);
  const diary = createGlimraDiary();
  const loading = diary.load();
  // Deliberately not awaited: the tap must show while loading still runs. It is then applied to
  // the log from storage, so the entry from the first diary, this tap and the next one make 3.
  diary.log(WATER);
  expect(diary.get().log.entries).toHaveLength(1);
  await loading;
  await diary.log(WATER);
  expect([diary.get().log.entries.length, await stored()]).toEqual([3, 3]);
});

test('when storage fails, neither stored entries nor new taps are lost', async () => {
  await (await opened()).log(WATER);
  phone.preferences.fail = true;
  const diary = await opened();
  expect(diary.get()).toMatchObject({ isOpen: true, refreshing: false, log: { entries: [] } });
  await diary.log(WATER);
  expect(diary.get().log.entries).toHaveLength(1);
  phone.preferences.fail = false;
  expect(await stored()).toBe(1);
  // This edit also stores the one that failed. Storage holds 1 entry, the failed tap is still
  // queued in the diary, and this tap makes 3 in both places.
  await diary.log(WATER);
  expect([diary.get().log.entries.length, await stored()]).toEqual([3, 3]);

  // Cuts the JSON off in the middle. The unreadable text must be kept under another key, so that
  // opening the diary doesn't destroy it.
  await phone.preferences.setItem('glimra.store', '{"entries":[');
  await opened();
  expect(await phone.preferences.getItem('glimra.store.damaged')).toBe('{"entries":[');
});

interface Document extends Answer {
  date: string;
  entries: Answer[];
  fasts: Answer[];
  deleted: string[];
}

/** A store that always returns the same documents, and keeps what it is sent. */
function storeWith(days: Record<string, Answer>): Document[] {
  const written: Document[] = [];
  phone.http.answer(`GET ${STORE}`, ({ url }) => {
    // The address of a read ends in `date=YYYY-MM-DD`, so its last ten characters are the day.
    const day = days[url.slice(-10)];
    // A 404 for a read means a day without a document yet. It doesn't keep the day from being
    // written.
    return day ? { json: day } : { status: 404 };
  });
  phone.http.answer(`POST ${STORE}`, ({ body }) => {
    written.push(JSON.parse(String(body)));
    return {};
  });
  return written;
}

/**
 * The energy is text on purpose: the log must turn "120" into the number 120. Month 5 is June, and
 * the time is 8:00 in the local zone.
 */
const meal = { uid: 'x', ts: new Date(2026, 5, 15, 8).getTime(), type: 'meal', name: 'Soup', kcal: '120' };

// Entries that are listed as deleted or have an empty id are dropped. Times that can't be used,
// such as "noon" or 1e300, which is beyond the range of a Date, become 0. Those two entries stay
// in the log but don't belong to 15 June, which is why only the meal is sent for that day.
test('yesterday and today are exchanged, however odd the store’s data', async () => {
  const written = storeWith({
    '2026-06-14': {
      deleted: ['gone'],
      entries: [
        { ...meal, uid: 'gone' },
        { ...meal, uid: '' },
      ],
    },
    '2026-06-15': {
      entries: [
        meal,
        { uid: 'y', ts: 'noon', kcal: 'much', type: 'drink', drinkId: 'latte' },
        { uid: 'z', ts: 1e300 },
      ],
      fasts: [{ uid: 'f', start: meal.ts }],
    },
  });
  await setGlimraSyncCfg({ url: `${STORE}?user=1`, token: 'open' });
  const diary = await opened();
  await diary.log({ type: 'fast-end' });
  expect(diary.get().log).toMatchObject({
    entries: [
      { uid: 'x', kcal: 120 },
      { uid: 'y', ts: 0, kcal: 0, type: 'coffee', name: 'Drink' },
      { uid: 'z', ts: 0 },
    ],
    // The store still has this fast as running. That doesn't reopen it here.
    fasts: [{ uid: 'f', end: phone.clock.now(), goalHours: 16 }],
    deleted: ['gone'],
  });
  // Loading and logging each cause one exchange, and each exchange writes yesterday and today:
  // four documents. The deleted id goes into both days.
  expect(
    written.map(({ date, entries, fasts, deleted }) => [date, entries.length, fasts.length, deleted]),
  ).toEqual([
    ['2026-06-14', 0, 0, ['gone']],
    ['2026-06-15', 1, 1, ['gone']],
    ['2026-06-14', 0, 0, ['gone']],
    ['2026-06-15', 1, 1, ['gone']],
  ]);
  // The address already has a query, so the date must be joined with "&" instead of "?".
  const { url, headers } = phone.http.requests[0]!;
  expect([url, headers['x-glimra-token']]).toEqual([`${STORE}?user=1&date=2026-06-14`, 'open']);
});

test('quick taps and entries that arrive in the meantime count once, each under one id', async () => {
  await setGlimraSyncCfg({ url: STORE, token: '' });
  const written = storeWith({ '2026-06-15': { entries: [meal] } });
  const diary = createGlimraDiary();
  const loading = diary.load();
  const taps = [1, 2, 3].map((second) => {
    // Moves the clock by 1, 2 and 3 ms in turn, so the taps happen 1, 3 and 6 ms after the start
    // and have different times.
    phone.clock.set(phone.clock.now() + second);
    return diary.log(WATER);
  });
  await Promise.all([loading, ...taps]);
  expect(await stored()).toBe(4);
  const last = written.at(-1)!.entries.map(({ uid }) => uid);
  expect([last.length, new Set(last).size, last.includes(undefined)]).toEqual([4, 4, false]);
  // One exchange was already running, and a second one covered all taps.
  expect(written).toHaveLength(4);
  // With an empty token, the header is left out altogether instead of being sent empty.
  expect(phone.http.requests.some(({ headers }) => 'x-glimra-token' in headers)).toBe(false);
});

test('a fast that ended elsewhere ends here, and what was deleted there disappears', async () => {
  const diary = await opened();
  await diary.log({ type: 'fast-start' });
  await diary.log(WATER);
  const now = phone.clock.now();
  await setGlimraSyncCfg({ url: STORE, token: '' });
  // The ids repeat those that the phone gave its own fast and water at `now`. Only matching ids
  // let the store's end and deletion apply to them.
  storeWith({
    '2026-06-15': {
      fasts: [{ uid: `an-${now}-fast`, start: now, end: now + 5 }],
      deleted: [`an-${now}-water`],
    },
  });
  await diary.load();
  expect(diary.get().log).toMatchObject({ entries: [], fasts: [{ end: now + 5 }] });
});

/** Connects the phone to a store that keeps what it is sent, day by day. */
async function shareThrough(days: Record<string, Answer>): Promise<void> {
  await setGlimraSyncCfg({ url: STORE, token: '' });
  phone.http.answer(`GET ${STORE}`, ({ url }) => ({ json: days[url.slice(-10)] ?? {} }));
  phone.http.answer(`POST ${STORE}`, ({ body }) => {
    const day = JSON.parse(String(body));
    // A write replaces the whole day. A phone that didn't first merge what it read would wipe out
    // the entries of others.
    days[day.date] = day;
    return {};
  });
}

test('two phones share their log even if one of them is a day ahead', async () => {
  const days: Record<string, Answer> = {};
  // Each call installs a new phone at the same instant, and `days` links them. Noon UTC is
  // midnight on 16 June in Auckland but 2:00 on 15 June in Honolulu, so Honolulu must also read
  // the day after its own.
  const inZone = async (zone: string) => {
    vi.stubEnv('TZ', zone);
    phone = installTestPhone({ now: Date.UTC(2026, 5, 15, 12) });
    await shareThrough(days);
    return opened();
  };
  const inAuckland = await inZone('Pacific/Auckland');
  await inAuckland.log({ type: 'fast-start' });
  await inAuckland.log(WATER);
  const inHonolulu = await inZone('Pacific/Honolulu');
  expect(inHonolulu.get().log).toMatchObject({ entries: [{ type: 'water' }], fasts: [{ end: null }] });
  await inHonolulu.log({ type: 'fast-end' });
  expect((await inZone('Pacific/Auckland')).get().log).toMatchObject({
    entries: [{ type: 'water' }],
    fasts: [{ end: phone.clock.now() }],
  });
  // Later tests build dates in local time, so the zone must be put back.
  vi.unstubAllEnvs();
});

test('a mistaken tap is undone, here and in the store, and the fast that it ended continues', async () => {
  const days: Record<string, Answer> = {};
  await shareThrough(days);
  const diary = await opened();
  const start = phone.clock.now();
  await diary.log({ type: 'fast-start' });
  // Undo finds what to take back by its time alone, so the meal needs another time than the start
  // of the fast.
  await phone.clock.advance(3_600_000);
  await diary.log({ type: 'meal', name: 'Soup', kcal: 300, breaksFast: true });
  expect(diary.get().log).toMatchObject({ entries: [{ kcal: 300 }], fasts: [{ end: phone.clock.now() }] });
  await diary.undo();
  // The store had already received the meal and the fast's end. Another exchange must not bring
  // them back.
  await diary.load();
  expect(diary.get()).toMatchObject({ last: null, log: { entries: [], fasts: [{ start, end: null }] } });
  expect(diary.get().log.fasts).toHaveLength(1);
  expect(days['2026-06-15']).toMatchObject({ entries: [], fasts: [{ start, end: null }] });
});

test('a day that can’t be read isn’t written', async () => {
  await setGlimraSyncCfg({ url: STORE, token: '' });
  const written = storeWith({});
  phone.http.answer(/date=2026-06-14/, { status: 500 });
  // Never answers, so only the time limit can end this read. The checks at 5.9 and 6.1 seconds
  // enclose that limit.
  phone.http.answer(/date=2026-06-15/, () => new Promise(() => {}));
  const diary = createGlimraDiary();
  const load = diary.load();
  await phone.clock.advance(5900);
  expect(diary.get().refreshing).toBe(true);
  await phone.clock.advance(200);
  await load;
  expect([written, diary.get().refreshing, diary.get().store]).toEqual([[], false, 'lost']);
  // Both reads now find an empty day, so yesterday and today are written.
  phone.http.answer(/date=/, { status: 404 });
  await diary.load();
  expect([written.length, diary.get().store]).toEqual([2, 'shared']);
});

test('days without the store are sent once it is back, and get what others logged on them', async () => {
  const days: Record<string, Answer> = {};
  await shareThrough(days);
  const diary = await opened();
  phone.http.fail = true;
  for (let day = 15; day <= 18; day++) {
    await diary.log(WATER);
    expect(diary.get().store).toBe('lost');
    await phone.clock.advance(DAY_MS);
  }
  // Stands for another phone that wrote while this one was cut off. The day must be read and
  // merged before it is sent, which gives 2 entries for the 16th: this meal and the phone's own
  // water.
  days['2026-06-16'] = { entries: [{ ...meal, ts: new Date(2026, 5, 16, 8).getTime() }] };
  phone.http.fail = false;
  await diary.load();
  expect(diary.get()).toMatchObject({ store: 'shared', log: { entries: { length: 5 } } });
  expect([15, 16, 17, 18, 19].map((day) => (days[`2026-06-${day}`]!.entries as Answer[]).length)).toEqual([
    1, 2, 1, 1, 0,
  ]);
  const before = phone.http.requests.length;
  // Once the missed days have been sent, a tap costs five requests again, however long the store
  // was away.
  await diary.log(WATER);
  expect(phone.http.requests.length - before).toBe(5);
  // Another phone reaches the store even later.
  (days['2026-06-16']!.entries as Answer[]).push({ ...meal, uid: 'late' });
  const count = phone.http.requests.length;
  // Loading reads further back than the exchange after a tap does, so it finds the late meal of
  // three days ago: 5 entries, the last tap and this meal make 7.
  await diary.load();
  expect(diary.get().log.entries).toHaveLength(7);
  // Days that the store already has aren't sent again.
  const sent = phone.http.requests.slice(count).filter(({ method }) => method === 'POST');
  expect(sent).toHaveLength(2);
});

test('a new store gets only the days that the screen shows, not years of entries', async () => {
  const diary = await opened();
  for (let month = 0; month < 24; month++) {
    await diary.log(WATER);
    await phone.clock.advance(30 * DAY_MS);
  }
  await diary.log(WATER);
  const days: Record<string, Answer> = {};
  await shareThrough(days);
  await diary.load();
  expect(diary.get().store).toBe('shared');
  // The log has entries on 25 days. One read and one write for each of them would already take 50
  // requests.
  expect(phone.http.requests.length).toBeLessThan(30);
});

test('a four-day fast also ends in the store', async () => {
  const days: Record<string, Answer> = {};
  await shareThrough(days);
  const diary = await opened();
  await diary.log({ type: 'fast-start' });
  for (let day = 0; day < 4; day++) {
    await phone.clock.advance(DAY_MS);
    await diary.log(WATER);
  }
  await diary.log({ type: 'fast-end' });
  // A fast belongs to the day on which it started. Its end must reach that document, although by
  // now the 15th is neither today nor yesterday.
  expect(days['2026-06-15']).toMatchObject({ fasts: [{ end: phone.clock.now() }] });
});

test.each<[string, Reply]>([
  ['isn’t there', { status: 404 }],
  ['refuses everything', { status: 401 }],
  ['is a page that accepts everything', { text: '<html>Sign in' }],
])('a store that %s counts as refusing, not as shared', async (_, reply) => {
  await setGlimraSyncCfg({ url: STORE, token: '' });
  // No method is given, so reads and writes get the same reply. That separates the 404 here from a
  // day that is merely empty, where the write succeeds.
  phone.http.answer(STORE, reply);
  const diary = await opened();
  expect(diary.get().store).toBe('refused');
});

test('each entry can be deleted, here and in the store, and ended fasts stay unchanged', async () => {
  const days: Record<string, Answer> = {};
  await shareThrough(days);
  const diary = await opened();
  await diary.log({ type: 'fast-start' });
  await phone.clock.advance(1000);
  await diary.log({ type: 'meal', kcal: 9500, breaksFast: true });
  const end = phone.clock.now();
  await phone.clock.advance(1000);
  await diary.log(WATER);
  // The water was logged last, so removing the meal isn't treated as an undo. Undoing it would
  // reopen the fast, but a plain removal leaves the end at the meal's time.
  await diary.remove(diary.get().log.entries[0]!);
  await diary.load();
  expect(diary.get().log).toMatchObject({ entries: [{ type: 'water' }], fasts: [{ end }] });
  await diary.remove(diary.get().log.fasts[0]!);
  expect(days['2026-06-15']).toMatchObject({ entries: [{ type: 'water' }], fasts: [] });
});

test('the store’s token is kept with the secrets, and removed with the address', async () => {
  await setGlimraSyncCfg({ url: STORE, token: 'open' });
  expect(await phone.preferences.getItem('glimra.sync.cfg')).toBe(JSON.stringify({ url: STORE }));
  expect(await getGlimraSyncCfg()).toEqual({ url: STORE, token: 'open' });
  // An empty address switches the exchange off. The token passed along with it isn't kept, and the
  // earlier one is deleted.
  await setGlimraSyncCfg({ url: '', token: 'other' });
  expect([await getGlimraSyncCfg(), await phone.secrets.get('glimra.sync.token')]).toEqual([null, null]);
});
