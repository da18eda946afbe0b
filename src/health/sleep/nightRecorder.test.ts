/*
 * Drives the night recorder from search to stored history against a virtual band and an in-memory
 * phone. `findBand` and `sleepAndFetch` bring it to a chosen band and a read night, and the tests
 * then look at the recorder's state and at `getHistory`. The recorder's band actions put failures
 * into `error` instead of rejecting, so the tests read that text. The rest covers the date a night
 * gets, which of two nights on one day is kept, and the wording of failures.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { createSleepBand, type SleepBand } from '../../virtual/body/sleepBand.ts';
import { processRecording } from './nightAnalysis.ts';
import { bleErr, createNightRecorder, type NightRecorder } from './nightRecorder.ts';
import { getHistory, nightOf } from './polarSleep.ts';

let phone: TestPhone;
let band: SleepBand;
let recorder: NightRecorder;

// The phone comes first, because the band's module is put into it under the name that
// polarSleep.ts asks for.
beforeEach(async () => {
  phone = installTestPhone();
  band = createSleepBand();
  phone.native.modules.PolarSleep = band.module;
  recorder = createNightRecorder();
  await recorder.open();
});

/**
 * If the search finds nothing, `bands[0]` is undefined and `choose` throws, so a test stops here
 * and not later.
 */
const findBand = async () => {
  band.switchOn(true);
  await recorder.search();
  recorder.choose(recorder.get().bands[0]!);
};
/**
 * Arms each time, since `fetch` asks the band to stop.
 */
const sleepAndFetch = async (minutes = 20) => {
  await recorder.arm();
  band.sleepFor(minutes);
  await recorder.fetch();
};

test('a band is found once, started at bedtime and read in the morning', async () => {
  await recorder.search();
  expect(recorder.get().error).toMatch(/^No Polar band found/);
  // No band is chosen yet, so `arm` returns before it reaches the module, and the search stays the
  // only operation.
  await recorder.arm();
  expect(band.control.operations()).toEqual(['search']);

  await findBand();
  await recorder.fetch();
  expect(recorder.get().error).toMatch(/^There is no recording on the band/);
  await recorder.arm();
  expect(recorder.get()).toMatchObject({ recording: true, error: '' });
  expect(recorder.get().info).toMatch(/^The band is recording/);
  band.sleepFor(20);
  await recorder.fetch();
  expect(recorder.get()).toMatchObject({ recording: false, error: '', info: '' });
  expect(recorder.get().nights).toHaveLength(1);

  // A second recorder shares no state with the first; it gets the band and the night from the
  // preferences.
  const nextVisit = createNightRecorder();
  await nextVisit.open();
  expect(nextVisit.get()).toMatchObject({ band: recorder.get().band, nights: recorder.get().nights });
  band.switchOn(false);
  await nextVisit.check();
  expect(nextVisit.get().error).toMatch(/^The band doesn’t answer/);

  phone.native.modules.PolarSleep = {
    ...band.module,
    search: async () => [{ deviceId: 'NEW', name: 'Polar Sense NEW', rssi: -40 }],
  };
  await nextVisit.search();
  nextVisit.choose(nextVisit.get().bands[0]!);
  // `recording` is null again, because what the old band answered says nothing about the new one.
  expect(nextVisit.get()).toMatchObject({ band: 'NEW', bands: [], recording: null, error: '' });
});

test('a night without beats is reported and not stored', async () => {
  await findBand();
  // 0.2 minutes are 12 seconds of sleep. The recording has still ended, so `recording` is false
  // despite the error.
  await sleepAndFetch(0.2);
  expect(recorder.get()).toMatchObject({ recording: false, nights: [] });
  expect(recorder.get().error).toMatch(/^The band detected too few heartbeats/);
});

