import { beforeEach, expect, test } from 'vitest';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import {
  activityFileStem,
  adoptFitFile,
  adoptSmlFile,
  listGpxFiles,
  readSmlModeName,
  smlPathForGpx,
  writeFitFile,
  writeGpxFile,
} from './activityFiles.ts';

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone();
});

const FOLDER = '/Documents/activities';

test('characters of an id that file names can’t have are replaced', () => {
  expect(activityFileStem('icu:2024 run/é')).toBe('icu_2024_run__');
});

test('a GPX file is overwritten only on request', async () => {
  expect(await writeGpxFile('icu:1', 'first')).toBe(`${FOLDER}/icu_1.gpx`);
  expect(await writeGpxFile('icu:1', 'second')).toBeNull();
  expect(await phone.files.readText(`${FOLDER}/icu_1.gpx`)).toBe('first');
  expect(await writeGpxFile('icu:1', 'third', true)).toBe(`${FOLDER}/icu_1.gpx`);
  expect(await phone.files.readText(`${FOLDER}/icu_1.gpx`)).toBe('third');
});

test('without data, no file is written', async () => {
  expect(await writeFitFile('1', '')).toBeNull();
  expect(await phone.files.exists(FOLDER)).toBe(false);
});

test.each([
  { overwrite: false, result: null, text: 'old' },
  { overwrite: true, result: `${FOLDER}/1.fit`, text: 'new' },
])('adopting a file where one exists, overwrite $overwrite', async ({ overwrite, result, text }) => {
  await phone.files.writeText(`${FOLDER}/1.fit`, 'old');
  await phone.files.writeText('/Caches/new', 'new');
  expect(await adoptFitFile('1', '/Caches/new', overwrite)).toBe(result);
  expect(await phone.files.readText(`${FOLDER}/1.fit`)).toBe(text);
  expect(await phone.files.exists('/Caches/new')).toBe(false);
});

test('a failed adoption loses neither file', async () => {
  await phone.files.writeText(`${FOLDER}/1.sml`, 'old');
  await phone.files.writeText('/Caches/new', 'new');
  phone.files.fail = (operation) => ['move', 'copy', 'writeBytes'].includes(operation);
  await expect(adoptSmlFile('1', '/Caches/new', true)).rejects.toThrow();
  phone.files.fail = false;
  expect(await phone.files.readText(`${FOLDER}/1.sml`)).toBe('old');
  expect(await phone.files.readText('/Caches/new')).toBe('new');
});

test('the source file is the FIT, then the SML, then the GPX', async () => {
  const gpx = `${FOLDER}/1.gpx`;
  expect(await smlPathForGpx(gpx)).toBeNull();
  for (const ending of ['gpx', 'sml', 'fit']) {
    await phone.files.writeText(`${FOLDER}/1.${ending}`, '');
    expect(await smlPathForGpx(gpx)).toBe(`${FOLDER}/1.${ending}`);
  }
  await phone.files.writeText(`${FOLDER}/2.GPX`, '');
  expect(await listGpxFiles()).toEqual([gpx]);
});

test.each([
  ['<Header><Activity> Trail running </Activity>', 'Trail running'],
  ['<Activity><b>x</b></Activity>', ''],
  [`${'é'.repeat(10_000)}<Activity>Late</Activity>`, ''],
])('the sport mode of a log', async (text, name) => {
  await phone.files.writeText('/Caches/log.sml', text);
  expect(await readSmlModeName('/Caches/log.sml')).toBe(name);
  expect(await readSmlModeName('/Caches/none.sml')).toBe('');
});
