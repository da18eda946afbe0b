import { afterAll, beforeEach, expect, test } from 'vitest';
import { variableOf } from '../server/settings.js';
import publicAddresses from '../src/phone/serviceAddresses.json';
import { readRule } from '../src/virtual/watch/ruleProgram.ts';
import { startStandIns } from './standIns.ts';

const standIns = await startStandIns();
afterAll(() => standIns.close());
beforeEach(() => standIns.reset());

const ask = (path: string, options?: RequestInit) => fetch(standIns.address + path, options);
/**
 * Reads the body whatever the status is, so a refusal in JSON comes back as a value to compare, as
 * in the forecast test.
 */
const asJson = async (path: string, options?: RequestInit) => (await ask(path, options)).json();

test('the demo uses no outside service', () => {
  const outside = Object.keys(publicAddresses).filter((name) => !(variableOf(name) in standIns.environment));
  // Pages that people open, and the address of the person who runs the app.
  expect(outside).toEqual(['foodDataCentralSite', 'languageModelConsole', 'contact', 'pitStopper']);
});

test('two devices with one token share their data, and each gets a change once', async () => {
  const account = { headers: { 'X-Talvor-Token': 'shared' } };
  const send = (body: object) =>
    ask('/talvor?c=activities', { ...account, method: 'POST', body: JSON.stringify(body) });
  const pull = (since: number) => asJson(`/talvor?c=activities&since=${since}`, account);

  await send({ records: [{ uid: 'a' }, { uid: 'b' }] });
  const first = await pull(0);
  expect(first.records).toEqual([{ uid: 'a' }, { uid: 'b' }]);
  await send({ records: [{ uid: 'c' }], deleted: ['a'] });
  // `first.now` is the time up to which this device knows everything. Only later changes come
  // back: `b` isn't repeated, and `a` arrives as a bare uid among the deletions.
  const second = await pull(first.now);
  expect(second).toMatchObject({ records: [{ uid: 'c' }], deleted: ['a'] });
  expect(await pull(second.now)).toMatchObject({ records: [], deleted: [] });
  expect((await ask('/talvor?c=activities&since=0', { headers: { 'X-Talvor-Token': 'wrong' } })).status).toBe(
    401,
  );
});

test('the training log lists, streams and returns the files that it was sent', async () => {
  const headers = { Authorization: `Basic ${btoa('API_KEY:any')}` };
  const list = () =>
    asJson('/intervals/api/v1/athlete/i1/activities?oldest=2010-01-01&newest=2099-01-01', { headers });
  const [latest, ...others] = await list();
  expect(latest).toMatchObject({ type: 'Ride', distance: expect.any(Number) });
  expect(others.length).toBeGreaterThan(5);
  const activity = `/intervals/api/v1/activity/${latest.id}`;
  const streams = await asJson(`${activity}/streams?types=latlng,altitude`, { headers });
  expect(streams[0].data).toHaveLength(streams[1].data.length);

  // The file has to be fetched before the activity is deleted, because the same bytes are uploaded
  // again below.
  const file = await (await ask(`${activity}/file`, { headers })).blob();
  expect((await ask(activity, { method: 'DELETE', headers })).status).toBe(200);
  expect(await list()).toHaveLength(others.length);
  const body = new FormData();
  body.append('file', file, 'ride.fit');
  const sent = await asJson('/intervals/api/v1/athlete/i1/activities', { method: 'POST', headers, body });
  // The upload is the latest ride again, so it must return to the head of the list, under the id
  // from the answer and with the distance it had before.
  expect((await list())[0]).toMatchObject({ id: sent.id, distance: latest.distance });
});

