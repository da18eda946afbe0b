/*
 * Tests the intervals.icu client together with the thresholds that are read and written through
 * it. Before each test, a new test phone gets a fixed time and a saved account; the tests then set
 * the HTTP answers and look at the results and the recorded requests. Tests that wait between
 * tries run on the phone's own clock.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { installTestPhone, type TestPhone } from '../phone/test/testPhone.ts';
import { getAthleteThresholds, putAthleteThresholds } from './athleteThresholds.ts';
import {
  deleteIntervalsIcuActivity,
  intervalsApi,
  saveIntervalsIcuCredentials,
  uploadFitToIntervalsIcu,
} from './intervalsClient.ts';

let phone: TestPhone;
beforeEach(async () => {
  // Months count from 0, so this is noon on 15 June 2024. The expected ages and the date in the
  // wellness path depend on it.
  phone = installTestPhone({ now: new Date(2024, 5, 15, 12).getTime() });
  // The spaces must be trimmed before saving, or the paths with "i7" and the expected header
  // wouldn't match. The accent shows that the key is encoded as UTF-8.
  await saveIntervalsIcuCredentials(' i7 ', ' clé ');
});

/**
 * The MAP is read at the position of 300 s, so the 400 W for one minute must not be used. With
 * null there, the estimate from the FTP takes over.
 */
const curve = (watts: number | null) => ({ list: [{ secs: [60, 300], values: [400, watts] }] });

describe('thresholds', () => {
  // The first athlete comes inside a list and has a birthday today, hence 44; the second is a day
  // short of it, hence 43. An LTHR of 0 is kept, but a null maximum is left out. Weight is rounded
  // to 0.1 kg: 72.46 becomes 72.5. Without power data, the MAP is 250 / 0.75, so 333.
  test.each([
    [
      'from the cycling settings, with the power curve',
      [
        {
          sportSettings: [
            { id: 1, types: ['Run'], ftp: 1 },
            { id: 2, types: ['Ride'], ftp: 250, lthr: 0 },
          ],
          icu_weight: 72.46,
          height: 1.8,
          sex: 'M',
          icu_date_of_birth: '1980-06-15',
        },
      ],
      curve(287.6),
      {
        ftp: 250,
        lthr: 0,
        weight: 72.5,
        height: 180,
        gender: 1,
        age: 44,
        map: 288,
        mapSource: 'best 5-min power, last 90 days',
        rideGroupId: 2,
      },
    ],
    [
      'from the first settings, with the MAP from the threshold power',
      { sportSettings: [{ id: 1, ftp: 250, max_hr: null }], weight: 70, date_of_birth: '1980-06-16' },
      curve(null),
      { ftp: 250, weight: 70, age: 43, map: 333, mapSource: 'FTP / 0.75 (no power data)', rideGroupId: 1 },
    ],
    ['for an athlete without any', { sex: 'X', date_of_birth: '15/06/1980' }, 'nonsense', {}],
  ])('%s', async (_, athlete, powerCurves, expected) => {
    phone.http.answer(`${intervalsApi()}/athlete/i7`, { json: athlete });
    phone.http.answer(`${intervalsApi()}/athlete/i7/power-curves`, { json: powerCurves });
    expect(await getAthleteThresholds()).toEqual(expected);
    expect(phone.http.requests[0]?.headers).toEqual({
      authorization: `Basic ${Buffer.from('API_KEY:clé').toString('base64')}`,
      'user-agent': 'dravik/1.0',
    });
  });

  test.each([401, 429, 500])('are not made up if the service answers %d', async (status) => {
    // After a 429 the client sleeps before it tries again, so the request has to run while the
    // test clock moves on.
    const ask = () => phone.clock.during(getAthleteThresholds());
    phone.http.answer(`${intervalsApi()}/athlete/i7`, { json: { sportSettings: [{ id: 1, ftp: 250 }] } });
    phone.http.answer(`${intervalsApi()}/athlete/i7/power-curves`, { status, text: '<html>' });
    // The FTP is known, but no MAP of 333 is derived from it: a refused power curve is not the
    // same as an empty one.
    expect(await ask()).toEqual({ ftp: 250, rideGroupId: 1 });
    phone.http.answer(`${intervalsApi()}/athlete/i7`, { status, text: '<html>' });
    // Without the athlete's own data there is nothing to return, so the error reaches the caller.
    // The three wordings belong to 401, 429 and 500, in that order.
    await expect(ask()).rejects.toThrow(/^intervals.icu (doesn’t accept|has had too many|isn’t working)/);
  });

  test('are written as whole numbers, and a weight by itself takes one request', async () => {
    phone.http.answer(`${intervalsApi()}/athlete/i7`, { json: { sportSettings: [{ id: 9 }] } });
    // The ID of the sport settings is needed only for FTP and heart rates, so a weight doesn't
    // cause the athlete to be read first.
    expect(await putAthleteThresholds({ weight: 71.25 })).toBe(true);
    expect(phone.http.requests.map(({ method, url, body }) => [method, url, body])).toEqual([
      ['PUT', `${intervalsApi()}/athlete/i7/wellness/2024-06-15`, '{"weight":71.25}'],
    ]);
    expect(await putAthleteThresholds({ ftp: 250.6, lthr: null })).toBe(true);
    // Looks at the last request because the settings' ID is read before the PUT. The null is left
    // out of the body, so the service isn't told to clear that value.
    expect(phone.http.requests.at(-1)?.body).toBe('{"ftp":251}');
  });
});

