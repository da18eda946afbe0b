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
