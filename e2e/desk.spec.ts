import { expect, test } from './app.ts';

test.use({ viewport: { width: 1280, height: 800 }, isMobile: false, hasTouch: false });

test('on the desk, a watch records an activity, is plugged in, and the app reads it', async ({ page }) => {
  await page.goto('/desk.html');
  const app = page.frameLocator('iframe');
  const watch = page.getByRole('article', { name: 'Ambit3 Peak' });
  await watch.getByRole('button', { name: 'Record' }).click();
  await page.getByRole('button', { name: 'Run', exact: true }).click();
  await expect(watch.getByText('9 activities')).toBeVisible();

  await watch.getByRole('button', { name: 'Plug in' }).click();
  await expect(app.getByRole('heading', { name: 'Suunto Ambit3 Peak' })).toBeVisible();
  await expect(app.getByRole('button', { name: 'SYNCED, 9/9' })).toBeVisible();

  // Changing the frame doesn't restart the app.
  await page.getByRole('radio', { name: 'Tablet' }).check({ force: true });
  await expect(app.getByRole('heading', { name: 'Suunto Ambit3 Peak' })).toBeVisible();
  await expect(watch.getByText('On the cable')).toBeVisible();
});
