/*
 * Checks the panel of an activity, where laps, charts and map share one selection and one cursor.
 * Touches are sent through the DevTools protocol, since the gestures need several fingers and
 * exact timing. Chart and map are in frames of their own, so a change made in one has to reach the
 * other and the page around them. The second test records a swim and a ride on the virtual watch
 * and looks at what is special to each sport.
 */
import type { Page } from '@playwright/test';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toFit } from '../src/virtual/generator/encodeFit.ts';
import { expect, test } from './app.ts';
import { onDesk } from './desk.ts';
import { connectIntervals, importFile, openScreen } from './steps.ts';

/** A run with four laps, all made with the lap button. */
function pressedLaps(): Uint8Array {
  const run = generateActivity('run', 1, { startMs: Date.UTC(2026, 5, 1, 8), minutes: 20 });
  // Copies each lap instead of changing it, and marks it as made by hand.
  const laps = run.laps.map((lap) => ({ ...lap, trigger: 'manual' as const }));
  return toFit({ ...run, laps });
}

/**
 * One number for each finger on the screen, as a share of the chart's width. `touchEnd` has none,
 * because all fingers have left.
 */
type Touch = [type: 'touchStart' | 'touchMove' | 'touchEnd', ...shares: number[]];

/** Touches the chart at these fractions of its width, and repeats that until it has worked. */
async function touchChart(page: Page, touches: Touch[], done: () => Promise<void>): Promise<void> {
  const chart = page.getByTitle('Chart');
  const devTools = await page.context().newCDPSession(page);
  // The first touches may come before the chart is drawn.
  await expect(async () => {
    await chart.scrollIntoViewIfNeeded();
    const { x, y, width } = (await chart.boundingBox())!;
    // These timestamps make the touches fast, however slow the machine is.
    const timestamp = Date.now() / 1000;
    for (const [type, ...shares] of touches) {
      // A finger's place in the list is its id, so it remains the same finger from event to event.
      // In a chart 400 pixels wide that starts at 10, a share of 0.5 is at 210.
      const touchPoints = shares.map((share, id) => ({ id, x: x + width * share, y: y + 150 }));
      await devTools.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp });
    }
    // If this fails, the whole gesture is repeated. Callers therefore use a short timeout, and
    // their gestures must bear repetition.
    await done();
  }).toPass();
}

test('chart, laps and map show the same part of a run', async ({ page }) => {
  await page.goto('/');
  await importFile(page, 'run.fit', pressedLaps());
  await page.goto('/');
  await openScreen(page, 'Activities');
  await page.getByRole('button', { name: /^Running, / }).click();

  await page.getByRole('tab', { name: 'Laps' }).click();
  const lap = page.getByRole('button', { name: /^Lap 2, Time \d+:\d\d, / });
  // The third line of the lap's text is its distance, which the selection in the chart must
  // repeat.
  const [, , distance] = (await lap.innerText()).split('\n');
  await lap.click();
  await page.getByRole('tab', { name: 'Charts' }).click();
  const selected = page.getByText(/^Selected: /);
  await expect(selected).toContainText(distance!);

  const soon = { timeout: 1000 };
  const cursor = page.frameLocator('iframe[title="Map"]').locator('.leaflet-cursor-pane path');
  const drag: Touch[] = [['touchStart', 0.3], ['touchMove', 0.5], ['touchEnd']];
  await touchChart(page, drag, () => expect(cursor).toHaveCount(1, soon));
  const slider = page.frameLocator('iframe[title="Chart"]').getByRole('slider', { name: /^Pace from / });
  // Removes the cursor that the drag left behind, so that the one after the arrow key must come
  // from the keyboard.
  await slider.press('Escape');
  await expect(cursor).toHaveCount(0);
  await slider.press('ArrowRight');
  await expect(slider).toHaveAttribute('aria-valuetext', /^\d\.\d\d km · \d+:\d\d, Pace \d+:\d\d \/km, /);
  await expect(cursor).toHaveCount(1);

  // Two taps at the same place clear the selection that came from the lap.
  const doubleTap: Touch[] = [['touchStart', 0.5], ['touchEnd'], ['touchStart', 0.5], ['touchEnd']];
  await touchChart(page, doubleTap, () => expect(selected).toBeHidden(soon));

  // The second finger joins at 0.6, then both move apart, from a distance of 0.2 to one of 0.6.
  // This selects a new stretch after the double tap has removed the old one.
  const spread: Touch[] = [
    ['touchStart', 0.4],
    ['touchStart', 0.4, 0.6],
    ['touchMove', 0.2, 0.8],
    ['touchEnd'],
  ];
  const stretch = /^Selected: \d\.\d\d km · \d+:\d\d · pace \d:\d\d \/km · heart rate \d+ bpm/;
  await touchChart(page, spread, () => expect(selected).toContainText(stretch, soon));
});

test('a swim from the watch shows its lengths, a ride its zones', async ({ page }) => {
  await page.goto('/');
  await connectIntervals(page);
  // Recorded before the watch is plugged in, so that the first sync already brings both.
  for (const sport of ['indoorRide', 'poolSwim']) await onDesk(page, 'Ambit3 Peak', `record-${sport}`);
  await onDesk(page, 'Ambit3 Peak', 'plug');
  await expect(page.getByRole('button', { name: /^SYNCED/ })).toBeVisible();
  await openScreen(page, 'Activities');
  await page
    .getByRole('button', { name: /^Pool swimming, / })
    .first()
    .click();
  await page.getByRole('tab', { name: 'Charts' }).click();
  await expect(page.getByText(/ sets between rests at the wall\. Longest non-stop: \d+ m\.$/)).toBeVisible();
  await page.getByRole('button', { name: 'Export / Share' }).click();
  const ways = page.getByRole('dialog', { name: 'Export / Share' }).getByRole('button');
  // A list of texts checks number and order too, so a fifth button would fail.
  await expect(ways).toHaveText(['Upload to Strava', 'Original FIT file', 'Original FIT file', 'Gear used']);
  // The first step back closes the dialog, the second one leaves the activity.
  await page.goBack();

  await page.goBack();
  await page
    .getByRole('button', { name: /^Indoor cycling, / })
    .first()
    .click();
  await expect(page.getByRole('heading', { name: 'Time in power zones' })).toBeVisible();
  // Without `exact`, longer names that contain these words would match too.
  await page.getByRole('button', { name: 'Heart rate', exact: true }).click();
  await expect(page.getByRole('heading', { name: 'Time in heart-rate zones' })).toBeVisible();
  await expect(page.getByText(/^Z2 \d+:\d\d · \d+%$/)).toBeVisible();
});