describe('nights', () => {
  // Months count from 0, so 5 is June. In Tokyo (UTC+9) the times are 10:00 on 15 June and 07:00
  // on 16 June: two days. In Honolulu (UTC-10) they are 07:00 and 19:00 on 15 June: one day, so
  // one night remains. UTC dates would give the opposite counts.
  test.each([
    ['Asia/Tokyo', [Date.UTC(2026, 5, 15, 1), Date.UTC(2026, 5, 15, 22)], ['2026-06-15', '2026-06-16']],
    ['Pacific/Honolulu', [Date.UTC(2026, 5, 15, 17), Date.UTC(2026, 5, 16, 5)], ['2026-06-15']],
  ])('get the phone’s local date in %s', async (zone, times, days) => {
    vi.stubEnv('TZ', zone);
    await findBand();
    for (const time of times) {
      phone.clock.set(time);
      await sleepAndFetch();
    }
    expect((await getHistory()).map(({ date }) => date)).toEqual(days);
  });

  test('keep their date when the band wasn’t started again', async () => {
    await findBand();
    await sleepAndFetch();
    await phone.clock.advance(24 * 3_600_000);
    // The same recording is read again a day later. Its date comes from its own start and length,
    // so it replaces its earlier copy, and the message names the older day.
    await recorder.fetch();
    expect((await getHistory()).map(({ date }) => date)).toEqual(['2026-06-15']);
    expect(recorder.get().info).toMatch(/^The latest night on the band ended on Monday 15 June/);
  });

  test('belong to the day on which the sleeper woke up, whenever the band is read', () => {
    const night = (startTime: string | undefined, recordingSpanMin: number) =>
      nightOf({
        ...processRecording({}),
        startTime,
        overnight: { ...processRecording({}).overnight, recordingSpanMin },
      });
    // 23:00 plus 480 minutes is 07:00 the next day, and 01:00 plus 300 minutes is 06:00 the same
    // day. Without a start time the end is unknown, and the phone's today is used.
    expect(night(new Date(2026, 5, 11, 23).toISOString(), 480).date).toBe('2026-06-12');
    expect(night(new Date(2026, 5, 12, 1).toISOString(), 300).date).toBe('2026-06-12');
    expect(night(undefined, 480).date).toBe('2026-06-15');
  });

  test('with the same date are reduced to the longer recording, whichever is read first', async () => {
    await findBand();
    await sleepAndFetch(40);
    const [night] = await getHistory();
    await sleepAndFetch(20);
    expect(recorder.get().error).toBe('');
    expect(await getHistory()).toEqual([night]);
    await sleepAndFetch(60);
    // Mapping the whole history also proves that a single night is left.
    expect((await getHistory()).map(({ windows }) => windows.length > night!.windows.length)).toEqual([true]);
  });

  test('are kept for 120 days, and a failed read loses none', async () => {
    // These aren't real dates, but they are strings, which is all that the history checks, and
    // they sort before 2026.
    const old = Array.from({ length: 120 }, (_, i) => ({ date: `2025-${100 + i}` }));
    await phone.preferences.setItem('polarsleep/history', JSON.stringify(old));
    await findBand();
    // With the history unreadable, the new night can't be added to it. It is shown from the result
    // alone, and the 120 old ones stay untouched.
    phone.preferences.fail = (operation, key) => operation === 'getItem' && key === 'polarsleep/history';
    await sleepAndFetch();
    expect(recorder.get().nights.at(-1)?.date).toBe('2026-06-15');
    phone.preferences.fail = false;
    expect(await getHistory()).toEqual(old);
    await sleepAndFetch();
    const kept = await getHistory();
    // 120 old nights and a new one make 121, so the oldest, `2025-100`, is dropped.
    expect([kept.length, kept[0]?.date, kept.at(-1)?.date]).toEqual([120, '2025-101', '2026-06-15']);
  });
});

// The second case contains both `CONNECT` and `NO_RECORDING`, and the more precise message must
// win. Unknown failures keep their own text.
test.each([
  ['native-missing', 'This device can’t reach a Polar band.'],
  ['CONNECT: NO_RECORDING', 'There is no recording on the band. Was it started at bedtime?'],
  ['NOT_READY', 'The band doesn’t answer. Is it on, charged and near this device?'],
  ['The phone is on fire', 'The phone is on fire'],
])('explains the failure "%s"', (failure, text) => expect(bleErr(new Error(failure))).toBe(text));
