import type { Page } from '@playwright/test';
import { expect, test } from './app.ts';
import { deskStatus, onDesk } from './desk.ts';
import { openScreen } from './steps.ts';

const WATCH = 'Ambit3 Peak';
const NEW = 'Firmware 2.5.18, battery 76%';

/** Presses a button and confirms it. */
async function flash(page: Page, button: string, confirm: string): Promise<void> {
  await page.getByRole('button', { name: button }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: confirm }).click();
}

async function closeAlert(page: Page, text: string): Promise<void> {
  const alert = page.getByRole('alertdialog');
  await expect(alert).toContainText(text);
  await alert.getByRole('button', { name: 'OK' }).click();
}

test('a watch passes the test run, loses its cable during the update, and is updated on the next try', async ({
  page,
}) => {
  await page.goto('/');
  await onDesk(page, WATCH, 'plug');
  await openScreen(page, 'Firmware');
  await expect(page.getByText('2.5.18', { exact: true })).toBeVisible();

  await flash(page, 'Try the transfer', 'Try');
  await closeAlert(page, 'The transfer works');
  expect(await deskStatus(page, WATCH)).toContain('In its bootloader');

  await flash(page, 'Install 2.5.18', 'Install');
  await onDesk(page, WATCH, 'unplug', 'Sending the firmware: 40 %');
  await closeAlert(page, 'The cable was pulled out');
  expect(await deskStatus(page, WATCH)).not.toContain(NEW);

  await onDesk(page, WATCH, 'plug');
  await page.getByRole('button', { name: 'Check again' }).click();
  await flash(page, 'Install 2.5.18', 'Install');
  await closeAlert(page, 'Firmware installed');
  expect(await deskStatus(page, WATCH)).toContain(NEW);
  await page.getByRole('button', { name: 'Check again' }).click();
  await expect(page.getByText('Your watch has the newest firmware.')).toBeVisible();
});

test('a first-generation watch is updated after a test run, and leaving the page during that needs a confirmation', async ({
  page,
}) => {
  const first = 'Ambit 2';
  await page.goto('/');
  await onDesk(page, first, 'plug');
  await openScreen(page, 'Firmware');
  await flash(page, 'Try the transfer', 'Try');
  await closeAlert(page, 'The transfer works');

  await page.goto('/');
  await openScreen(page, 'Firmware');
  await flash(page, 'Install 2.1.0', 'Install');
  const asked = page.waitForEvent('dialog');
  await page.waitForFunction(() => {
    const isSending = document.body.textContent.includes('Sending the firmware: ');
    if (isSending) setTimeout(() => location.reload());
    return isSending;
  });
  const question = await asked;
  expect(question.type()).toBe('beforeunload');
  await question.dismiss();
  await closeAlert(page, 'Firmware installed');
  expect(await deskStatus(page, first)).toContain('Firmware 2.1.0, battery 76%');
});
