import { expect, test } from './app.ts';
import { onDesk } from './desk.ts';

test('a watch on the cable gives its activities, also when the cable is pulled in the middle', async ({
  page,
}) => {
  await page.goto('/');
  await onDesk(page, 'Ambit3 Peak', 'plug');
  await expect(page.getByRole('heading', { name: 'Suunto Ambit3 Peak' })).toBeVisible();
  await expect(page.getByRole('status').getByText('Reading activities…')).toBeVisible();
  await onDesk(page, 'Ambit3 Peak', 'unplug');
  await onDesk(page, 'Ambit3 Peak', 'plug');

  await expect(page.getByRole('button', { name: 'SYNCED, 8/8' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Time synced' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'GPS data up to date' })).toBeVisible();
  await expect(page.getByRole('status').getByText('8 new activities')).toBeVisible();
  await expect(page.getByRole('button', { name: /^This year.* 8 Activities/ })).toBeVisible();
});

test('"Sync now" on a watch brings its new activity over Bluetooth', async ({ page }) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Pair via Bluetooth' }).click();
  await page.getByRole('menuitem', { name: 'Suunto watch' }).click();
  await onDesk(page, 'Ambit3 Sport', 'offer');
  await expect(page.getByText('via Bluetooth', { exact: true })).toBeVisible();
  await expect(page.getByRole('button', { name: 'GPS data up to date' })).toBeVisible();

  await onDesk(page, 'Ambit3 Sport', 'leave');
  await expect(page.getByText('The Bluetooth link to the watch was lost.')).toBeVisible();
  await onDesk(page, 'Ambit3 Sport', 'record-run');
  await onDesk(page, 'Ambit3 Sport', 'sync');
  await expect(page.getByRole('status').getByText('1 new activity')).toBeVisible();
});

test('the weather card tells the weather, or why there is none', async ({ page, standIns }) => {
  await page.goto('/');
  await expect(page.getByText(/^Wind /)).toBeVisible();
  standIns.fail('weather', 'down');
  await page.reload();
  await expect(page.getByText('The weather service has no forecast right now.')).toBeVisible();
});

test('the picture on Home fills its place, also once the phone was turned', async ({ page }) => {
  /** How far it stays behind the place's lower edge, which the app's name stands on. */
  const gap = () =>
    page
      .getByRole('heading', { level: 2, name: 'dravik' })
      .locator('xpath=../..')
      .evaluate((place) => {
        const bottom = (part: Element | null) => part?.getBoundingClientRect().bottom ?? 0;
        return Math.max(0, Math.round(bottom(place) - bottom(place.firstElementChild)));
      });
  await page.setViewportSize({ width: 915, height: 412 });
  await page.goto('/');
  await expect.poll(gap).toBe(0);
  await page.setViewportSize({ width: 412, height: 915 });
  await expect(page.getByRole('main')).toHaveCSS('width', '412px');
  await expect.poll(gap).toBe(0);
});
