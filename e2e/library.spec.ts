/*
 * Follows activities through the library: files are imported, listed, deleted, added again, merged
 * with a second recording and completed by a fuller file. Generated activities are encoded as FIT
 * or GPX and go in through the file button, and the lists and pages then show what was kept.
 * Loading `/` again between steps makes the app read its stored library rather than rely on what
 * it has in memory. The last tests cover two tabs competing for that library and a device without
 * space.
 */
import type { Page } from '@playwright/test';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toFit } from '../src/virtual/generator/encodeFit.ts';
import { toPlainGpx } from '../src/virtual/generator/encodeGpx.ts';
import { expect, test } from './app.ts';
import { importFile, longPress, openScreen, pickFile } from './steps.ts';

/**
 * Months count from 0, so 5 is June, and this run is listed as 01/06/2026. The fixed start times
 * keep the names in the list predictable.
 */
const run = generateActivity('run', 1, { startMs: Date.UTC(2026, 5, 1, 8), minutes: 40 });
const ride = generateActivity('ride', 1, { startMs: Date.UTC(2026, 5, 2, 8), minutes: 60 });

test('files become activities, and deleted ones stay away until the user wants them back', async ({
  page,
}) => {
  const listed = (name: string) => page.getByRole('button', { name });
  await page.goto('/');
  await importFile(page, 'run.fit', toFit(run));
  await page.goto('/');
  await importFile(page, 'ride.gpx', toPlainGpx(ride));

  await page.goto('/');
  await openScreen(page, 'Activities');
  // The last sample holds the distance of the whole run. 8460 m, for example, would be shown as
  // 8.5 km.
  await expect(listed('Running, 01/06/2026')).toContainText(
    `${(run.samples.at(-1)!.distanceM / 1000).toFixed(1)} km`,
  );
  await expect(listed('Cycling, 02/06/2026')).toBeVisible();
  await page.goto('/');
  await openScreen(page, 'Totals');
  await page.getByRole('button', { name: '2026', exact: true }).click();
  for (const sport of ['Running', 'Cycling']) {
    await expect(page.getByText(sport).filter({ visible: true }).first()).toBeVisible();
  }
  await page.goto('/');
  await openScreen(page, 'Activities');
  await longPress(page, listed('Running, 01/06/2026'));
  await page.getByRole('button', { name: 'Delete' }).click();
  await expect(listed('Running, 01/06/2026')).toBeHidden();

  // The deletion must also hold after a fresh start, not just in the list that was open.
  await page.goto('/');
  await openScreen(page, 'Activities');
  await expect(listed('Cycling, 02/06/2026')).toBeVisible();
  await expect(listed('Running, 01/06/2026')).toBeHidden();

  await page.goto('/');
  await openScreen(page, 'Settings');
  await pickFile(page, page.getByRole('button', { name: 'Import a file' }), 'run.fit', toFit(run));
  // Importing the very same file doesn't bring a deleted activity back by itself. The user has to
  // confirm it.
  await page.getByRole('button', { name: 'Add it again' }).click();
  await expect(page.getByText(/^Activity added/)).toBeVisible();

  await page.getByRole('button', { name: 'Open the activity' }).click();
  await page.getByRole('button', { name: 'Delete this activity' }).click();
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  // The activity was opened from Settings, so deleting it leads back there.
  await expect(page.getByRole('heading', { name: 'Settings', level: 1 })).toBeVisible();
  await page.goto('/');
  await openScreen(page, 'Activities');
  await expect(listed('Cycling, 02/06/2026')).toBeVisible();
  await expect(listed('Running, 01/06/2026')).toBeHidden();
});

