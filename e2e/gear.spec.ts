import type { Page } from '@playwright/test';
import { extractGpxMetadata } from '../src/library/formats/activityGpx.ts';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toPlainGpx } from '../src/virtual/generator/encodeGpx.ts';
import { expect, test } from './app.ts';
import { importFile, openScreen } from './steps.ts';

const ride = (day: number) =>
  toPlainGpx(generateActivity('ride', 1, { startMs: Date.UTC(2026, 5, day, 8), minutes: 60 }));

const answer = async (page: Page, field: string, text: string) => {
  await page.getByRole('textbox', { name: field }).fill(text);
  await page.getByRole('button', { name: 'OK' }).click();
};

test('a bike wears out with each ride, and its reminder tells when', async ({ page }) => {
  const limitKm = extractGpxMetadata(ride(1)).distanceM / 1000 / 0.95;
  const bike = page.getByRole('group', { name: 'Gravel' });

  await page.goto('/');
  await openScreen(page, 'Gear');
  await expect(page.getByText('No gear yet. Sync or add one.')).toBeVisible();
  await page.getByRole('button', { name: '＋ Add bike' }).click();
  await answer(page, 'Add bike', 'Gravel');
  await bike.getByRole('button', { name: '＋ Add component' }).click();
  await answer(page, 'Add component', 'Chain');
  await expect(bike.getByText('• Chain')).toBeVisible();
  await bike.getByRole('button', { name: '＋ Add reminder' }).click();
  await page.getByRole('textbox', { name: 'Name' }).fill('Wax');
  await answer(page, 'Distance (km)', limitKm.toFixed(1).replace('.', ','));
  const reminder = `Wax · ${Math.round(Number(limitKm.toFixed(1)))} km`;
  await expect(bike.getByText(reminder, { exact: true })).toBeVisible();
  await page.getByRole('button', { name: /^Cycling/ }).click();
  await page.getByRole('checkbox', { name: 'Gravel' }).click();
  await page.getByRole('button', { name: 'OK' }).click();

  for (const [day, status] of [
    [1, 'Soon'],
    [2, 'Due'],
  ] as const) {
    await page.goto('/');
    await importFile(page, `${day}.gpx`, ride(day));
    await page.goto('/');
    await openScreen(page, 'Gear');
    await expect(bike.getByText(`${reminder} · ${status}`)).toBeVisible();
  }
  await bike.getByRole('button', { name: 'Snooze' }).click();
  await expect(bike.getByText(reminder, { exact: true })).toBeVisible();
  await bike.getByRole('button', { name: 'Retire' }).click();
  await expect(bike.getByText('Gravel · Retired')).toBeVisible();
});
