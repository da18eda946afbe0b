/*
 * Checks how typed, measured and remote weights are merged, sent and taken back, with scripted
 * answers in place of the network. Each test starts with a newly installed phone and a saved
 * account, then changes local weights and compares the result. `weights` refreshes before it
 * reads, so it also carries out removals that are still open. `serveWellness` plays a service that
 * remembers what is written to it, which shows what the app leaves behind there. `addManualWeight`
 * resolves before its request is finished, so a test that expects a sent weight has to wait for
 * it.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { getBodyProfile } from '../scale/bodyProfile.ts';
import { fetchWellness, knownWellness, setSleepScoreSource } from '../wellness/wellness.ts';
import { setSendWeighIns } from './weightOnIntervals.ts';
import {
  addManualWeight,
  loadWeightSeries,
  refreshRemoteWeights,
  removeManualWeight,
  removeMeasured,
} from './weightSeries.ts';

let phone: TestPhone;
beforeEach(async () => {
  phone = installTestPhone();
  // The space in the athlete's id shows that it is encoded in addresses: the patterns below expect
  // `i%207`.
  await saveIntervalsIcuCredentials('i 7', 'key');
  phone.http.answer(/athlete\/i%207$/, { json: { height: 1.8, sex: 'M' } });
  phone.http.answer('PUT', {});
});

const weights = async () => {
  // A failed refresh is ignored here, so that tests can look at the series that is left without
  // the service.
  await refreshRemoteWeights().catch(() => {});
  return (await loadWeightSeries()).map(({ date, weightKg, source }) => `${date} ${weightKg} ${source}`);
};

test('typed weights take precedence over the scale, and the scale over intervals.icu', async () => {
  // Two entries must disappear: '79' is text and not a number, and the last one has no id, so it
  // belongs to no day.
  phone.http.answer(/\/wellness\?/, {
    json: [
      { id: '2026-06-15', weight: 80.2 },
      { id: '2026-06-14', weight: 80.1 },
      { id: '2026-06-13', weight: 80 },
      { id: '2026-06-12', weight: '79' },
      { weight: 1 },
    ],
  });
  // Months count from 0, so 5 is June. Noon local time keeps the weigh-in on its day in the
  // phone's time zone, and the weights are 84 and 85 kg for the 14th and 15th.
  const weighIn = (day: number) => ({ t: new Date(2026, 5, day, 12).getTime() / 1000, weightKg: 70 + day });
  await phone.preferences.setItem('scale.weighIns', JSON.stringify([weighIn(15), weighIn(14)]));
  await addManualWeight('2026-06-15', 79);
  await addManualWeight('2024-01-31', 82);
  // Typing again for the same day replaces 79, so this day has 79.5 typed, 85 from the scale and
  // 80.2 from the service.
  await addManualWeight('2026-06-15', 79.5);
  expect(await weights()).toEqual([
    '2024-01-31 82 manual',
    '2026-06-13 80 intervals',
    '2026-06-14 84 scale',
    '2026-06-15 79.5 manual',
  ]);
  // The refresh inside `weights` also fetched the profile, and its 1.8 m became 180 cm.
  expect(await getBodyProfile()).toMatchObject({ heightCm: 180, source: 'intervals' });
  expect(phone.http.requests.filter(({ url }) => url.includes('power-curves'))).toEqual([]);

  // Without a network, the last answer of the service stays. Another athlete's answer isn't used.
  phone.http.fail = true;
  // With the typed 79.5 gone, the scale's 85 shows for that day, not the 80.2 of the service.
  await removeManualWeight('2026-06-15');
  const known = ['2024-01-31 82 manual', '2026-06-14 84 scale', '2026-06-15 85 scale'];
  expect(await weights()).toEqual([known[0], '2026-06-13 80 intervals', ...known.slice(1)]);
  await saveIntervalsIcuCredentials('i 8', 'key');
  expect(await weights()).toEqual(known);
});

/** Answers like the service, and returns what it holds. */
function serveWellness(weights: Record<string, number | null>) {
  // The answer is a function, so each request sees the weights as they are at that moment,
  // including earlier writes.
  phone.http.answer(/\/wellness\?/, () => ({
    json: Object.entries(weights).map(([id, weight]) => ({ id, weight })),
  }));
  // Requests for a single day end in its date, which starts with 2. The list above has a query
  // instead.
  phone.http.answer(/\/wellness\/2/, ({ method, url, body }) => {
    const day = url.slice(-10);
    if (method === 'PUT') {
      const { weight } = JSON.parse(String(body));
      // Writing null changes nothing here, and -1 clears the day. A removal that sent null would
      // therefore leave the weight in place, and the tests would notice.
      if (weight !== null) weights[day] = weight === -1 ? null : weight;
    }
    return { json: { id: day, weight: weights[day] } };
  });
  return weights;
}

