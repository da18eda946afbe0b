/*
 * Times the Health screen in two ways: how long it takes to draw after a tap, and how long a
 * recorded night takes to analyse. `timeWorkers` replaces the page's `Worker` class and leaves its
 * times on `window`, where `fetchNight` picks them up. The openings reload the app each time,
 * whereas the nights follow one another on a single loaded page. That page must have a band
 * connected first, because each night starts a new recording on it.
 */
import type { Page } from '@playwright/test';
import { onDesk } from '../e2e/desk.ts';
import { connectIntervals, openScreen } from '../e2e/steps.ts';
import { type Figure, median, runs } from './figures.ts';
import { withServedApp } from './servedApp.ts';
import { tapToDrawn } from './tapToDrawn.ts';

const RUNS = runs(9);
const NIGHTS = runs(5);

export default (): Promise<Figure[]> =>
  withServedApp(async ({ newPhone }) => {
    const page = await (await newPhone()).newPage();
    // This has to be registered before the first `goto`, so that the class is replaced before the
    // app creates a worker.
    await page.addInitScript(timeWorkers);
    await page.goto('/');
    await connectIntervals(page);
    const openings: number[] = [];
    for (let run = 0; run < RUNS; run++) openings.push(await openHealth(page));

    await page.goto('/');
    await openScreen(page, 'Health');
    await page.getByRole('button', { name: /^Sleep & Recovery/ }).tap();
    await onDesk(page, 'Verity Sense', 'wear');
    await page.getByRole('button', { name: 'Find my band' }).tap();
    await page.getByRole('button', { name: /^Polar/ }).tap();
    const nights: { analysisMs: number; freezeMs: number }[] = [];
    for (let run = 0; run < NIGHTS; run++) nights.push(await fetchNight(page));
    return [
      { name: 'Tap on Health until a year of data is drawn', value: median(openings), unit: 'ms' },
      {
        name: 'Analysis of an eight-hour night',
        value: median(nights.map(({ analysisMs }) => analysisMs)),
        unit: 'ms',
      },
      {
        name: 'The same: longest freeze of the screen',
        value: median(nights.map(({ freezeMs }) => freezeMs)),
        unit: 'ms',
      },
    ];
  });

/** Records how long each worker takes to answer, by the name of its script. */
function timeWorkers() {
  const times: Record<string, number> = {};
  Object.assign(window, { workerTimes: times });
  const Original = window.Worker;
  window.Worker = class extends Original {
    constructor(url: string | URL, options?: WorkerOptions) {
      super(url, options);
      const began = performance.now();
      // The build adds a hash to file names, so only the part before the first hyphen is kept:
      // `/assets/nightWorker-Ab12.js` becomes `nightWorker`.
      const name = String(url).split('/').at(-1)!.split('-')[0]!;
      this.addEventListener('message', () => {
        // Every message overwrites the time, so what remains is the time from creating the worker
        // to its latest message. A newer worker of the same name replaces the value too.
        times[name] = performance.now() - began;
      });
    }
  };
}

async function openHealth(page: Page): Promise<number> {
  await page.goto('/');
  await page.getByRole('button', { name: 'Menu' }).tap();
  await page.waitForTimeout(1000);
  const drawn = tapToDrawn(page, '[role="img"][aria-label^="VO₂max"] path');
  await page.getByRole('link', { name: 'Health', exact: true }).tap();
  return (await drawn).drawnMs;
}

async function fetchNight(page: Page) {
  await page.getByRole('button', { name: /^Start recording/ }).tap();
  await page.getByText(/^The band is recording/).waitFor();
  await onDesk(page, 'Verity Sense', 'sleep');
  // The handle keeps `seen` alive in the page, so the frame loop and the later `evaluate` work on
  // the same object.
  const frames = await page.evaluateHandle(() => {
    const seen = { longestMs: 0, isOver: false };
    let last = performance.now();
    const look = (now: number) => {
      // While nothing blocks the page, the gap is one frame, about 17 ms at 60 Hz. If a script
      // holds the page for 200 ms, the gap grows to at least that.
      seen.longestMs = Math.max(seen.longestMs, now - last);
      last = now;
      if (!seen.isOver) requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
    return seen;
  });
  await page.getByRole('button', { name: /^Read last night/ }).tap();
  await page.getByText(/· not recording$/).waitFor();
  const freezeMs = await frames.evaluate((seen) => {
    // This ends the loop. Without it, the loops of earlier nights would keep running during the
    // next ones.
    seen.isOver = true;
    return seen.longestMs;
  });
  const times = await page.evaluate(
    () => (window as unknown as { workerTimes: Record<string, number> }).workerTimes,
  );
  // The key is the script's name as `timeWorkers` cuts it. If no worker of that name has answered,
  // the figure becomes NaN, not a misleading 0.
  return { analysisMs: times.nightWorker ?? Number.NaN, freezeMs };
}