test('an activity that two devices recorded is shown once, and the user chooses which recording', async ({
  page,
}) => {
  // The second recording starts 900 samples late and runs about 11 m further north, as 0.0001
  // degrees of latitude are about 11 m. It is close enough to be recognised as the same ride.
  const late = ride.samples.slice(900).map((one) => ({ ...one, latitude: one.latitude! + 0.0001 }));
  // The two recordings need different device names. If the generator wrote another name, nothing
  // would be replaced, and the button for the eTrex below wouldn't be found.
  const track = toPlainGpx({ ...ride, samples: late }).replace('"Handheld"', '"eTrex 32x"');
  const rides = page.getByRole('button', { name: /^Cycling, / });
  await page.goto('/');
  await importFile(page, 'ride.fit', toFit(ride));
  await pickFile(page, page.getByRole('button', { name: 'Import a file' }), 'hand.gpx', track);
  await expect(page.getByText(/^Recording added to your ride at/)).toBeVisible();
  await page.getByRole('button', { name: 'Open the activity' }).click();
  await page.getByRole('button', { name: 'Also recorded by eTrex 32x' }).click();
  await page.getByRole('button', { name: 'Show this one' }).click();
  await expect(page.getByText('Also recorded by another device')).toBeVisible();

  await page.goto('/');
  await openScreen(page, 'Activities');
  await expect(rides).toHaveCount(1);
  await longPress(page, rides);
  // The `s` flag lets the dot match line breaks, so the question and the note may stand in
  // separate paragraphs.
  await expect(page.getByText(/^Delete the activity.*Another device recorded this too/s)).toBeVisible();
  await page.getByRole('button', { name: 'Show that one instead' }).click();
  // This is the distance of the full ride, so the first recording is shown again.
  await expect(rides).toContainText(`${(ride.samples.at(-1)!.distanceM / 1000).toFixed(1)} km`);
});

test('the page of a ride shows all of it once the rest has arrived', async ({ page }) => {
  const [fit, toDelete] = [toFit(ride), page.getByRole('button', { name: 'Delete this activity' })];
  await page.goto('/');
  // Half of the bytes lack the later records and the checksum at the end, yet the import must
  // still give an activity.
  await importFile(page, 'half.fit', fit.slice(0, fit.length / 2));
  await page.getByRole('button', { name: 'Open the activity' }).click();
  await expect(toDelete).toBeVisible();
  await page.goBack();
  await pickFile(page, page.getByRole('button', { name: 'Import a file' }), 'ride.fit', fit);
  await expect(page.getByText(/^Activity updated/)).toBeVisible();
  // Returns to the page that was opened with half of the ride. It must now show the full 60
  // minutes.
  await page.goForward();
  await expect(page.getByText('1:00:00', { exact: true })).toBeVisible();
});

test('of two tabs, the one that the user chose keeps the library, even while it is reloading', async ({
  context,
}) => {
  const tabs = [await context.newPage(), await context.newPage()];
  const question = (tab: Page) => tab.getByRole('alertdialog', { name: 'Already open in another tab' });
  await tabs[0]!.goto('/');
  // This text appears after the library was read, so from then on the library belongs to this tab.
  await expect(tabs[0]!.getByText(/^Wind /)).toBeVisible();
  await tabs[1]!.goto('/');
  // The first tab holds the library at the start, so the second one is chosen first. After that
  // they take turns, because the button exists only in the tab that has just lost the library.
  for (const [chosen, other] of [tabs.toReversed(), tabs, tabs.toReversed(), tabs, tabs.toReversed()]) {
    await question(chosen!).getByRole('button', { name: 'Use it here' }).click();
    await expect(question(other!)).toBeVisible();
    await expect(question(chosen!)).toBeHidden();
  }
});

test('a full device is reported only once', async ({ page }) => {
  await page.addInitScript(() => {
    // Replaced before the app's own scripts run, so its first write through such a stream on the
    // page already fails.
    FileSystemWritableFileStream.prototype.write = () =>
      Promise.reject(new DOMException('No room', 'QuotaExceededError'));
  });
  await page.goto('/');
  await openScreen(page, 'Settings');
  const button = page.getByRole('button', { name: 'Import a file' });
  await pickFile(page, button, 'run.fit', toFit(generateActivity('run', 1)));
  await expect(page.getByRole('alertdialog')).toContainText('no space left');
  // The button is enabled again when the import has ended. Counting the messages earlier could
  // miss a second one.
  await expect(button).toBeEnabled();
  await expect(page.getByRole('alertdialog')).toHaveCount(1);
});
