/*
 * Analyses generated windsurfing activities in the app and checks the speeds it shows. The first
 * test imports a file, lowers the speed ceiling, and follows the resulting picture both to the
 * downloads and to a replaced share function. The second reads the activity from the connected
 * training log while the answers are slowed down.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toFit } from '../src/virtual/generator/encodeFit.ts';
import { expect, test } from './app.ts';
import { connectIntervals, glimpse, importFile, openScreen } from './steps.ts';

/** Replaces the system's share sheet. Returns a list of the names of all shared files. */
const watchShares = async (page: Page) => {
  // The caller gets this array while it is still empty. Later shares are added to the same array,
  // so it can be polled.
  const shared: string[] = [];
  await page.exposeFunction('noteShare', (name: string) => shared.push(name));
  // This runs in each newly loaded document before the page's own scripts, so it has to be
  // registered before the first `goto`.
  await page.addInitScript(() => {
    const { noteShare } = window as unknown as { noteShare(name: string): void };
    const share = async ({ files = [] }: ShareData) => {
      for (const { name } of files) noteShare(name);
    };
    // With `canShare` answering true for everything, the app can't rule out sharing because of the
    // browser.
    Object.assign(navigator, { canShare: () => true, share });
  });
  return shared;
};

test('the speeds of a windsurfing activity are calculated with another ceiling and shared as a picture', async ({
  page,
}) => {
  const shared = await watchShares(page);
  await page.goto('/');
  await importFile(page, 'surf.fit', toFit(generateActivity('windsurf', 1)));
  // The import ends in the settings, but `openScreen` needs the menu of the start screen.
  await page.goto('/');
  await openScreen(page, 'Activities');
  await page.getByRole('button', { name: /^Windsurfing, / }).click();

  const compute = page.getByRole('button', { name: 'Analyse the speeds' });
  const vmax = page.getByText(/^\d+\.\d\d kts$/).first();
  await compute.click();
  await expect(vmax).toHaveText('26.70 kts');

  await page.getByRole('button', { name: 'Options' }).click();
  const ceiling = page.getByLabel('Ceiling in knots');
  await ceiling.fill('24,5');
  await ceiling.press('Enter');
  await compute.click();
  await expect(page.getByText(/^Wind: .* · ceiling 24\.5 kts$/)).toBeVisible();
  // The ceiling limits the result: the 26.70 kts found before are above 24.5, so the top speed is
  // now exactly 24.50.
  await expect(vmax).toHaveText('24.50 kts');

  // Both waits start before the press, or a quick download or message could be missed.
  const download = page.waitForEvent('download');
  const message = glimpse(page, /Picture saved to Downloads: \w+\.png/);
  await page.getByRole('button', { name: 'Share as a picture' }).click();
  const picture = await download;
  const name = picture.suggestedFilename();
  expect(name).toMatch(/^dravik_speed_20261113_\d{4}\.png$/);
  const png = await readFile(await picture.path());
  // A PNG starts with one byte that isn't text, followed by these three letters.
  expect(png.toString('latin1', 1, 4)).toBe('PNG');
  // The width follows 8 bytes of signature, 4 of chunk length and 4 of chunk type, so it is at
  // offset 16.
  expect(png.readUInt32BE(16)).toBe(1080);
  expect(await message).toBe(`Picture saved to Downloads: ${name}`);
  await expect.poll(() => shared).toEqual([name]);
});

test('requested speeds are shown even if the activity’s own file arrives in the meantime', async ({
  page,
  standIns,
}) => {
  await page.goto('/');
  await connectIntervals(page);
  // This appears once the whole training log is read.
  await expect(page.getByRole('button', { name: /^Last Activity Open/ })).toBeVisible();
  await openScreen(page, 'Activities');
  // The delays start only now, so that they don't hold up the connection and the reading of the
  // log above.
  standIns.fail('intervals', 'slow', { ms: 3000 });
  standIns.fail('weather', 'slow', { ms: 4500 });
  await page.getByRole('button', { name: /^Windsurfing, / }).click();
  await page.getByRole('button', { name: 'Analyse the speeds' }).click();
  await expect(page.getByText(/^\d+\.\d\d kts$/).first()).toBeVisible();
});
