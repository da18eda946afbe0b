/*
 * Times how long a ride's map takes to appear after a tap in the list. A generated ride is
 * imported once and opened once; the tiles requested by that opening are then written to the app's
 * storage, and the repeated runs start with them in place. A script added to the browser context
 * notes paint times inside the map's frame, while the page notes the moment of the tap. `openRide`
 * waits for both and subtracts them, which works because both clocks count from the same epoch.
 */
import type { Page } from '@playwright/test';
import { importFile, openScreen } from '../e2e/steps.ts';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toFit } from '../src/virtual/generator/encodeFit.ts';
import { type Figure, median, runs } from './figures.ts';
import { type ServedApp, withServedApp } from './servedApp.ts';

const RUNS = runs(9);

/** Measures the time from a tap on a four-hour ride in the list until its track is on the screen. */
export default (): Promise<Figure[]> =>
  withServedApp(async ({ standIns, newPhone }) => {
    const context = await newPhone();
    await context.addInitScript(watchMap);
    const page = await context.newPage();
    await page.goto('/');
    await importFile(page, 'ride.fit', toFit(generateActivity('ride', 1, { minutes: 240 })));

    // This opening has to come before `cacheTiles`, because its tile requests fill the log that
    // `cacheTiles` reads. Its tile time isn't reported.
    const first = await openRide(page);
    await cacheTiles(page, standIns);
    const times: { trackMs: number; tilesMs: number }[] = [];
    for (let run = 0; run < RUNS; run++) times.push(await openRide(page));
    return [
      { name: 'The very first tap, until the track shows', value: first.trackMs, unit: 'ms' },
      {
        name: 'First tap after a start, until the track shows',
        value: median(times.map(({ trackMs }) => trackMs)),
        unit: 'ms',
      },
      {
        name: 'The same, until all cached tiles show',
        value: median(times.map(({ tilesMs }) => tilesMs)),
        unit: 'ms',
      },
    ];
  });

/**
 * Runs in every page and frame. In the map's frame, it records when the track and the tiles are painted. The track
 * comes with the very first paint.
 */
function watchMap() {
  if (window === top) return;
  const seen: Record<string, number> = {};
  Object.assign(window, { seen });
  // The frame and the page each have their own time origin, so `performance.now()` alone can't be
  // compared between them. Adding `timeOrigin` turns both into milliseconds since the epoch.
  const now = () => performance.timeOrigin + performance.now();
  new PerformanceObserver((list) => {
    const [paint] = list.getEntriesByName('first-contentful-paint');
    // If the first paint comes without a `.start` element, the time becomes NaN. NaN is falsy, so
    // `openRide` then runs into its timeout and doesn't report a paint without the track.
    if (paint)
      seen.track = document.querySelector('.start') ? performance.timeOrigin + paint.startTime : Number.NaN;
  }).observe({ type: 'paint', buffered: true });
  const look = () => {
    const tiles = document.querySelectorAll('img.leaflet-tile');
    // `naturalWidth` stays 0 until an image has loaded, and also if it fails, so a single broken
    // tile keeps this loop going. The check of `tiles.length` below keeps an empty map from
    // counting as complete.
    const isWaiting = [...tiles].some((tile) => !(tile as HTMLImageElement).naturalWidth);
    if (tiles.length && !isWaiting) setTimeout(() => (seen.tiles = now()));
    else requestAnimationFrame(look);
  };
  requestAnimationFrame(look);
}

/** Restarts the app and taps the ride in the list. */
async function openRide(page: Page) {
  await page.goto('/');
  await openScreen(page, 'Activities');
  const card = page.getByRole('button', { name: /^Cycling, / });
  await card.waitFor();
  await page.waitForTimeout(1000);
  // The listener is added again after each load, because a new document starts without it. It
  // listens in the capture phase, so the time is taken before handlers further down the tree start
  // their work.
  await page.evaluate(() =>
    addEventListener(
      'pointerdown',
      () => Object.assign(window, { tappedAt: performance.timeOrigin + performance.now() }),
      true,
    ),
  );
  await card.tap();
  // Looking into the frame while it loads would slow it down.
  await page.waitForTimeout(1500);
  const frame = await (await page.locator('iframe[title="Map"]').elementHandle())?.contentFrame();
  if (!frame) throw new Error('The map has no frame');
  const seen = await frame.waitForFunction(() => {
    const { seen } = window as unknown as { seen: { track?: number; tiles?: number } };
    return seen.track && seen.tiles && { track: seen.track, tiles: seen.tiles };
  });
  const { track, tiles } = (await seen.jsonValue()) as { track: number; tiles: number };
  const tappedAt = await page.evaluate(() => (window as unknown as { tappedAt: number }).tappedAt);
  // With a tap at 1,000 ms, the track at 1,180 ms and the last tile at 1,450 ms, this gives 180
  // and 450.
  return { trackMs: track - tappedAt, tilesMs: tiles - tappedAt };
}

/** Puts all tiles that the app has requested into its cache. */
async function cacheTiles(page: Page, standIns: ServedApp['standIns']) {
  const tiles = await Promise.all(
    standIns.log('tiles').map(async ({ path, query }) => {
      const response = await fetch(`${standIns.address}/tiles${path}?${query}`);
      const asked = new URLSearchParams(query);
      const place = ['TILEMATRIX', 'TILECOL', 'TILEROW'].map((name) => asked.get(name) ?? '');
      return { place, bytes: [...new Uint8Array(await response.arrayBuffer())] };
    }),
  );
  await page.evaluate(async (tiles) => {
    const root = await navigator.storage.getDirectory();
    for (const { place, bytes } of tiles) {
      let folder = root;
      const [z = '', x = '', y = ''] = place;
      // The path has to match the one where the app looks for tiles: matrix, then column as
      // folders, then the row as the file name. Matrix 14, column 8300 and row 5640 end up in
      // `Caches/maptiles/ign/14/8300/5640.png`. A tile that was requested twice is simply written
      // again.
      for (const name of ['Caches', 'maptiles', 'ign', z, x]) {
        folder = await folder.getDirectoryHandle(name, { create: true });
      }
      const file = await folder.getFileHandle(`${y}.png`, { create: true });
      const stream = await file.createWritable();
      await stream.write(new Uint8Array(bytes));
      await stream.close();
    }
  }, tiles);
}
