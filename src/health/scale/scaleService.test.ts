import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { ScaleBleEvents } from '../../phone/modules/scaleBle.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { createScaleRadio, type PersonOnScale, type ScaleRadio } from '../../virtual/body/bathroomScale.ts';
import { createEvents } from '../../virtual/events.ts';
import { rememberWatchBody } from '../../watchconfig/wearer.ts';
import { setSendBodyFat } from '../weight/weightOnIntervals.ts';
import { refreshRemoteWeights } from '../weight/weightSeries.ts';
import { getBodyProfile, setBodyFatOffset, setBodyProfile } from './bodyProfile.ts';
import { setScaleAddress } from './savedScale.ts';
import {
  findScales,
  forgetScale,
  onScaleChange,
  resumeIfConfigured,
  scaleStatus,
  startListening,
  stopListening,
} from './scaleService.ts';
import { answerWhoWeighed, loadScaleSeries, loadWeighIns } from './weighIns.ts';

const OWN = 'A4:C1:38:0F:2E:9B';
const OTHER = 'A4:C1:38:77:41:D0';

let phone: TestPhone;
let radio: ScaleRadio;
let stand: (person: PersonOnScale, address?: string) => Promise<void>;

beforeEach(async () => {
  phone = installTestPhone({ now: new Date(2026, 5, 15, 6).getTime() });
  radio = createScaleRadio(createEvents<ScaleBleEvents>());
  phone.native.modules.ScaleBle = radio.module;
  const scales = new Map([OWN, OTHER].map((address, i) => [address, radio.place(address, -50 - 30 * i)]));
  stand = async (person, address = OWN) => {
    const scale = scales.get(address)!;
    scale.stepOn(person);
    await phone.clock.advance(10_000);
    scale.stepOff();
    await phone.clock.advance(20_000);
  };
  await setScaleAddress(OWN.toLowerCase());
});

const HOUR_MS = 3_600_000;
const stands = async (...weightsKg: number[]) => {
  for (const weightKg of weightsKg) {
    await phone.clock.advance(HOUR_MS);
    await stand(barefoot(weightKg));
  }
};
const shown = async () => (await loadWeighIns()).map(({ weightKg, by }) => `${weightKg} ${by ?? 'own'}`);

const barefoot = (weightKg: number): PersonOnScale => ({ weightKg, impedanceOhm: 500 });

test('the user is asked once about another person on the scale, who is recognized from then on', async () => {
  await saveIntervalsIcuCredentials('i7', 'key');
  const sent = () => phone.http.requests.filter(({ method }) => method === 'PUT').map(({ body }) => body);
  phone.http.answer(/wellness/, { json: {} });
  await resumeIfConfigured();
  await stand(barefoot(80));
  await stand(barefoot(61.5));
  await stand(barefoot(61.9));
  await stand(barefoot(79.2));
  expect(await shown()).toEqual(['80 own', '61.5 unknown', '61.9 unknown', '79.2 own']);
  expect(await loadScaleSeries()).toMatchObject([{ weightKg: 79.2 }]);

  expect(await answerWhoWeighed((await loadWeighIns())[2]!, false)).toEqual([]);
  await stands(62.4, 70);
  expect(await shown()).toEqual(['80 own', '79.2 own', '62.4 other', '70 unknown']);
  expect(sent()).toEqual(['{"weight":80}', '{"weight":79.2}']);

  // After months without a weigh-in, the first person to be asked about is the user.
  expect(await answerWhoWeighed((await loadWeighIns()).at(-1)!, true)).toEqual([{ day: '2026-06-15' }]);
  await stand(barefoot(69));
  expect(await shown()).toEqual(['80 own', '79.2 own', '62.4 other', '70 own', '69 own']);
});

test('for two people of about the same weight, the user is asked about weights in between, and each answer stands alone', async () => {
  await resumeIfConfigured();
  await stand(barefoot(70));
  await stand(barefoot(73));
  await answerWhoWeighed((await loadWeighIns()).at(-1)!, false);
  await stands(70.4, 71.6, 71.4, 72.9);
  const sure = ['70 own', '70.4 own'];
  expect(await shown()).toEqual([...sure, '71.6 unknown', '71.4 unknown', '72.9 other']);
  await answerWhoWeighed((await loadWeighIns())[2]!, true);
  expect(await shown()).toEqual([...sure, '71.6 own', '71.4 unknown', '72.9 other']);
});

