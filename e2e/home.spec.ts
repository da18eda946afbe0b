/*
 * Drives the home screen from start to finish: a virtual watch synced by cable and by Bluetooth,
 * an imported file, the weather card and the picture. `onDesk` acts on the watch beside the app,
 * while the checks look at what the page then shows. Waiting for a visible text between two
 * actions keeps them in order, since the page reacts in its own time.
 */
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toPlainGpx } from '../src/virtual/generator/encodeGpx.ts';
import { expect, test } from './app.ts';
import { onDesk } from './desk.ts';
import { pickFile } from './steps.ts';

test('a watch on the cable delivers its activities, even if the cable is pulled in the middle', async ({
  page,
}) => {
  await page.goto('/');
  await onDesk(page, 'Ambit3 Peak', 'plug');
  await onDesk(page, 'Ambit3 Peak', 'unplug', 'Reading activities…');
  await onDesk(page, 'Ambit3 Peak', 'plug');

  await expect(page.getByRole('heading', { name: 'Suunto Ambit3 Peak' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'SYNCED, 8/8' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Time synced' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'GPS data up to date' })).toBeVisible();
  await expect(page.getByRole('status').getByText('8 new activities')).toBeVisible();
  await expect(page.getByRole('button', { name: /^Last Activity Open/ })).toBeVisible();
});

test('"Sync now" on a watch brings its new activity over Bluetooth', async ({ page }) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Pair via Bluetooth' }).click();
  await page.getByRole('menuitem', { name: 'Suunto watch' }).click();
  await onDesk(page, 'Ambit3 Sport', 'offer');
  await expect(page.getByText('via Bluetooth', { exact: true })).toBeVisible();
  await expect(page.getByRole('button', { name: 'GPS data up to date' })).toBeVisible();

  await onDesk(page, 'Ambit3 Sport', 'leave');
  // Waits until the page has noticed the loss, so that the sync below has to set up a new link.
  await expect(page.getByText('The Bluetooth link to the watch was lost.')).toBeVisible();
  await onDesk(page, 'Ambit3 Sport', 'record-run');
  await onDesk(page, 'Ambit3 Sport', 'sync');
  // Texts match by substring, but "activities" doesn't contain "activity", so a count in the
  // plural would fail here.
  await expect(page.getByRole('status').getByText('1 new activity')).toBeVisible();
});

test.describe('the app alone', () => {
  test.use({ isOnDesk: false });

  test('offers only what works there, and opens the activity of an imported file', async ({ page }) => {
    await page.goto('/');
    const file = page.getByRole('button', { name: 'Import a file' });
    await expect(file).toBeVisible();
    // A count of 0 also holds on an empty page. It means something because the import button was
    // awaited first.
    await expect(page.getByRole('button', { name: /Bluetooth|^Load your/ })).toHaveCount(0);
    await pickFile(page, file, 'hike.gpx', toPlainGpx(generateActivity('hike', 1, { minutes: 30 })));
    await expect(page.getByText(/^Activity added/)).toBeVisible();
    await expect(page.getByRole('button', { name: /^Last Activity/ })).toBeVisible();
    await page.getByRole('button', { name: 'Open the activity' }).click();
    await expect(page.getByRole('button', { name: 'Export / Share' })).toBeVisible();
  });
});

test('the weather card shows the weather, or why there is none', async ({ page, standIns }) => {
  await page.goto('/');
  await expect(page.getByText(/^Wind /)).toBeVisible();
  // The forecast is already on the page, so the failure shows only after a reload asks for it
  // again.
  standIns.fail('weather', 'down');
  await page.reload();
  await expect(page.getByText('The weather service has no forecast right now.')).toBeVisible();
});

test('the picture on Home fills its box, even after the phone was turned', async ({ page }) => {
  /** The gap between the bottom of the picture and that of its box, in pixels. */
  const gap = () =>
    page
      .getByRole('heading', { level: 2, name: 'dravik' })
      .locator('xpath=../..')
      .evaluate((place) => {
        const bottom = (part: Element | null) => part?.getBoundingClientRect().bottom ?? 0;
        // A picture that reaches below its box counts as filling it. `Math.max` also turns the -0
        // that rounding -0.3 gives into 0, which `toBe` would tell apart. A missing picture has
        // its bottom at 0, so it leaves a large gap and fails.
        return Math.max(0, Math.round(bottom(place) - bottom(place.firstElementChild)));
      });
  await page.setViewportSize({ width: 915, height: 412 });
  await page.goto('/');
  await expect.poll(gap).toBe(0);
  await page.setViewportSize({ width: 412, height: 915 });
  // Without this wait, the gap of 0 from the old layout could pass the next check.
  await expect(page.getByRole('main')).toHaveCSS('width', '412px');
  await expect.poll(gap).toBe(0);
});
