import { afterAll, beforeEach, expect, test } from 'vitest';
import { startServices } from '../../connections/test/standInServices.ts';
import { gpxToPoints } from '../../library/formats/speedPoints.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { bdvLogin } from '../../services/rankingClient.ts';
import { saveRunalyzeApiKey } from '../../services/runalyzeClient.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { toGpx } from '../../virtual/generator/encodeGpx.ts';
import { toSml } from '../../virtual/generator/encodeSml.ts';
import { createExportMenu } from './exportMenu.ts';

const services = await startServices();
afterAll(services.close);

let phone: TestPhone;
// The services must be connected again for each new phone. Alerts and shared files are read from
// this phone, so the tests can count them from zero.
beforeEach(() => {
  phone = installTestPhone();
  services.connect(phone);
});

const run = generateActivity('run', 1, { minutes: 5 });
const encode = (text: string) => new TextEncoder().encode(text);
/**
 * The same five-minute run in each format, keyed by file ending so that `openMenu` can pick the
 * bytes to write.
 */
const sources = { fit: toFit(run), sml: encode(toSml(run)), gpx: encode(toGpx(run)) };

/**
 * With null, no file is written and the menu's `source` callback returns null, as for an activity
 * without a source file.
 */
async function openMenu(ending: keyof typeof sources | null) {
  const source = ending && `${phone.files.documents}/activities/1.${ending}`;
  if (source) await phone.files.writeBytes(source, sources[ending]);
  const activity = {
    id: '1',
    gpx_path: `${phone.files.documents}/activities/1.gpx`,
    date: '',
    activity_type: 'Running',
    distance_m: 1000,
    duration_s: 300,
    d_plus: 0,
  };
  const menu = createExportMenu(
    activity,
    () => source,
    () => {},
    () => {},
  );
  // Besides opening the menu, this starts the lookup of the Runalyze key, which is still running
  // when `openMenu` returns.
  menu.toggle();
  return menu;
}

test('users with a key can send an activity to Runalyze', async () => {
  const menu = await openMenu('fit');
  // Polls because `toggle` doesn't wait for the key.
  await expect.poll(() => menu.get().hasRunalyze).toBe(false);
  await saveRunalyzeApiKey('key');
  // The key is read only when the menu is toggled, so one saved meanwhile shows up after closing
  // and opening again.
  menu.close();
  menu.toggle();
  await expect.poll(() => menu.get().hasRunalyze).toBe(true);
  await menu.uploadToRunalyze();
  expect(phone.dialogs.alerts.at(-1)?.message).toBe('Activity sent to Runalyze!');
  expect(menu.get()).toMatchObject({ isOpen: false, isUploading: false });
});

test.each([
  ['fit', 'application/octet-stream'],
  ['sml', 'application/xml'],
  ['gpx', 'application/gpx+xml'],
] as const)('an activity kept as %s is shared as it is, and as GPX', async (ending, mimeType) => {
  const menu = await openMenu(ending);
  await menu.shareSource();
  await menu.shareGpx();
  await menu.saveGpx();
  // Three actions ran, but only two share. The third saves, and accounts for the single alert
  // below.
  const [asIs, gpx] = phone.fileDialogs.shared;
  expect(asIs).toEqual({ fileName: `1.${ending}`, mimeType, bytes: sources[ending] });
  expect(gpx).toMatchObject({ fileName: '1.gpx', mimeType: 'application/gpx+xml' });
  // Five minutes are 300 seconds, so 250 leaves room for some missing points but not for a track
  // that was cut short.
  expect(gpxToPoints(new TextDecoder().decode(gpx?.bytes)).length).toBeGreaterThan(250);
  expect(phone.dialogs.alerts.map(({ message }) => message)).toEqual(['File saved to Downloads:\n1.gpx']);
});

test('the menu says that an activity has no source file', async () => {
  const menu = await openMenu(null);
  // Both actions stop before they touch a service or a file, so each adds the same alert.
  await menu.sendToRanking();
  await menu.saveSource();
  expect(phone.dialogs.alerts.map(({ title }) => title)).toEqual([
    'File of the activity',
    'File of the activity',
  ]);
  expect(menu.get().isOpen).toBe(false);
});

test('a session is sent to the ranking with the chosen type of board', async () => {
  const menu = await openMenu('fit');
  await menu.sendToRanking();
  expect(phone.dialogs.alerts.at(-1)?.message).toMatch(/^Sign in to basedevitesse first/);

  await bdvLogin('camille', 'pw');
  menu.toggle();
  // Not awaited yet: the menu is closed while the account and the boards are still loading. When
  // they arrive, `choice` must stay null, or the sheet would open again by itself.
  const asking = menu.sendToRanking();
  menu.close();
  await asking;
  expect(menu.get()).toMatchObject({ choice: null, rankingBusy: false });

  menu.toggle();
  await menu.sendToRanking();
  // `sendToBdv` needs the `choice` that `sendToRanking` has just stored; without it, it would
  // return without sending.
  const [support] = menu.get().choice?.supports ?? [];
  await menu.sendToBdv(support!.id);
  expect(phone.dialogs.alerts.at(-1)?.message).toMatch(/^The activity was sent/);
  expect(menu.get()).toMatchObject({ isOpen: false, choice: null, rankingBusy: false });
});
