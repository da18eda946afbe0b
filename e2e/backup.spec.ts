import type { Page } from '@playwright/test';
import { expect, test } from './app.ts';
import { onDesk } from './desk.ts';
import { downloaded, openScreen } from './steps.ts';

/** By way of the settings, the only one that there is. */
async function openBackup(page: Page, watch: string): Promise<void> {
  await page.goto('/');
  await onDesk(page, watch, 'plug');
  await expect(page.getByRole('heading', { name: `Suunto ${watch}` })).toBeVisible();
  await openScreen(page, 'Settings');
  await page.getByRole('button', { name: 'Open backup & restore…' }).click();
}

test('a watch of the first generation gets its routes and places back', async ({ page }) => {
  await openBackup(page, 'Ambit 2');
  await page.getByRole('button', { name: 'Create backup now' }).click();
  await expect(page.getByText('routes + POIs')).toBeVisible();
  await page.getByRole('button', { name: /^Restore / }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Restore' }).click();
  await expect(page.getByRole('alertdialog')).toContainText('Restored: 1 route and 1 POI written back');
});

test('an Ambit3 gives its navigation as a file, and a Dedozev its travels', async ({ page }) => {
  await openBackup(page, 'Ambit3 Peak');
  await page.getByRole('button', { name: 'Create backup now' }).click();
  const shared = await downloaded(page, page.getByRole('button', { name: /^Share / }));
  expect(shared.name).toMatch(/^\d+_routes\.bin$/);
  await expect(page.getByRole('button', { name: /^Restore / })).toBeHidden();
  await onDesk(page, 'Ambit3 Peak', 'unplug');

  await openBackup(page, 'Dedozev');
  await page.getByRole('button', { name: 'Save archive' }).click();
  await expect(page.getByRole('alertdialog')).toContainText(/Archive saved: history, \d+ GPS points\./);
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  const track = await downloaded(page, page.getByRole('button', { name: /^GPS track / }));
  expect(track.text).toContain('<trkpt');
});
