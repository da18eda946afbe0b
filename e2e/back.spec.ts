import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toGpx } from '../src/virtual/generator/encodeGpx.ts';
import { expect, test } from './app.ts';
import { openScreen, putStrayTracks } from './steps.ts';

test('Back first closes whatever is open over a screen, then leaves one screen at a time', async ({
  page,
}) => {
  const heading = (name: string | RegExp) => page.getByRole('heading', { name, level: 1 }).last();
  const sheet = page.getByRole('dialog', { name: 'Export / Share' });
  const alert = page.getByRole('alertdialog', { name: 'Strava' });
  const run = toGpx(generateActivity('run', 1, { startMs: Date.UTC(2026, 4, 1, 8), minutes: 20 }));
  await page.goto('/icon.svg');
  await putStrayTracks(page, [run]);
  // Browsers keep no more history entries than this.
  await page.evaluate(() => {
    for (let at = 0; at < 60; at++) history.pushState(null, '');
  });
  await page.goto('/');
  await openScreen(page, 'Activities');
  await page.getByRole('button', { name: /^Running, / }).click();
  const share = page.getByRole('button', { name: 'Export / Share' });

  await share.click();
  await page.goBack();
  await expect(sheet).toBeHidden();
  await share.click();
  await sheet.getByRole('button', { name: /Strava/ }).click();
  await page.goBack();
  await expect(alert).toBeHidden();
  await expect(heading(/^Running/)).toBeVisible();

  await share.click();
  await sheet.getByRole('button', { name: /Strava/ }).click();
  await alert.getByRole('button', { name: 'Settings' }).click();
  await expect(heading('Settings')).toBeVisible();
  await page.goBack();
  await expect(heading(/^Running/)).toBeVisible();
  await share.click();
  await page.keyboard.press('Escape');
  await expect(sheet).toBeHidden();
  // In a hurry, a second tap mustn't leave the next screen as well.
  await page.getByRole('link', { name: /back$/ }).dblclick();
  await expect(heading('Activities')).toBeVisible();
  await page.reload();
  await expect(heading('Activities')).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('button', { name: 'Menu' })).toBeVisible();
  await expect(page).toHaveURL(/\/$/);
});
