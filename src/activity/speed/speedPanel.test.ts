/*
 * Tests the speed panel's state on a simulated phone, with generated windsurfing recordings as its
 * files. Before each test, a new phone is installed and a recording is written under a new path.
 * The panel's waits run on the phone's clock, so the tests advance it by hand and then look at the
 * state. Lookups that no caller can await are polled.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { createSpeedPanel, type SpeedPanel } from './speedPanelState.ts';

let phone: TestPhone;
let path: string;
/**
 * Never reset, so no two tests share a path.
 */
let files = 0;

const recorded = (seed: number) => toFit(generateActivity('windsurf', seed, { minutes: 12 }));

beforeEach(async () => {
  phone = installTestPhone();
  path = `${phone.files.documents}/activities/surf${files++}.fit`;
  await phone.files.writeBytes(path, recorded(1));
});

/**
 * The clock must advance before the promise is awaited, because compute starts with a wait of 80
 * ms on it.
 */
async function computed(panel: SpeedPanel) {
  const done = panel.compute();
  await phone.clock.advance(80);
  await done;
  return panel.get().result;
}

test('late figures are kept for the options with which they were calculated', async () => {
  const panel = createSpeedPanel(path);
  const late = panel.compute();
  // Changes the key while the calculation runs, so its result no longer belongs to what the panel
  // shows.
  panel.toggleFilters();
  await phone.clock.advance(80);
  await late;
  expect(panel.get()).toMatchObject({ result: null, busy: false, note: '' });
  // Back to the first options. Their result is in memory and is shown before toggleFilters
  // returns, so no wait is needed.
  panel.toggleFilters();
  expect(panel.get().result?.vmax).toBeGreaterThan(20);
});

test('figures are restored from the storage, unless the file has changed', async () => {
  const result = await computed(createSpeedPanel(path));
  expect(result?.v10s).toBeGreaterThan(20);

  // Fresh modules have an empty memory, as after a restart of the app, so the result can only come
  // from the storage. The fresh phone module needs the phone installed again.
  vi.resetModules();
  const later = await import('./speedPanelState.ts');
  const { installPhone } = await import('../../phone/phone.ts');
  installPhone(phone);
  const again = later.createSpeedPanel(path);
  await expect.poll(() => again.get()).toMatchObject({ result, note: 'saved result' });

  // A result is matched to its file by size alone, so the new content must have another length.
  await phone.files.writeBytes(path, recorded(2).slice(0, -100));
  const changed = later.createSpeedPanel(path);
  await expect.poll(() => changed.get().result).toBeNull();
});

test('speeds that were requested are calculated again for a newer file, with the same options', async () => {
  const own = path.replace('.fit', '-own.fit');
  await phone.files.writeBytes(own, recorded(2));
  const [panel, other] = [createSpeedPanel(path), createSpeedPanel(own)];
  // The ceiling is part of the options, so both panels need the same one for equal results.
  for (const each of [panel, other]) {
    each.typeCeiling('21');
    each.applyVmaxTxt();
  }
  const first = await computed(panel);
  panel.readFrom(own);
  await phone.clock.advance(80);
  await expect.poll(() => panel.get()).toMatchObject({ busy: false, result: { vmax: expect.any(Number) } });
  expect(panel.get().result).toEqual(await computed(other));
  expect(panel.get().result).not.toEqual(first);

  // This panel was never asked for speeds, so another file must not start a calculation.
  const unasked = createSpeedPanel(path.replace('.fit', '.gpx'));
  unasked.readFrom(path);
  expect(unasked.get().busy).toBe(false);
});

// A comma is accepted, numbers outside 20 to 100 go to the nearest limit, and text without a
// number gives the usual ceiling.
test.each([
  ['35,5', 35.5],
  ['5', 20],
  ['150', 100],
  ['abc', 40],
])('the ceiling "%s" becomes %d', (typed, knots) => {
  const panel = createSpeedPanel(path);
  panel.typeCeiling(typed);
  panel.applyVmaxTxt();
  expect(panel.get()).toMatchObject({ ceilingText: knots.toFixed(1), options: { capKts: knots } });
});

test('a file without fixes fails', async () => {
  await phone.files.writeBytes(path, recorded(1).slice(0, 100));
  const panel = createSpeedPanel(path);
  expect(await computed(panel)).toBeNull();
  expect(panel.get()).toMatchObject({ hasFailed: true, busy: false });
});

test('the figures say why the weather service gave no wind', async () => {
  // The analysis goes on without wind, and the service's refusal only changes the note.
  phone.http.answer(/open-meteo/, { status: 429, text: 'Daily API request limit exceeded.' });
  const panel = createSpeedPanel(path);
  expect(await computed(panel)).not.toBeNull();
  expect(panel.get().note).toBe('The weather service has had too many requests. Try again tomorrow.');
});
