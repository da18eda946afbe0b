import type { Page } from '@playwright/test';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { generateBrevet } from '../src/virtual/generator/brevet.ts';
import { toGpx } from '../src/virtual/generator/encodeGpx.ts';
import { expect, test } from './app.ts';
import { importFile, openScreen, pickFile } from './steps.ts';

const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).first().click();

test('a three-day tour gets a forecast for each day, and can then be sent on', async ({ page, standIns }) => {
  await page.goto('/');
  await openScreen(page, 'Routes');
  const tour = generateBrevet(600).gpx;
  await pickFile(page, page.getByRole('button', { name: 'Choose a GPX file…' }), 'tour.gpx', tour);
  await press(page, 'Weather');
  await page.getByRole('textbox', { name: 'Start' }).fill('09:00');

  await press(page, 'More');
  await press(page, 'More');
  for (const day of [1, 2, 3]) await press(page, new RegExp(`^Day ${day}`));
  await expect(page.getByText(/^Day 3 · /)).toBeVisible();
  await expect(page.getByRole('button', { name: /^Day 3/ })).toHaveAttribute('aria-pressed', 'true');
  await expect(page.getByText('Sun & moon')).toBeVisible();
  const map = page.frameLocator('iframe[title="Map"]').last();
  await expect(map.locator('.wind').first()).toBeVisible();
  await expect(map.locator('.hour').first()).toHaveText('09:00');
  await press(page, 'Show twilight');
  await expect(page.getByText('Nautical dusk')).toBeVisible();

  standIns.fail('weather', 'busy');
  await press(page, 'Forecast');
  await expect(page.getByText(/^The weather service has had too many requests/)).toBeVisible();

  await press(page, 'Send to…');
  await expect(page.getByRole('button', { name: 'Close' })).toBeVisible();

  standIns.heal('weather');
  await press(page, 'Weather');
  await press(page, 'Forecast');
  await expect(page.getByText(/^Whole route · /)).toBeVisible();
});

test('the track of a recorded run gets a forecast for tomorrow, at the pace of that run', async ({
  page,
}) => {
  await page.goto('/');
  await importFile(page, 'run.gpx', toGpx(generateActivity('run', 3)));
  await page.goto('/');
  await openScreen(page, 'Activities');
  await page.getByRole('button', { name: /^Running, / }).click();
  await press(page, 'Export / Share');
  await press(page, /^Weather along this track/);
  await expect(page.getByRole('textbox', { name: 'Speed (km/h)' })).toHaveValue(/^1\d(\.\d)?$/);
  await page.getByRole('radio', { name: 'Tomorrow' }).click();
  await press(page, 'Forecast');
  await expect(page.getByText(/^Whole route · /)).toBeVisible();
  await expect(page.getByRole('img', { name: /^Temperature, rain and wind/ })).toBeVisible();
});