test.each([
  ['after the user', [78, 80, 78.6], ['78 own', '80 unknown', '78.6 own'], 78.6],
  ['before the user', [79.9, 78.2], ['79.9 unknown', '78.2 own'], 78.2],
  ['before the user, who is heavier today', [74.5, 78.7], ['74.5 unknown', '78.7 own'], 78.7],
  ['on the first day', [78.2, 79.9], ['78.2 own', '79.9 unknown'], 78.2],
])(
  'the user is asked about somebody of nearly the same weight who steps on the scale %s',
  async (when, kg, list, dayKg) => {
    await saveIntervalsIcuCredentials('i7', 'key');
    const there: Record<string, number> = {};
    phone.http.answer(/wellness/, ({ url, body }) => {
      const day = url.slice(-10);
      if (body) there[day] = JSON.parse(String(body)).weight;
      return { json: { weight: there[day] } };
    });
    await resumeIfConfigured();
    const isFirst = when === 'on the first day';
    if (!isFirst) await stand(barefoot(78));
    await phone.clock.advance(24 * HOUR_MS);
    for (const weightKg of kg) await stand(barefoot(weightKg));
    expect((await shown()).slice(isFirst ? 0 : 1)).toEqual(list);
    expect((await loadScaleSeries()).at(-1)).toMatchObject({ weightKg: dayKg });
    expect(there['2026-06-16']).toBe(dayKg);
  },
);

test('when two weights can hardly belong to one person, the user answers for each', async () => {
  await resumeIfConfigured();
  for (const weightKg of [78, 80]) await stand(barefoot(weightKg));
  const answer = async (index: number, isUser: boolean) =>
    answerWhoWeighed((await loadWeighIns())[index]!, isUser);
  await answer(1, true);
  expect(await shown()).toEqual(['78 unknown', '80 own']);
  await answer(0, true);
  expect(await shown()).toEqual(['78 own', '80 own']);
  await answer(0, false);
  expect(await shown()).toEqual(['78 other', '80 own']);
});

test('somebody who is weighed with and without clothes is asked only on the first day, until another person is weighed', async () => {
  await resumeIfConfigured();
  const asked = async () => (await loadWeighIns()).findLast(({ by }) => by === 'unknown');
  const questions: number[] = [];
  for (const weightsKg of [
    [82, 80],
    [80.3, 82.6],
    [82, 80],
  ]) {
    let count = 0;
    for (const weightKg of weightsKg) await stand(barefoot(weightKg));
    for (let one = await asked(); one; one = await asked(), count++) await answerWhoWeighed(one, true);
    questions.push(count);
    await phone.clock.advance(24 * HOUR_MS);
  }
  expect(questions).toEqual([2, 0, 0]);
  await stand(barefoot(80));
  await stand(barefoot(76.5));
  await answerWhoWeighed((await asked())!, false);
  await stand(barefoot(81.8));
  expect((await shown()).slice(-3)).toEqual(['80 own', '76.5 other', '81.8 unknown']);
});

test('somebody else’s weight is removed from intervals.icu, even if the network fails before the user’s own is sent', async () => {
  await saveIntervalsIcuCredentials('i7', 'key');
  let there: number | undefined;
  phone.http.answer(/wellness\?/, { json: [] });
  phone.http.answer(/wellness\/2/, ({ body }) => {
    if (body) there = JSON.parse(String(body)).weight;
    return { json: { weight: there } };
  });
  await resumeIfConfigured();
  await stand(barefoot(78));
  await phone.clock.advance(24 * HOUR_MS);
  await stand(barefoot(79.9));
  phone.http.fail = true;
  await stand(barefoot(78.2));
  expect(there).toBe(79.9);
  phone.http.fail = false;
  await refreshRemoteWeights();
  expect(there).toBe(78.2);
});

test('somebody who lives alone isn’t asked in the evening, nor forever after a visit', async () => {
  await resumeIfConfigured();
  await stands(60, 62, 60, 60.5);
  await answerWhoWeighed((await loadWeighIns()).at(-1)!, false);
  await stand(barefoot(60.4));
  await phone.clock.advance(30 * 86_400_000);
  await stand(barefoot(60.4));
  expect((await loadWeighIns()).map(({ by }) => by)).toEqual([
    ...[undefined, undefined, undefined],
    ...['other', 'unknown', undefined],
  ]);
});

test('each time on the user’s scale gives one weigh-in, reported once and sent to intervals.icu', async () => {
  await saveIntervalsIcuCredentials('i7', 'key');
  await setBodyProfile(180, 'M');
  await setSendBodyFat(true);
  phone.http.answer(/wellness/, { json: {} });
  const sent = () => phone.http.requests.filter(({ method }) => method === 'PUT');
  await resumeIfConfigured();
  const listener = vi.fn();
  onScaleChange(listener);

  await stand(barefoot(80));
  await stand(barefoot(91), OTHER);
  expect(listener).toHaveBeenCalledTimes(1);
  expect(await loadWeighIns()).toEqual([
    { t: expect.any(Number), weightKg: 80, impedanceOhm: 500, address: OWN },
  ]);
  expect(sent().map(({ url, body }) => [url.slice(-30), body])).toEqual([
    ['athlete/i7/wellness/2026-06-15', '{"weight":80,"bodyFat":22.2}'],
  ]);
  // This one is later, but in shoes. The day keeps the one that says more.
  await stand({ weightKg: 81 });
  expect(await loadWeighIns()).toHaveLength(2);
  expect(sent().at(-1)?.body).toBe('{"weight":80,"bodyFat":22.2}');
  await stand(barefoot(80.4));
  expect(sent().at(-1)?.body).toMatch('"weight":80.4');
});