test('a forecast for hundreds of places gives each the same answer as a request for it alone', async () => {
  // From 44.0000 to 47.9900 in steps of 0.01, so index 300 is 47.0000.
  const latitudes = Array.from({ length: 400 }, (_, i) => (44 + i / 100).toFixed(4));
  const forecast = (places: string[]) => {
    const longitudes = places.map(() => '2.5000');
    // An array in a template string is joined with commas, which gives
    // `latitude=44.0000,44.0100,…`.
    const fields = `latitude=${places}&longitude=${longitudes}&hourly=temperature_2m,wind_speed_10m`;
    return asJson(`/weather/forecast/v1/forecast?${fields}&forecast_days=3`);
  };
  const all = await forecast(latitudes);
  const temperatures = all.map(
    (place: { hourly: { temperature_2m: number[] } }) => place.hourly.temperature_2m,
  );
  expect(temperatures).toHaveLength(400);
  expect(new Set(temperatures[0]).size).toBeGreaterThan(10);
  expect(temperatures[300]).not.toEqual(temperatures[0]);
  // A request for one place is answered with a bare object instead of a list of one, so it can be
  // compared with an element of `all`.
  expect(all[300]).toEqual(await forecast(latitudes.slice(300, 301)));
  // Places count, not requests: 400 + 1 were used, and 200 more would make 601. The 199 places
  // below bring the sum to exactly 600 and are accepted, so the refused request used up nothing.
  expect(await forecast(latitudes.slice(200))).toEqual({
    error: true,
    reason: expect.stringMatching(/^Minutely API request limit exceeded/),
  });
  expect(await forecast(latitudes.slice(201))).toHaveLength(199);
});

test('an app that downloads areas of a map against its terms is blocked on every page', async () => {
  const tile = async (x: number, headers: HeadersInit = {}) =>
    (await ask(`/tiles/osm/15/${x}/9.png`, { headers })).status;
  const fromPage = { Referer: 'http://localhost/' };
  for (let x = 0; x < 60; x++) expect(await tile(x, fromPage)).toBe(200);
  // The same 60 tiles without a `Referer`. Their statuses aren't checked, since the block may
  // start at any of them.
  for (let x = 0; x < 60; x++) await tile(x);
  // This tile was served with the same header before, so the block also covers requests that name
  // their page.
  expect(await tile(1, fromPage)).toBe(403);
});

test('a stand-in fails in the requested way, as often as requested, and logs all requests', async () => {
  const path = '/ip-location/first/json/';
  standIns.fail('ip-location', 'busy', { times: 2 });
  // The requests run one after another, so the first two use up the fault and the third gets the
  // real answer.
  const statuses = [await ask(path), await ask(path), await ask(path)].map(({ status }) => status);
  expect(statuses).toEqual([429, 429, 200]);
  standIns.fail('ip-location', 'cut');
  await expect(ask(path)).rejects.toThrow();
  // Three requests above and the cut one: a request is logged before its fault is applied.
  expect(standIns.log('ip-location')).toHaveLength(4);
});

test('other websites can’t read anything', async () => {
  const foreign = await ask('/control', { headers: { Origin: 'https://elsewhere.test' } });
  expect([foreign.status, foreign.headers.get('access-control-allow-origin')]).toEqual([403, null]);
  // The answer names the origin that asked, not `*`, and any port of this computer will do.
  const own = await ask('/control', { headers: { Origin: 'http://localhost:5181' } });
  expect(own.headers.get('access-control-allow-origin')).toBe('http://localhost:5181');
});

test('the compiler site accepts a workout or source code, and refuses anything else', async () => {
  const compile = (body: string) => ask('/compiler/compile', { method: 'POST', body });
  const steps = ['repeatStart', 'interval', 'repeatEnd', 'rest'].map((typeName) => ({
    type: { typeName, value: 3 },
  }));
  const workout = await (await compile(JSON.stringify({ name: 'Threes', steps }))).json();
  expect(workout).toMatchObject({ name: 'Threes', activityId: 1 });
  // JSON has no bytes, so the binary travels as a list of numbers. All four steps must be in it,
  // with the repeat marks counted as steps.
  expect(readRule(Uint8Array.from(workout.binary))).toEqual({ ruleId: 1, steps: 4 });
  const source = '/***HEADER***/\nPHASE = 0\n/***ENDHEADER***/\nRESULT = PHASE;\n';
  expect((await (await compile(source)).json()).binary.slice(0, 7)).toEqual([...Buffer.from('IAMRULE')]);
  // In turn: source with a brace that is never closed, a workout without steps, and text that is
  // neither.
  for (const text of [`${source}{`, '{"steps":[]}', 'hello']) expect((await compile(text)).status).toBe(422);
});
