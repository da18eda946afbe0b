/*
 * Checks how the app starts under different conditions: in two languages, in browsers that store
 * nothing, and from a device that needs an access key. The language tests use the ordinary page.
 * The others start their own server on the built app with changed settings, and have to close it
 * at the end.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { chromium } from '@playwright/test';
import { findBrowser } from '../scripts/browser.js';
import { outFolder } from '../scripts/build.js';
import { startServer } from '../server/server.js';
import { readSettings } from '../server/settings.js';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toPlainGpx } from '../src/virtual/generator/encodeGpx.ts';
import { expect, test } from './app.ts';
import { importFile, openScreen } from './steps.ts';

for (const [locale, settings] of [
  ['en-GB', 'Settings'],
  ['fr-FR', 'Paramètres'],
] as const) {
  test.describe(`on a phone in ${locale}`, () => {
    test.use({ locale });

    test('the app starts in the language of the phone', async ({ page }) => {
      const errors: string[] = [];
      // Collects uncaught errors of the page. The listener is added before `goto`, so that errors
      // during the start count too.
      page.on('pageerror', (error) => errors.push(error.message));
      await page.goto('/');
      await openScreen(page, settings);
      await expect(page.getByRole('heading', { name: settings, level: 1 })).toBeVisible();
      await expect(page.locator('html')).toHaveAttribute('lang', locale.slice(0, 2));
      expect(errors).toEqual([]);
    });
  });
}

const BLOCKED = 2;

// Browsers treat localhost as secure even over plain http, but not another host name. So the first
// case needs blocked cookies to lose its storage, and the second needs only the name.
for (const [why, cookies, host] of [
  ['is set to', BLOCKED, 'localhost'],
  ['loaded it over plain http', undefined, 'phone.test'],
] as const) {
  test(`a browser that stores nothing for the page because it ${why} still shows the app`, async ({
    standIns,
  }, testInfo) => {
    const settings = readSettings({ ...standIns.environment, HOST_NAMES: 'phone.test' });
    // Port 0 lets the system choose a free port, so the page must be opened with `server.address`.
    const server = await startServer({ folder: outFolder, port: 0, settings });
    const profile = testInfo.outputPath('profile');
    mkdirSync(`${profile}/Default`, { recursive: true });
    // `JSON.stringify` leaves out an undefined value, so in the second case the browser keeps its
    // default for cookies.
    const choices = { profile: { default_content_setting_values: { cookies } } };
    // The preferences must be in the profile before the launch, because the browser reads them
    // when it starts.
    writeFileSync(`${profile}/Default/Preferences`, JSON.stringify(choices));
    const browser = await chromium.launchPersistentContext(profile, {
      executablePath: findBrowser() ?? undefined,
      args: ['--host-resolver-rules=MAP phone.test 127.0.0.1'],
      locale: 'en-GB',
    });
    const page = await browser.newPage();
    await page.goto(server.address.replace('localhost', host));
    await page.getByRole('alertdialog', { name: 'Nothing is kept here' }).getByRole('button').click();
    // Importing must still work for as long as the page is open, even if nothing is kept.
    await importFile(page, 'hike.gpx', toPlainGpx(generateActivity('hike', 1, { minutes: 30 })));
    await browser.close();
    await server.close();
  });
}

test('a device that the server doesn’t know needs the key only once', async ({ page, context, standIns }) => {
  // The key contains characters with a special meaning in URLs, which must arrive unchanged.
  const settings = readSettings({ ...standIns.environment, ACCESS_KEY: 'a/b+c&d=' });
  const server = await startServer({ folder: outFolder, port: 0, settings });
  // The test runs on the server's own computer. This header makes the requests look forwarded from
  // another device.
  await context.setExtraHTTPHeaders({ 'X-Forwarded-For': '192.168.1.7' });
  await page.goto(server.address);
  const field = page.getByRole('textbox', { name: 'Key or address' });
  // The beginning of the right key isn't enough.
  await field.fill('a/b');
  await field.press('Enter');
  await expect(page.getByText('This isn’t the right key.')).toBeVisible();
  await field.fill('a/b+c&d=');
  await field.press('Enter');
  await expect(page.getByText(/^Wind /)).toBeVisible();
  await expect(field).toBeHidden();
  await server.close();
});
