/*
 * Follows activities through the app: replaying one, moving its map, exporting it, and showing it
 * without a network. The first three tests get their activities by plugging in a watch on the
 * simulated desk, the last one by importing a small GPX file. The map lives in a frame of its own,
 * so `mapOf` leads into it, while the player's buttons belong to the surrounding page. Where a
 * test depends on the full track, it calls `awaitWholeTrack` before it touches or compares the
 * map.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { fitToPoints } from '../src/library/formats/fitActivity.ts';
import { gpxToPoints } from '../src/library/formats/speedPoints.ts';
import { expect, test } from './app.ts';
import { onDesk } from './desk.ts';
import { importFile, openScreen } from './steps.ts';

const mapOf = (page: Page) => page.frameLocator('iframe[title="Map"]');

async function openFromWatch(page: Page, sport: string): Promise<void> {
  await page.goto('/');
  await onDesk(page, 'Ambit3 Peak', 'plug');
  // The list is opened only after syncing, when the activities of the watch have arrived.
  await expect(page.getByRole('button', { name: /^SYNCED/ })).toBeVisible();
  await openScreen(page, 'Activities');
  await page
    .getByRole('button', { name: new RegExp(`^${sport}, `) })
    .first()
    .click();
}

/** The map first shows a sketch of the track. Only the whole track has a player. */
async function awaitWholeTrack(page: Page): Promise<void> {
  await expect(mapOf(page).locator('.start')).toBeInViewport();
  await page.getByRole('button', { name: 'Skip back' }).click();
  await expect(mapOf(page).locator('.player')).toBeInViewport();
}

async function swipe(page: Page, fromX: number, toX: number): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...xs: number[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints: xs.map((x) => ({ x, y: 850 })) });
  await touch('touchStart', fromX);
  // A swipe from 350 to 100 passes 287.5, 225 and 162.5, so the page sees a movement and not a
  // jump.
  for (const part of [0.25, 0.5, 0.75, 1]) await touch('touchMove', fromX + (toX - fromX) * part);
  await touch('touchEnd');
}

test('an activity from the watch is replayed, and a swipe shows the next one', async ({ page, standIns }) => {
  await openFromWatch(page, 'Running');
  const player = mapOf(page).locator('.player');
  await expect(page.getByText(/^00:00 \/ \d+:\d\d$/)).toBeVisible();
  await expect(player).toHaveCount(0);
  await awaitWholeTrack(page);
  const pane = mapOf(page).locator('.leaflet-map-pane');
  // Leaflet moves this pane by its style when the map is panned. The same style after the replay
  // shows that the map stayed where it was.
  const wholeTrack = await pane.getAttribute('style');
  // The button's name carries the current speed, so the second click finds it only after the first
  // has taken effect.
  await page.getByRole('button', { name: 'Replay speed x1' }).click();
  await page.getByRole('button', { name: 'Replay speed x10' }).click();
  await page.getByRole('button', { name: 'Play', exact: true }).click();
  // Matches once the first part of the time has left 00, so the replay has really advanced.
  await expect(page.getByText(/^(?!00)\d\d:\d\d \/ \d+:\d\d$/)).toBeVisible();
  await page.getByRole('button', { name: 'Pause' }).click();
  await expect(player).toBeInViewport();
  expect(await pane.getAttribute('style')).toBe(wholeTrack);
  // Public tile servers reject requests that don't say which page they come from.
  expect(standIns.log('tiles').filter(({ headers }) => !headers.referer)).toEqual([]);

  await swipe(page, 350, 100);
  await expect(page.getByRole('heading', { name: /^Indoor cycling · / })).toBeVisible();
  await expect(page.getByText('No GPS track')).toBeVisible();
  await page.getByRole('button', { name: 'Previous activity' }).click();
  await expect(page.getByRole('heading', { name: /^Running · / })).toBeVisible();
  // One step back leads to the list, although two changes of activity came before: those must not
  // add to the history.
  await page.goBack();
  await expect(page.getByRole('button', { name: /^Running, / }).first()).toBeVisible();
});