describe('the scan', () => {
  test('continues after a search while the app is listening, and otherwise ends with the last search', async () => {
    const first = findScales(20);
    await phone.clock.advance(10_000);
    const second = findScales(20);
    await stand(barefoot(91), OTHER);
    expect((await first).map(({ address }) => address)).toEqual([OTHER]);
    expect(radio.isScanning()).toBe(false);
    await second;

    const third = findScales(20);
    await startListening();
    await phone.clock.advance(20_000);
    await third;
    expect(radio.isScanning()).toBe(true);
    await stand(barefoot(80));
    expect(await loadWeighIns()).toHaveLength(1);
    stopListening();
    expect(radio.isScanning()).toBe(false);
  });

  test('reports a failure, and the next start clears it', async () => {
    radio.control.failNext('start', 'Bluetooth is off');
    await startListening();
    expect(scaleStatus()).toMatchObject({ available: true, listening: false, error: 'Bluetooth is off' });
    radio.control.failNext('start', 'Bluetooth is off');
    await expect(findScales()).rejects.toThrow('Bluetooth is off');
    await startListening();
    expect(scaleStatus()).toMatchObject({ listening: true, error: null });
    radio.breakScan(2);
    expect(scaleStatus()).toMatchObject({
      listening: false,
      error: 'The scale can’t be detected: Bluetooth failed (2).',
    });
  });

  test('doesn’t exist without the module', async () => {
    delete phone.native.modules.ScaleBle;
    await startListening();
    expect(scaleStatus()).toMatchObject({
      available: false,
      error: 'This device can’t reach a Bluetooth scale.',
    });
    await expect(findScales()).rejects.toThrow('This device can’t reach a Bluetooth scale.');
  });
});

test('forgetting the scale keeps its weigh-ins, and so does a failed read', async () => {
  await startListening();
  await stand(barefoot(80));
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  phone.preferences.fail = (operation, key) => operation === 'getItem' && key === 'scale.weighIns';
  await stand(barefoot(81));
  phone.preferences.fail = false;
  expect(warn).toHaveBeenCalledTimes(1);
  await forgetScale();
  await stand(barefoot(82));
  await resumeIfConfigured();
  expect(scaleStatus().listening).toBe(false);
  expect((await loadWeighIns()).map(({ weightKg }) => weightKg)).toEqual([80]);
});

test.each(['Pacific/Honolulu', 'Asia/Tokyo'])('the scale’s days begin at midnight in %s', async (zone) => {
  vi.stubEnv('TZ', zone);
  const at = (hour: number, minute: number) => new Date(2026, 5, 15, hour, minute).getTime() / 1000;
  const weighIns = [
    { t: at(24, 1), weightKg: 80.2, impedanceOhm: null, address: OWN },
    { t: at(23, 59), weightKg: 80.104, impedanceOhm: 500, address: OWN },
    { t: 'yesterday' },
  ];
  await phone.preferences.setItem('scale.weighIns', JSON.stringify(weighIns));
  const impedance = { impedanceOhm: 500 };
  expect(await loadScaleSeries()).toEqual([
    { date: '2026-06-15', weightKg: 80.1, source: 'scale', t: at(23, 59), ...impedance },
    { date: '2026-06-16', weightKg: 80.2, source: 'scale', t: at(24, 1) },
  ]);
  await setBodyProfile(180, 'M');
  await setBodyFatOffset(-25);
  expect(await loadScaleSeries()).toMatchObject([
    { bmi: 24.7, bodyFatPct: 2.3, estimated: true, ...impedance },
    { bmi: 24.8 },
  ]);
});

test('what the user typed takes precedence over intervals.icu and the watch', async () => {
  const setting = (key: string, value: unknown) => ({ key, value });
  await rememberWatchBody([setting('body_height', 231), setting('is_male', 1)]);
  expect(await getBodyProfile()).toBeNull();
  await rememberWatchBody([setting('height', 179), setting('gender', 0)]);
  expect(await getBodyProfile()).toEqual({ heightCm: 179, sex: 'F', source: 'watch' });
  await setBodyProfile(180.5, 'M');
  expect(await getBodyProfile()).toEqual({ heightCm: 180.5, sex: 'M', source: 'manual' });
  await setBodyProfile(99, 'M');
  expect(await getBodyProfile()).toMatchObject({ source: 'watch' });
});
