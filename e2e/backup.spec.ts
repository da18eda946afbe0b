import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { expect, test } from './app.ts';
import { onDesk } from './desk.ts';
import { downloaded, openScreen, pickFile } from './steps.ts';

/** Backups can only be opened from the settings. */
async function openBackup(page: Page, watch: string): Promise<void> {
  await page.goto('/');
  await onDesk(page, watch, 'plug');
  await expect(page.getByRole('heading', { name: `Suunto ${watch}` })).toBeVisible();
  await openScreen(page, 'Settings');
  await page.getByRole('button', { name: 'Open backup & restore…' }).click();
}

test('a library that the browser has cleared is restored from a backup, with its settings', async ({
  page,
}) => {
  // Playwright can't answer the dialog that asks where to save. Without that dialog, the file goes to Downloads.
  await page.addInitScript(() => Reflect.deleteProperty(window, 'showSaveFilePicker'));
  await page.goto('/');
  await onDesk(page, 'Ambit3 Peak', 'plug');
  await expect(page.getByRole('button', { name: 'SYNCED, 8/8' })).toBeVisible();
  await openScreen(page, 'Settings');
  await page.getByRole('radio', { name: 'Dark' }).click();
  await page.getByRole('button', { name: 'Open backup & restore…' }).click();
  // A large backup takes a while, after which the browser may need another touch before it allows a download.
  await page.evaluate(() =>
    Object.defineProperty(navigator, 'userActivation', { value: { isActive: false } }),
  );
  await page.getByRole('button', { name: 'Save everything to a file' }).click();
  const download = page.waitForEvent('download');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Save' }).click();
  const backup = await readFile(await (await download).path());
  await expect(page.getByText('Saved 8 activities, 0 pieces of gear, 24 files.')).toBeVisible();

  const devTools = await page.context().newCDPSession(page);
  const { origin } = new URL(page.url());
  await page.goto('about:blank');
  // Clears the storage like a browser that needs space, which keeps the cookies.
  await devTools.send('Storage.clearDataForOrigin', { origin, storageTypes: 'file_systems,indexeddb' });
  await page.goto('/');
  await expect(page.getByText('Your library is no longer here')).toBeVisible();
  await page.getByRole('button', { name: 'Restore a backup' }).click();
  await pickFile(page, page.getByRole('button', { name: 'Restore from a file' }), 'a.talvordata', backup);
  await page.getByRole('alertdialog').getByRole('button', { name: 'Restore' }).click();
  await expect(page.getByRole('alertdialog')).toContainText(
    'Restored 8 activities, 0 pieces of gear, 24 files.',
  );
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  const title = page.getByRole('heading', { level: 1 });
  await expect(title).toBeFocused();
  await expect(title).toHaveCSS('outline-width', '0px');
  await expect(page.locator('html')).toHaveCSS('color-scheme', 'dark');
  await page.getByRole('link', { name: 'Go back' }).click();
  await expect(page.getByText('Your library is no longer here')).toBeHidden();
  await expect(page.getByRole('button', { name: /^Last Activity Open/ })).toBeVisible();
});

for (const [watch, file, held] of [
  ['Ambit 2', /^\d+_legacy-routes\.bin$/, '1 route and 1 POI'],
  ['Ambit3 Peak', /^\d+_routes\.bin$/, '1 route and 2 POIs'],
] as const) {
  test(`an ${watch} has its routes and POIs backed up and restored`, async ({ page }) => {
    await openBackup(page, watch);
    await page.getByRole('button', { name: 'Create backup now' }).click();
    await expect(page.getByText('routes + POIs')).toBeVisible();
    const shared = await downloaded(page, page.getByRole('button', { name: /^Share / }));
    expect(shared.name).toMatch(file);
    await page.getByRole('button', { name: /^Restore \d/ }).click();
    await page.getByRole('alertdialog').getByRole('button', { name: 'Restore' }).click();
    await expect(page.getByRole('alertdialog')).toContainText(`Restored: ${held} written back`);
  });
}

test('the travels of a Dedozev can be exported', async ({ page }) => {
  await openBackup(page, 'Dedozev');
  await page.getByRole('button', { name: 'Create backup now' }).click();
  await expect(page.getByRole('alertdialog')).toContainText(/Saved: history, \d+ GPS points\./);
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  const track = await downloaded(page, page.getByRole('button', { name: /^GPS track / }));
  expect(track.text).toContain('<trkpt');
});