test('a map that the user has moved keeps its view when the whole track arrives', async ({ page }) => {
  await openFromWatch(page, 'Running');
  await awaitWholeTrack(page);
  // The style of this element changes with both the position and the zoom of a Leaflet map, so it
  // serves as a fingerprint of the view.
  const view = mapOf(page).locator('.leaflet-proxy');
  const ofPage = await view.getAttribute('style');
  await page.mouse.move(200, 250);
  // Input right after a tap counts as the second half of a double tap, and does nothing.
  await page.waitForFunction(() => document.elementFromPoint(200, 250)?.matches('iframe'));
  await page.mouse.wheel(0, 300);
  await expect(view).not.toHaveAttribute('style', ofPage!);
  // While the zoom is still animated, the view isn't final and can't serve for the comparison.
  await expect(mapOf(page).locator('.leaflet-zoom-anim')).toHaveCount(0);
  const ofUser = await view.getAttribute('style');
  // The function runs inside the map's frame, because `view` belongs to it. There it hands the map
  // another track, with two points in a different place, which would move the view if the map
  // fitted itself to it.
  await view.evaluate(() => {
    const column = (...values: number[]) => Float64Array.from(values);
    const points = { lat: column(45.9, 45.91), lon: column(6.1, 6.12), t: column(0, 1), d: column(0, 1) };
    window.Replay!.init({ points, mode: 'time', maxVal: 1 });
  });
  expect(await view.getAttribute('style')).toBe(ofUser);
});

test('an activity can be exported as FIT and as GPX', async ({ page }) => {
  await openFromWatch(page, 'Cycling');
  const save = async (label: RegExp) => {
    await page.getByRole('button', { name: 'Export / Share' }).click();
    // Waiting starts before the click, or a quick download could be missed.
    const download = page.waitForEvent('download');
    await page.getByRole('button', { name: label }).last().click();
    const path = await (await download).path();
    await expect(page.getByText(/^File saved to Downloads:/)).toBeVisible();
    await page.getByRole('button', { name: 'OK' }).click();
    return readFile(path);
  };
  const fit = fitToPoints(await save(/^Original FIT file/));
  const gpx = gpxToPoints((await save(/^GPX file/)).toString());
  // Two empty exports would also have equal lengths, so a minimum is checked first.
  expect(gpx.length).toBeGreaterThan(1000);
  expect(gpx.length).toBe(fit.length);
});

test.describe('without a network', () => {
  // The page can only be loaded offline if a service worker answers for the server.
  test.use({ serviceWorkers: 'allow' });

  // Ten points, one a minute, run north from 45.89 to 45.8936. The minute is written after a fixed
  // 0, so there can't be more than ten.
  const run = `<gpx version="1.1"><trk><name>Running</name><trkseg>${Array.from(
    { length: 10 },
    (_, minute) =>
      `<trkpt lat="${45.89 + minute / 2500}" lon="6.14"><time>2026-05-01T10:0${minute}:00Z</time></trkpt>`,
  ).join('')}</trkseg></trk></gpx>`;

  test('the map of an activity is drawn from a saved area', async ({ page, context }) => {
    await page.goto('/');
    await importFile(page, 'run.gpx', run);
    await page.getByRole('button', { name: 'Maps', exact: true }).click();
    await page.getByRole('button', { name: 'Download offline maps…' }).click();
    const map = mapOf(page).locator('#map');
    await page.getByRole('radio', { name: 'OpenStreetMap' }).click();
    await expect(page.getByText(/doesn’t let apps download whole areas/)).toBeVisible();
    await expect(page.getByRole('button', { name: 'Download this area' })).toHaveCount(0);
    await page.getByRole('radio', { name: 'IGN (France)' }).click();
    await expect(page.getByText(/^About \d+ KB/)).toBeVisible();
    await page.getByRole('radio', { name: 'Detailed' }).click();
    // The box encloses the whole run: its latitudes reach from 45.8895 to 45.8945, and the
    // longitude 6.14 lies in the middle.
    await map.evaluate(() => window.AreaPage?.flyToBox(45.8895, 6.137, 45.8945, 6.143));
    await page.getByRole('button', { name: 'Download this area' }).click();
    await expect(page.getByText('This area is now available offline.')).toBeVisible();

    // The worker must be active before the network goes, or nothing could answer the next page
    // load.
    await page.evaluate(() => navigator.serviceWorker.ready);
    await context.setOffline(true);
    await page.goto('/');
    await openScreen(page, 'Activities');
    await page.getByRole('button', { name: /^Running, / }).click();
    const tiles = mapOf(page).locator('img.leaflet-tile');
    // Without a first tile, the count of missing ones below would be 0 for an empty map.
    await expect(tiles.first()).toBeVisible();
    // An image that failed or hasn't loaded yet has a natural width of 0.
    const missing = () =>
      tiles.evaluateAll((all) => all.filter((tile) => !(tile as HTMLImageElement).naturalWidth).length);
    await expect.poll(missing).toBe(0);
    // Even zoomed out beyond the saved area, the track has a map below it.
    const drawn = tiles.and(page.locator('[data-asked="all"][src^="data:"]'));
    // The map ignores keys while it is still zooming.
    await expect(async () => {
      // Each further attempt zooms out one more step, until a tile that matches is visible.
      await mapOf(page).locator('#map').press('-');
      await expect(drawn.first()).toBeVisible({ timeout: 1000 });
    }).toPass();
  });
});