test('removing a typed weight restores the earlier one on intervals.icu', async () => {
  const there = serveWellness({ '2026-06-14': 70.2 });
  await addManualWeight('2026-06-13', 7);
  await addManualWeight('2026-06-14', 702);
  await addManualWeight('2026-06-14', 700);
  await addManualWeight('2026-06-15', 71);
  // Sending isn't awaited by `addManualWeight`, so the weights arrive some time later.
  await vi.waitFor(() => expect(there).toMatchObject({ '2026-06-14': 700, '2026-06-15': 71 }));
  // Somebody has corrected it there since then.
  there['2026-06-15'] = 71.5;
  for (const day of [13, 14, 15]) await removeManualWeight(`2026-06-${day}`);
  phone.http.answer(/\/wellness\/2/, { status: 503 });
  // Single days can't be written now, but the list still answers. `loadWeightSeries` hides a
  // remote weight that equals the removed one, so 7 and 700 don't come back. 71.5 differs from the
  // removed 71 and stays.
  expect(await weights()).toEqual(['2026-06-15 71.5 intervals']);
  // Registering the same object again ends the failures. The next refresh retries: the 14th gets
  // back 70.2, and the 13th is cleared, because it held nothing before.
  serveWellness(there);
  expect(await weights()).toEqual(['2026-06-14 70.2 intervals', '2026-06-15 71.5 intervals']);
  expect(there).toEqual({ '2026-06-13': null, '2026-06-14': 70.2, '2026-06-15': 71.5 });
});

test('a deleted weigh-in is removed from intervals.icu, even if no record says that it was sent', async () => {
  const there = serveWellness({ '2026-06-13': 61.5, '2026-06-14': 80 });
  const weighIn = (day: number) => ({
    t: new Date(2026, 5, day, 12).getTime() / 1000,
    weightKg: 61.5,
    impedanceOhm: null,
    address: '',
  });
  await phone.preferences.setItem('scale.weighIns', JSON.stringify([weighIn(13), weighIn(14)]));
  // These weigh-ins have no `by`, so `removeMeasured` goes on to the service. There, 61.5 on the
  // 13th equals the deleted weight and is cleared, while 80 on the 14th is another weight and
  // stays.
  for (const day of [13, 14]) await removeMeasured(weighIn(day));
  expect(await weights()).toEqual(['2026-06-14 80 intervals']);
  expect(there).toEqual({ '2026-06-13': null, '2026-06-14': 80 });
});

test('a typed weight is sent to intervals.icu, unless the user said no', async () => {
  serveWellness({});
  const sent = () =>
    phone.http.requests.flatMap(({ method, url, body }) =>
      method === 'PUT' ? `${url.split('/').at(-1)} ${body}` : [],
    );
  await addManualWeight('2026-06-15', 72.456);
  await vi.waitFor(() => expect(sent()).toEqual(['2026-06-15 {"weight":72.46}']), { timeout: 20_000 });
  await setSendWeighIns(false);
  await addManualWeight('2026-06-16', 72);
  await phone.clock.advance(0);
  // Still only the request for the 15th: the weight of the 16th was kept on the phone.
  expect(sent()).toHaveLength(1);
});

describe('wellness', () => {
  // 27000 seconds are 7.5 hours, which the app itself rates 100. A score of 0 from the service
  // counts as none, so the app's own is used even when the service is preferred.
  test.each([
    ['talvor', 83, 100],
    ['intervals', 83, 83],
    ['intervals', 0, 100],
  ] as const)(
    'uses the sleep score of %s, where intervals.icu has %d',
    async (source, sleepScore, expected) => {
      phone.http.answer(/\/wellness\?/, {
        json: [
          { id: '2026-06-15', restingHR: 48, hrv: null },
          { id: '2026-06-14', sleepSecs: 27000, sleepScore },
        ],
      });
      await setSleepScoreSource(source);
      expect(await fetchWellness(10)).toEqual([
        { date: '2026-06-14', sleepHours: 7.5, sleepScore: expected },
        { date: '2026-06-15', restingHR: 48 },
      ]);
      // The stored days are raw answers and the score is chosen on reading, so a new preference
      // applies without another request.
      await setSleepScoreSource('talvor');
      expect((await knownWellness())?.days[0]?.sleepScore).toBe(100);
      expect(phone.http.requests[0]?.url).toMatch(/i%207\/wellness\?oldest=2026-06-05&newest=2026-06-15$/);
    },
  );

  test('reports a refusal, and is empty without an account', async () => {
    phone.http.answer(/\/wellness\?/, { status: 401 });
    await expect(fetchWellness()).rejects.toThrow('doesn’t accept');
    // Without credentials, `fetchWellness` returns before it asks, so the 401 no longer matters.
    await phone.secrets.remove('brennvik_intervals_icu');
    expect(await fetchWellness()).toEqual([]);
  });
});

test('a typed weight that is removed while it is being sent is also removed from intervals.icu', async () => {
  const there = serveWellness({ '2026-06-14': 70.2 });
  await addManualWeight('2026-06-14', 702);
  // Nothing waits for 702 to arrive first, so the removal has to cope with a request that may
  // still be under way.
  await removeManualWeight('2026-06-14');
  expect(await weights()).toEqual(['2026-06-14 70.2 intervals']);
  expect(there).toEqual({ '2026-06-14': 70.2 });
});
