/*
 * Times the reading and pinning of generated routes, then drives the served app to time one route
 * on the screen and the opening of a large library. The plain computations go straight through
 * `medianMs`, while the two screen measurements each start a served app with a phone of their own
 * and return medians over `RUNS` rounds. Everything is awaited in turn, so that no measurement
 * competes with another for the processor. Freezes are recorded inside the page, because timings
 * from outside would include the traffic with the browser.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { XMLParser } from 'fast-xml-parser';
import { longRide } from '../e2e/longRide.ts';
import { openScreen, putStrayTracks } from '../e2e/steps.ts';
import { parseRouteGpx } from '../src/navigation/gpxRoute.ts';
import { buildRoutePins } from '../src/navigation/pins/buildRoutePins.ts';
import { withPins } from '../src/navigation/pins/withPins.ts';
import { amount, type Figure, median, medianMs, runs } from './figures.ts';
import { withServedApp } from './servedApp.ts';
import { tapToDrawn } from './tapToDrawn.ts';

const RUNS = runs(7);
const KEPT = amount(500, 60);

/** Prepares a route of 50,000 points for a watch, and opens a library of hundreds of routes. */
export default async function routes(): Promise<Figure[]> {
  const ride = longRide('Valley');
  const pins = (points: number) => {
    // The route is built outside the timed function, so its generation doesn't count.
    const gpx = longRide('Valley', points);
    return medianMs(() => buildRoutePins(gpx, { target: 'etrex' }));
  };
  // GPX keeps positions in attributes, which this parser skips by default. Without the option it
  // would do less work than the reader it is compared with.
  const theirs = await medianMs(() => new XMLParser({ ignoreAttributes: false }).parse(ride), { times: 3 });
  const short = await pins(10_000);
  const { previewMs, stillMs } = await onScreen(ride);
  const library = await openLibrary();
  return [
    {
      name: 'A route of 50,000 points: reading',
      value: await medianMs(() => parseRouteGpx(ride, '')),
      unit: 'ms',
      comparedWith: { name: 'fast-xml-parser', value: theirs },
    },
    {
      name: 'Reading, thinning and pinning it for a watch',
      value: await medianMs(() => withPins(ride, '', 0)),
      unit: 'ms',
    },
    { name: 'All its pins, for 10,000 points', value: short, unit: 'ms' },
    {
      name: 'The same for 40,000 points',
      value: await pins(40_000),
      unit: 'ms',
      comparedWith: { name: 'the pins for 10,000', value: short },
    },
    { name: 'On the screen: from picking a file to the map', value: previewMs, unit: 'ms' },
    { name: 'The same: longest freeze of the screen', value: stillMs, unit: 'ms' },
    { name: `${KEPT} routes in the library: tap to maps`, value: library.drawnMs, unit: 'ms' },
    { name: 'The same: longest freeze of the screen', value: library.stillMs, unit: 'ms' },
  ];
}

const openLibrary = (): Promise<{ drawnMs: number; stillMs: number }> =>
  withServedApp(async ({ newPhone }) => {
    const page = await (await newPhone()).newPage();
    await page.goto('/icon.svg');
    const names = Array.from({ length: KEPT }, (_, at) => `Valley ${at}`);
    await putStrayTracks(
      page,
      names.map((name) => longRide(name, 200)),
      { folder: 'route_library' },
    );
    const open = async () => {
      await page.goto('/');
      await page.getByRole('button', { name: 'Menu' }).tap();
      await page.waitForTimeout(1000);
      // This must come after the tap on the menu, which would otherwise use up the one-time
      // listener. It isn't awaited here, because the promise can only resolve after the next tap.
      const seen = tapToDrawn(page, '[role="listitem"] svg path', `[role="listitem"]:nth-child(${KEPT})`);
      await page.getByRole('link', { name: 'Routes', exact: true }).tap();
      return seen;
    };
    // The first opening also builds the library's index from the files.
    await open();
    const openings: Awaited<ReturnType<typeof open>>[] = [];
    for (let run = 0; run < RUNS; run++) openings.push(await open());
    return {
      drawnMs: median(openings.map(({ drawnMs }) => drawnMs)),
      stillMs: median(openings.map(({ stillMs }) => stillMs)),
    };
  });

const onScreen = (ride: string): Promise<{ previewMs: number; stillMs: number }> =>
  withServedApp(async ({ newPhone }) => {
    const folder = await mkdtemp(join(tmpdir(), 'route-'));
    const file = join(folder, 'valley.gpx');
    await writeFile(file, ride);
    const page = await (await newPhone()).newPage();
    await page.goto('/');
    await openScreen(page, 'Routes');
    await page.evaluate(watchPauses);
    const previews: number[] = [];
    const pauses: number[] = [];
    // Round -1 is a warm-up whose figures are dropped. With `RUNS` at 7, eight files are picked
    // and seven are counted.
    for (let run = -1; run < RUNS; run++) {
      const choice = page.waitForEvent('filechooser');
      await page.getByRole('button', { name: 'Choose a GPX file…' }).click();
      const chooser = await choice;
      // Forgets the pauses up to now, including those of opening the file chooser. The page must
      // not be reloaded between rounds, or the watcher would be gone.
      await page.evaluate(() => Object.assign(window, { longestPause: 0 }));
      const start = performance.now();
      await chooser.setFiles(file);
      // `waitFor` may look only every half second.
      const finish = page.frameLocator('iframe[title="Map"]').locator('.dot.end');
      // The result can be late by one wait of 5 ms plus the time of a query.
      while (!(await finish.count())) await page.waitForTimeout(5);
      const previewMs = performance.now() - start;
      // Freezes in the second after the end of the route appears still count, but `previewMs` is
      // already fixed.
      await page.waitForTimeout(1000);
      const pause = await page.evaluate(() => (window as unknown as { longestPause: number }).longestPause);
      if (run >= 0) {
        previews.push(previewMs);
        pauses.push(pause);
      }
      await page.getByRole('button', { name: 'Close' }).click();
    }
    await rm(folder, { recursive: true });
    return { previewMs: median(previews), stillMs: median(pauses) };
  });

/** Runs in the page and records the longest time between two of its own timers. */
function watchPauses() {
  const seen = Object.assign(window, { longestPause: 0 });
  let last = performance.now();
  // Timers that run at 100, 104 and 184 ms give a longest pause of 80. Browsers space nested
  // timers by about 4 ms, so even an idle page doesn't report 0.
  const turn = () => {
    const now = performance.now();
    seen.longestPause = Math.max(seen.longestPause, now - last);
    last = now;
    setTimeout(turn);
  };
  turn();
}
