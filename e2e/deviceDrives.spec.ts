import { mkdir } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { bytesToBase64 } from '../src/base/bytes.ts';
import { gridFile, profileFile } from '../src/virtual/bike/brytonFiles.ts';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toFit } from '../src/virtual/generator/encodeFit.ts';
import { toPlainGpx } from '../src/virtual/generator/encodeGpx.ts';
import { expect, test } from './app.ts';
import { openScreen, pickFile } from './steps.ts';

type Files = Record<string, string | Uint8Array>;

/** Writes files to the private file system, with a folder for each drive. */
async function layFiles(page: Page, drives: Files[]) {
  const asBase64 = (content: string | Uint8Array) =>
    bytesToBase64(typeof content === 'string' ? new TextEncoder().encode(content) : content);
  const texts = drives.map((files) =>
    Object.fromEntries(Object.entries(files).map(([path, content]) => [path, asBase64(content)])),
  );
  await page.evaluate(async (drives) => {
    const root = await navigator.storage.getDirectory();
    for (const [at, files] of drives.entries()) {
      for (const [path, content] of Object.entries(files)) {
        let folder = await root.getDirectoryHandle(`drive ${at}`, { create: true });
        const names = path.split('/');
        const name = names.pop() ?? '';
        for (const each of names) folder = await folder.getDirectoryHandle(each, { create: true });
        const stream = await (await folder.getFileHandle(name, { create: true })).createWritable();
        await stream.write(Uint8Array.from(atob(content), (char) => char.charCodeAt(0)));
        await stream.close();
      }
    }
  }, texts);
}

/** Each time the user picks a drive, the picker returns the next of these folders. */
async function pickDrives(page: Page, drives: Files[]) {
  await page.goto('/icon.svg');
  await layFiles(page, drives);
  await page.addInitScript(() => {
    // Not every device knows the time.
    Object.defineProperty(File.prototype, 'lastModified', { value: 0 });
    let picked = 0;
    const pick = async () => (await navigator.storage.getDirectory()).getDirectoryHandle(`drive ${picked++}`);
    Object.assign(window, { showDirectoryPicker: pick });
  });
  await page.goto('/');
}

/**
 * The private file system accepts every file name, but real drives don't. This makes the picked folders reject the
 * names that a real folder rejects. The browser gives access to a real folder when one is dropped on the page.
 */
async function refuseAsRealDrives(page: Page, emptyFolder: string) {
  await page.evaluate(() => {
    const { getFileHandle } = FileSystemDirectoryHandle.prototype;
    addEventListener('dragover', (event) => event.preventDefault());
    addEventListener('drop', async (event) => {
      event.preventDefault();
      const item = event.dataTransfer!.items[0] as DataTransferItem & {
        getAsFileSystemHandle(): Promise<FileSystemDirectoryHandle>;
      };
      const real = await item.getAsFileSystemHandle();
      const root = await navigator.storage.getDirectory();
      FileSystemDirectoryHandle.prototype.getFileHandle = async function (name, options) {
        const isPicked = (await root.resolve(this).catch(() => null))?.[0]?.startsWith('drive ');
        if (isPicked) {
          await getFileHandle.call(real, name).catch((error) => {
            if (error.name === 'TypeError') throw error;
          });
        }
        return getFileHandle.call(this, name, options);
      };
      document.body.dataset.refuses = 'true';
    });
  });
  const browser = await page.context().newCDPSession(page);
  const data = { items: [], files: [emptyFolder], dragOperationsMask: 1 };
  // The browser ignores the drop while the page is still being laid out.
  await expect(async () => {
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
      await browser.send('Input.dispatchDragEvent', { type, x: 100, y: 100, data });
    }
    await expect(page.locator('body[data-refuses]')).toBeAttached({ timeout: 500 });
  }).toPass();
}

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();

const garminDevice = (model: string, files: Files): Files => ({
  'Garmin/GarminDevice.xml': `<?xml version="1.0"?><Device xmlns="http://www.garmin.com/xmlschemas/GarminDevice/v2"><Model><PartNumber>006-B2605-00</PartNumber><SoftwareVersion>290</SoftwareVersion><Description>${model}</Description></Model></Device>`,
  ...files,
});

