import { mkdirSync, writeFileSync } from 'node:fs';
import { chromium } from '@playwright/test';
import { findBrowser } from '../scripts/browser.js';
import { expect, test } from './app.ts';
import { openScreen } from './steps.ts';

for (const [locale, settings] of [
  ['en-GB', 'Settings'],
  ['fr-FR', 'Paramètres'],
] as const) {
  test.describe(`on a phone in ${locale}`, () => {
    test.use({ locale });

    test('the app starts in the language of the phone', async ({ page }) => {
      const errors: string[] = [];
      page.on('pageerror', (error) => errors.push(error.message));
      await page.goto('/');
      await openScreen(page, settings);
      await expect(page.getByRole('heading', { name: settings, level: 1 })).toBeVisible();
      await expect(page.locator('html')).toHaveAttribute('lang', locale.slice(0, 2));
      expect(errors).toEqual([]);
    });
  });
}

test('a browser that keeps nothing for the page still shows the app', async ({ baseURL }, testInfo) => {
  const profile = testInfo.outputPath('profile');
  mkdirSync(`${profile}/Default`, { recursive: true });
  const BLOCKED = 2;
  const choices = { profile: { default_content_setting_values: { cookies: BLOCKED } } };
  writeFileSync(`${profile}/Default/Preferences`, JSON.stringify(choices));
  const browser = await chromium.launchPersistentContext(profile, {
    executablePath: findBrowser() ?? undefined,
    locale: 'en-GB',
  });
  const page = await browser.newPage();
  await page.goto(baseURL!);
  await page.getByRole('alertdialog', { name: 'Nothing is kept here' }).getByRole('button').click();
  await openScreen(page, 'Activities');
  await expect(page.getByText('Nothing to sync.')).toBeVisible();
  await browser.close();
});
