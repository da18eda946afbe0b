/*
 * Checks what the service worker and the server do together: starting offline, surviving a new
 * build, letting a user in by key and being installable. Some tests start their own server on a
 * free port, so that they can change its files or its access key without touching the one that the
 * others use. Steps that rely on the worker first wait until it is active or controls the page.
 */
import { cpSync, readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { outFolder } from '../scripts/build.js';
import { startServer } from '../server/server.js';
import { readSettings } from '../server/settings.js';
import { expect, test } from './app.ts';
import { importFile, openScreen } from './steps.ts';

test.use({ serviceWorkers: 'allow' });

/**
 * Sixty points, one minute and 0.001 degrees of latitude apart, from 10:00 to 10:59. The padding
 * turns minute 7 into 07, as the time format requires.
 */
const gpx = `<gpx version="1.1"><trk><name>Running</name><trkseg>${Array.from(
  { length: 60 },
  (_, minute) =>
    `<trkpt lat="${48 + minute / 1000}" lon="2"><time>2026-05-01T10:${String(minute).padStart(2, '0')}:00Z</time></trkpt>`,
).join('')}</trkseg></trk></gpx>`;

test('once opened, the app starts without a network and shows its activities', async ({ page, context }) => {
  await page.goto('/');
  await importFile(page, 'run.gpx', gpx);
  // Going offline before the worker is active could leave nothing to answer the next page load.
  await page.evaluate(() => navigator.serviceWorker.ready);
  await context.setOffline(true);
  await page.goto('/');
  await openScreen(page, 'Activities');
  await expect(page.getByText('Running').last()).toBeVisible();
});

test('an open app continues with its own files when a new build arrives', async ({
  page,
  standIns,
}, testInfo) => {
  const folder = testInfo.outputPath('app');
  // The new build is made in a copy, because other tests use the original folder.
  cpSync(outFolder, folder, { recursive: true });
  const server = await startServer({ folder, port: 0, settings: readSettings(standIns.environment) });
  await page.goto(server.address);
  await page.waitForFunction(() => navigator.serviceWorker.controller);

  const screen = readdirSync(`${folder}/assets`).find((name) => /^LogListScreen-.+\.js$/.test(name))!;
  // The open page still asks for the old name, which the server no longer has. The screen must not
  // have been opened before this point.
  renameSync(`${folder}/assets/${screen}`, `${folder}/assets/new.js`);
  const worker = readFileSync(`${folder}/sw.js`, 'utf8').replace(screen, 'new.js');
  // The browser installs a worker again only if its script has changed.
  writeFileSync(`${folder}/sw.js`, worker.replace('"version":"', '"version":"new-'));
  // Otherwise the old screen could come from the browser's cache and hide a missing copy.
  await (await page.context().newCDPSession(page)).send('Network.clearBrowserCache');
  await page.evaluate(async () => {
    const { serviceWorker } = navigator;
    // Listens before the update starts, so that the event can't be missed.
    const changed = new Promise((resolve) => serviceWorker.addEventListener('controllerchange', resolve));
    await (await serviceWorker.ready).update();
    await changed;
  });
  await openScreen(page, 'Activities');
  await expect(page.getByText('No activities yet')).toBeVisible();
  await server.close();
});

test('the address with the key still works on a phone that has stored the app', async ({
  page,
  standIns,
}) => {
  const settings = readSettings({ ...standIns.environment, ACCESS_KEY: 'let-me-in' });
  const server = await startServer({ folder: outFolder, port: 0, settings });
  await page.goto(server.address);
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  // The worker controls the page by now. If it answered this from its store, the server couldn't
  // set the cookie.
  await page.goto(`${server.address}/?access=let-me-in`);
  expect(await page.context().cookies()).toMatchObject([{ name: 'access', value: 'let-me-in' }]);
  await server.close();
});

test('on a phone without an address line, the key can be entered in a field', async ({ page, standIns }) => {
  // In addresses, a plus can stand for a space, so a key with both shows whether it is encoded
  // correctly.
  const settings = readSettings({ ...standIns.environment, ACCESS_KEY: 'let me+in' });
  const server = await startServer({ folder: outFolder, port: 0, settings });
  // Makes the request look like one from another device.
  await page.setExtraHTTPHeaders({ 'X-Forwarded-For': '192.168.1.7' });
  await page.goto(server.address);
  const field = page.getByRole('textbox', { name: 'Key or address' });
  const enter = async (text: string) => {
    await field.fill(text);
    await field.press('Enter');
  };
  // The beginning of the right key mustn't be enough.
  await enter('let me');
  await expect(page.getByText('This isn’t the right key.')).toBeVisible();
  await enter('let me+in');
  await expect(field).toBeHidden();
  await expect(page.getByText(/^Wind /)).toBeVisible();
  await server.close();
});

test('the page can be installed on a phone', async ({ page, request }) => {
  await page.goto('/');
  const manifest = await page.locator('link[rel=manifest]').getAttribute('href');
  const { icons, display, start_url } = await (await request.get(manifest!)).json();
  expect({ display, start_url }).toEqual({ display: 'standalone', start_url: '/' });
  for (const { src } of icons) expect((await request.get(src)).headers()['content-type']).toBe('image/png');
});