test('the app reads the recordings on the drives of Garmin handhelds, and reopens them with one tap', async ({
  page,
}) => {
  const outing = (sport: 'hike' | 'ride', day: number) =>
    generateActivity(sport, day, { startMs: Date.UTC(2026, 4, day, 8), minutes: 30 });
  const track = (day: number) =>
    toPlainGpx(outing('hike', day)).replace('creator="Handheld"', 'creator="eTrex 32x"');
  await pickDrives(page, [
    garminDevice('eTrex 32x', {
      'Garmin/GPX/Archive/2026-05-01 Auto.gpx': track(1),
      'Garmin/GPX/Current/Current.gpx': track(2),
      'Garmin/GPX/Saved.gpx': track(2),
      'Garmin/GPX/Planned.gpx': toPlainGpx(outing('hike', 3)),
    }),
    { 'photo.jpg': 'x' },
    garminDevice('GPSMAP 66s', { 'Garmin/Activities/2026-05-04.fit': toFit(outing('ride', 4)) }),
  ]);
  await press(page, 'Open a plugged-in device');
  await expect(page.getByRole('heading', { name: 'eTrex 32x' })).toBeVisible();
  await expect(page.getByText(/2\.90$/)).toBeVisible();
  await expect(page.getByRole('status').getByText('2 new activities')).toBeVisible();
  await press(page, 'Open its memory card');
  await expect(page.getByRole('button', { name: 'Open its memory card' })).toBeHidden();
  await press(page, 'Open another plugged-in device');
  await expect(page.getByRole('heading', { name: 'GPSMAP 66s' })).toBeVisible();
  await expect(page.getByRole('status').getByText('1 new activity')).toBeVisible();

  await page.reload();
  await press(page, 'Open a plugged-in device');
  await expect(page.getByRole('heading', { name: 'eTrex 32x' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Open its memory card' })).toBeHidden();
  const unplug = (drive: string) =>
    page.evaluate(
      async (name) => (await navigator.storage.getDirectory()).removeEntry(name, { recursive: true }),
      drive,
    );
  await unplug('drive 0');
  await expect(page.getByRole('heading', { name: 'eTrex 32x' })).toBeHidden();
  await expect(page.getByRole('heading', { name: 'GPSMAP 66s' })).toBeVisible();
  // Another device now has the place of the first one.
  await layFiles(page, [{}, {}, garminDevice('Montana 700', {})]);
  await expect(page.getByRole('heading', { name: 'Montana 700' })).toBeVisible();
  await unplug('drive 2');
  await expect(page.getByRole('button', { name: 'Open a plugged-in device' })).toBeVisible();
});

test("an Aero 60's profile is read from its drive and changed, also with a handheld connected", async ({
  page,
}) => {
  await pickDrives(page, [
    { 'notes.txt': 'x' },
    { 'System/Profile.bin': profileFile(), 'System/Grid.ini': gridFile(), 'System/Plan/Cycling/x': '' },
    garminDevice('eTrex 32x', {}),
  ]);
  await press(page, 'Open a plugged-in device');
  await expect(page.getByRole('alertdialog')).toContainText('This folder isn’t the drive');
  await page.getByRole('alertdialog').getByRole('button').click();
  await press(page, 'Open a plugged-in device');
  await expect(page.getByRole('heading', { name: 'Bryton Aero 60' })).toBeVisible();
  await press(page, 'Open another plugged-in device');
  await expect(page.getByRole('heading', { name: 'eTrex 32x' })).toBeVisible();
  await openScreen(page, 'Bryton settings');
  const screen = page.getByRole('group', { name: 'Data 3' });
  await screen.getByRole('switch', { name: 'Show Data 3' }).click();
  await press(page, 'Save to Bryton');
  await expect(page.getByText(/^Saved to the Bryton ✓ .* Eject its drive/)).toBeVisible();
  const size = await page.evaluate(async () => {
    const drive = await (await navigator.storage.getDirectory()).getDirectoryHandle('drive 1');
    const grid = await (await drive.getDirectoryHandle('System')).getFileHandle('Grid.ini');
    return (await grid.getFile()).size;
  });
  expect(size).toBe(gridFile().length);
});

test('a route with any name can be copied to a memory card, and the app asks to eject the drive', async ({
  page,
}, testInfo) => {
  await pickDrives(page, [garminDevice('eTrex 32x', {}), { 'photo.jpg': 'x' }]);
  await mkdir(testInfo.outputPath('real'), { recursive: true });
  await refuseAsRealDrives(page, testInfo.outputPath('real'));
  await press(page, 'Open a plugged-in device');
  await press(page, 'Open its memory card');
  await openScreen(page, 'Routes');
  const route = toPlainGpx(generateActivity('ride', 1, { startMs: Date.UTC(2026, 4, 1, 8), minutes: 30 }));
  for (const [name, kept] of [
    ['🚴‍♂️ Sunday', '🚴♂️ Sunday'],
    ['~Col\u00adde\u200fla Croix', 'Coldela Croix'],
    ['nul', 'nul_'],
  ]) {
    await pickFile(page, page.getByRole('button', { name: 'Choose a GPX file' }), `${name}.gpx`, route);
    const message = page.getByText(`File sent to the memory card. (${kept}.gpx) Eject its drive`);
    await expect(message).toBeVisible();
  }
});
