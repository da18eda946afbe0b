import { beforeEach, expect, test, vi } from 'vitest';
import { typedDay } from '../../base/dates.ts';
import type { ScaleBleEvents } from '../../phone/modules/scaleBle.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { type BathroomScale, createScaleRadio } from '../../virtual/body/bathroomScale.ts';
import { createEvents } from '../../virtual/events.ts';
import { setScaleAddress } from '../scale/savedScale.ts';
import { ageText } from './ageText.ts';
import { createWeightDiary, type WeightDiary } from './weightDiary.ts';

const ADDRESS = 'A4:C1:38:0F:2E:9B';

let phone: TestPhone;
let scale: BathroomScale;
let diary: WeightDiary;
let close: () => void;

beforeEach(async () => {
  phone = installTestPhone();
  const radio = createScaleRadio(createEvents<ScaleBleEvents>());
  phone.native.modules.ScaleBle = radio.module;
  scale = radio.place(ADDRESS, -50);
  await setScaleAddress(ADDRESS);
  diary = createWeightDiary();
  close = diary.open();
  diary.load();
  await phone.clock.advance(0);
});

const stand = async (weightKg: number) => {
  scale.stepOn({ weightKg });
  await phone.clock.advance(3000);
  scale.stepOff();
};
const weights = () => diary.get().series.map(({ date, weightKg }) => `${date} ${weightKg}`);

test('a weigh-in from the scale shows at once, and is marked as new for ten seconds', async () => {
  expect(diary.get()).toMatchObject({ loading: false, address: ADDRESS, scale: { listening: true } });
  await stand(80);
  expect(weights()).toEqual(['2026-06-15 80']);
  expect(diary.get().fresh).toBe('80.0 kg');
  await phone.clock.advance(6000);
  await stand(81);
  await phone.clock.advance(6000);
  expect(diary.get().fresh).toBe('81.0 kg');
  await phone.clock.advance(5000);
  expect(diary.get().fresh).toBe('');

  close();
  await stand(82);
  expect(weights()).toEqual(['2026-06-15 81']);
});

test('a typed weight replaces the scale’s until it is removed', async () => {
  await stand(80);
  diary.openForm();
  expect(diary.get().form).toEqual({ isOpen: true, date: '15/06/2026', weight: '' });
  diary.typeDate('31/02/2026');
  await diary.saveForm();
  diary.typeDate('16.6.2026');
  await diary.saveForm();
  diary.typeDate('15.6.2026');
  diary.typeWeight('795');
  await diary.saveForm();
  expect(phone.dialogs.alerts.map(({ title }) => title)).toEqual([
    'Invalid date',
    'Invalid date',
    'Invalid weight',
  ]);
  diary.typeWeight('79,5');
  await diary.saveForm();
  expect(weights()).toEqual(['2026-06-15 79.5']);
  await stand(80.5);
  expect(diary.get()).toMatchObject({ weighIns: [{ weightKg: 80 }, { weightKg: 80.5 }], fresh: '80.5 kg' });
  expect(weights()).toEqual(['2026-06-15 79.5']);
  expect(diary.get().form).toMatchObject({ isOpen: false, weight: '' });
  await diary.removeTyped(diary.get().series[0]!);
  expect(weights()).toEqual(['2026-06-15 80.5']);
  await diary.removeMeasured(diary.get().weighIns[1]!);
  expect(weights()).toEqual(['2026-06-15 80']);
});

test('a weight far from the last one counts once the user has confirmed it', async () => {
  await stand(80);
  await stand(61.5);
  expect([weights(), diary.get().fresh]).toEqual([['2026-06-15 80'], '80.0 kg']);
  await diary.answerWho(diary.get().weighIns.at(-1)!, true);
  expect(weights()).toEqual(['2026-06-15 61.5']);
});

test('somebody of about the same weight is recognized once the user has pointed them out', async () => {
  await saveIntervalsIcuCredentials('i7', 'key');
  phone.http.answer(/wellness\?/, { json: [] });
  phone.http.answer(/wellness\/2/, ({ body }) => ({ json: body ? JSON.parse(String(body)) : {} }));
  const sent = () => phone.http.requests.filter(({ method }) => method === 'PUT').map(({ body }) => body);
  await stand(80);
  await phone.clock.advance(24 * 3_600_000);
  await stand(79.2);
  await vi.waitFor(() => expect(sent()).toEqual(['{"weight":80}', '{"weight":79.2}']));
  phone.http.answer(/wellness\/2/, { json: { weight: 79.2 } });
  await diary.answerWho(diary.get().weighIns.at(-1)!, false);
  expect(weights()).toEqual(['2026-06-15 80']);
  expect(sent().at(-1)).toBe('{"weight":-1}');
  await stand(79.9);
  expect(diary.get().weighIns.map(({ by }) => by)).toEqual([undefined, 'other', 'unknown']);
});

test('when intervals.icu refuses, its weights aren’t reported as missing', async () => {
  await saveIntervalsIcuCredentials('i7', 'key');
  phone.http.answer(/wellness/, { status: 403 });
  await diary.load();
  expect(diary.get()).toMatchObject({ loading: false, error: expect.stringMatching(/doesn’t accept/) });
  phone.http.answer(/wellness/, { json: [{ id: '2026-06-13', weight: 80 }] });
  await diary.load();
  expect(diary.get().error).toBe('');
  expect(weights()).toEqual(['2026-06-13 80']);
});

test.each([
  ['2/9/2026', '2026-09-02'],
  [' 02.09.2026 ', '2026-09-02'],
  ['2-9-2026', '2026-09-02'],
  ['2026-09-02', '2026-09-02'],
  ['2/9/26', null],
  ['2026/09/02', null],
  ['31/02/2026', null],
  ['', null],
])('reads the day typed as "%s"', (text, day) => expect(typedDay(text)).toBe(day));

test.each([
  [-5, 'just now'],
  [89, 'just now'],
  [90, '2 min ago'],
  [5399, '90 min ago'],
  [5400, '2 h ago'],
  [129_599, '36 h ago'],
  [129_600, '2 days ago'],
])('%d seconds are "%s"', (seconds, text) => expect(ageText(seconds)).toBe(text));
