/*
 * Looks for a heart-rate strap twice with the same button: first while nobody wears one, which
 * ends in a message, then after the desk has put one on. The readings must appear after the second
 * search, and disappear once the strap is forgotten.
 */
import { expect, test } from './app.ts';
import { onDesk } from './desk.ts';
import { openScreen } from './steps.ts';

test('a strap that somebody wears is found and read, and forgotten on request', async ({ page }) => {
  await page.goto('/');
  await openScreen(page, 'Smart Sensor');
  const scan = page.getByRole('button', { name: 'Find my strap' });
  await scan.click();
  const answer = page.getByRole('alertdialog');
  await expect(answer).toContainText('This browser can’t reach Bluetooth devices');
  await answer.getByRole('button', { name: 'OK' }).click();
  await onDesk(page, 'Smart Sensor', 'wear');
  await scan.click();
  await expect(page.getByText('84%')).toBeVisible();
  // The heart rate may vary, so only its form is checked.
  await expect(page.getByText(/^\d+ bpm$/)).toBeVisible();
  await expect(page.getByText('1642300187')).toBeVisible();
  await page.getByRole('button', { name: 'Forget this strap' }).click();
  await expect(page.getByText('84%')).toBeHidden();
});
