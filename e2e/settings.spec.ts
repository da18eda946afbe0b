/*
 * Changes settings by mouse and keyboard in one long test, then loads the start page again and
 * checks that everything was kept. The steps before that second load make the changes, and those
 * after it only open the screen and read. Most settings sit in sections that fold, so a section
 * must be open before its fields can be used, and whether it is open is itself one of the things
 * kept.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './app.ts';
import { openScreen } from './steps.ts';

/**
 * Without `exact`, a name would also match every longer button name that contains it.
 */
const section = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

test('choices in the settings survive a reload', async ({ page }) => {
  await page.goto('/');
  await openScreen(page, 'Settings');
  await expect(page.getByText('Sync between devices: no', { exact: true })).toBeVisible();
  await page.getByRole('radio', { name: 'Dark' }).click();
  await section(page, 'Maps').click();
  await page.getByRole('radio', { name: 'CyclOSM (cycling-focused)' }).click();
  await section(page, 'Weather').click();
  // Latitudes end at 90, so 91 must be refused with a message, which has to be closed before the
  // next attempt.
  await page.getByRole('textbox', { name: 'Latitude' }).fill('91');
  await page.getByRole('button', { name: 'Apply' }).click();
  await expect(page.getByRole('alertdialog')).toContainText('Enter a latitude');
  await page.getByRole('button', { name: 'OK' }).click();
  // A decimal comma is accepted: “47,5” is stored as 47.5, which the field shows after the reload.
  await page.getByRole('textbox', { name: 'Latitude' }).fill('47,5');
  await page.getByRole('textbox', { name: 'Longitude' }).fill('-2,75');
  await page.getByRole('button', { name: 'Apply' }).click();
  // This second press folds the section again, and the reload must keep it folded.
  await section(page, 'Weather').click();

  // It also works with the keyboard: the arrows move between choices, and Tab leaves them.
  await page.getByRole('radio', { name: 'Light' }).press('ArrowLeft');
  // Only the focus has moved. Dark must still be the checked choice at the end.
  await expect(page.getByRole('radio', { name: 'System' })).toBeFocused();
  await page.getByRole('radio', { name: 'Light' }).press('Tab');
  await expect(page.getByRole('switch', { name: 'Race plan' })).toBeFocused();
  await section(page, 'Testing mode').press('Enter');
  await page.getByRole('switch', { name: 'Testing mode' }).press('Space');
  await page.getByRole('button', { name: 'Another watch' }).press('Enter');
  await page.getByRole('radio', { name: 'Suunto Traverse Alpha' }).press('Space');
  await expect(page.getByText('On: Suunto Traverse Alpha').first()).toBeVisible();

  await page.goto('/');
  await expect(page.getByRole('heading', { name: 'Suunto Traverse Alpha' })).toBeVisible();
  await openScreen(page, 'Settings');
  await expect(page.getByRole('radio', { name: 'Dark' })).toBeChecked();
  await expect(page.getByRole('radio', { name: 'CyclOSM (cycling-focused)' })).toBeChecked();
  await expect(section(page, 'Testing mode')).toHaveAttribute('aria-expanded', 'true');
  await expect(section(page, 'Weather')).toHaveAttribute('aria-expanded', 'false');
  await section(page, 'Weather').click();
  await expect(page.getByRole('textbox', { name: 'Latitude' })).toHaveValue('47.5');
  await expect(page.getByRole('radio', { name: 'A fixed place' })).toBeChecked();
});