test.each([
  [200, true],
  [404, true],
  [500, false],
])('a deletion that is answered with %d', async (status, isGone) => {
  // The answer is set for the bare ID, so the "icu:" mark of the library must be gone from the
  // path.
  phone.http.answer(`DELETE ${intervalsApi()}/activity/i42`, { status });
  expect(await deleteIntervalsIcuActivity('icu:i42')).toBe(isGone);
});

test('a request that came too soon is repeated after a second, a few times at most', async () => {
  let refusals = 2;
  phone.http.answer(/i42/, () => ({ status: refusals-- > 0 ? 429 : 200 }));
  expect(await phone.clock.during(deleteIntervalsIcuActivity('i42'))).toBe(true);
  refusals = 99;
  expect(await phone.clock.during(deleteIntervalsIcuActivity('i42'))).toBe(false);
  // Two refusals and a success make 3 requests; the second deletion gives up after 4 tries, which
  // makes 7.
  expect(phone.http.requests).toHaveLength(7);
});

test('the service is left alone for as long as it asks, unless that would take minutes', async () => {
  const asked: number[] = [];
  let rest = '5';
  phone.http.answer(/i42/, () => {
    asked.push(phone.clock.now());
    // The time is noted first, so the length is 1 during the first request: that one gets 429 and
    // the repeat gets 200. Once `rest` has changed, each request is refused.
    return { status: asked.length === 1 || rest !== '5' ? 429 : 200, headers: { 'Retry-After': rest } };
  });
  expect(await phone.clock.during(deleteIntervalsIcuActivity('i42'))).toBe(true);
  expect(asked[1]! - asked[0]!).toBe(5000);
  rest = '600';
  // 600 s is beyond the longest pause of 10 s, so the refusal is returned at once and the clock
  // needn't move. That adds just one request to the two before.
  expect(await deleteIntervalsIcuActivity('i42')).toBe(false);
  expect(asked).toHaveLength(3);
});

test('an upload returns the new ID, or reports the service’s answer', async () => {
  await phone.files.writeText(`${phone.files.caches}/a.fit`, 'fit');
  // An upload uses the ID and key it is given, not the saved account.
  const upload = () => uploadFitToIntervalsIcu(`${phone.files.caches}/a.fit`, 'i7', 'k', ' Ride ');
  phone.http.answer(/^POST/, { json: [{ activity_id: 'i9' }] });
  expect((await upload()).activityId).toBe('i9');
  expect(phone.http.requests[0]?.form.map(({ name }) => name)).toEqual(['file', 'name']);
  expect(phone.http.requests[0]?.headers['user-agent']).toBe('dravik/1.0');
  phone.http.answer(/^POST/, { json: {} });
  // An OK status isn't enough: without an ID in the answer, the upload counts as failed and the
  // answer is quoted.
  await expect(upload()).rejects.toThrow('intervals.icu: unexpected response\n{}');
  phone.http.answer(/^POST/, { status: 401, statusText: 'Unauthorized', text: 'no' });
  // Unlike the other calls, an upload reports a 401 with the service's own status and text.
  await expect(upload()).rejects.toThrow('intervals.icu: 401 Unauthorized — no');
});
