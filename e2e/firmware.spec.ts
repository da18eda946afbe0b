import type { Page } from '@playwright/test';
import { expect, test } from './app.ts';
import { deskStatus, onDesk } from './desk.ts';
import { openScreen } from './steps.ts';

const WATCH = 'Ambit3 Peak';
const NEW = 'Firmware 2.5.18, battery 76 %';

/** Presses a button, confirms it, and reads what comes of it. */
async function flash(page: Page, button: string, confirm: string): Promise<void> {
  await page.getByRole('button', { name: button }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: confirm }).click();
}

async function closeAlert(page: Page, text: string): Promise<void> {
  const alert = page.getByRole('alertdialog');
  await expect(alert).toContainText(text);
  await alert.getByRole('button', { name: 'OK' }).click();
}

test('a watch is tried out, flashed, and flashed again after its cable was pulled in the middle', async ({
  page,
}) => {
  await page.goto('/');
  await onDesk(page, WATCH, 'plug');
  await openScreen(page, 'Firmware');
  await expect(page.getByText('2.5.18 (Release)')).toBeVisible();

  await flash(page, 'Stream only (safe, recoverable)', 'Stream');
  await closeAlert(page, 'Stream complete');
  expect(await deskStatus(page, WATCH)).toContain('In its bootloader');

  await flash(page, 'Flash 2.5.18 (commit)', 'Flash now');
  await onDesk(page, WATCH, 'unplug', 'write: 40 %');
  await closeAlert(page, 'The cable was pulled out');
  expect(await deskStatus(page, WATCH)).not.toContain(NEW);

  await onDesk(page, WATCH, 'plug');
  await page.getByRole('button', { name: 'Detect & check' }).click();
  await flash(page, 'Flash 2.5.18 (commit)', 'Flash now');
  await closeAlert(page, 'Flash complete');
  expect(await deskStatus(page, WATCH)).toContain(NEW);
  await page.getByRole('button', { name: 'Detect & check' }).click();
  await expect(page.getByText(/^Already on the latest firmware/)).toBeVisible();
});

test('a first-generation watch is finished after a test run, and nobody leaves meanwhile unasked', async ({
  page,
}) => {
  const first = 'Ambit 2';
  await page.goto('/');
  await onDesk(page, first, 'plug');
  await openScreen(page, 'Firmware');
  await flash(page, 'Stream only (safe, recoverable)', 'Stream');
  await closeAlert(page, 'Stream complete');

  await page.goto('/');
  await openScreen(page, 'Firmware');
  await flash(page, 'Flash 2.1.0 (commit)', 'Flash now');
  await expect(page.getByText(/^write: /)).toBeVisible();
  const asked = page.waitForEvent('dialog');
  await page.evaluate(() => setTimeout(() => location.reload()));
  const question = await asked;
  expect(question.type()).toBe('beforeunload');
  await question.dismiss();
  await closeAlert(page, 'Flash complete');
  expect(await deskStatus(page, first)).toContain('Firmware 2.1.0, battery 76 %');
});
