import { type Browser, chromium } from '@playwright/test';
import { findBrowser } from '../scripts/browser.js';
import { outFolder } from '../scripts/build.js';
import { startServer } from '../server/server.js';
import { readSettings } from '../server/settings.js';
import { startStandIns } from '../stand-ins/standIns.ts';
import { type Figure, median } from './figures.ts';

const RUNS = 7;

/** From the first request to a drawn start screen, each time with an empty phone and an empty cache. */
export default async function coldStart(): Promise<Figure[]> {
  const standIns = await startStandIns();
  const settings = readSettings(standIns.environment);
  const server = await startServer({ folder: outFolder, port: 0, settings });
  const browser = await chromium.launch({ executablePath: findBrowser() ?? undefined });
  try {
    const blank = await openings(browser, `${server.address}/oauth/strava`, 'p', 1);
    const app = await openings(browser, `${server.address}/`, '#root [role="button"]', 1);
    const slowed = await openings(browser, `${server.address}/`, '#root [role="button"]', 4);
    const comparedWith = { name: 'a page without the app', value: blank.ms };
    return [
      { name: 'Cold start to the drawn start screen', value: app.ms, unit: 'ms', comparedWith },
      {
        name: 'The same with the processor slowed 4 times',
        value: slowed.ms,
        unit: 'ms',
        comparedWith: { name: 'the cold start', value: app.ms },
      },
      { name: 'First download', value: app.bytes / 1024, unit: 'kB' },
    ];
  } finally {
    await Promise.all([browser.close(), server.close(), standIns.close()]);
  }
}

async function openings(browser: Browser, address: string, drawn: string, slowedBy: number) {
  const runs: { ms: number; bytes: number }[] = [];
  for (let run = 0; run < RUNS; run++) runs.push(await open(browser, address, drawn, slowedBy));
  return { ms: median(runs.map(({ ms }) => ms)), bytes: median(runs.map(({ bytes }) => bytes)) };
}

async function open(browser: Browser, address: string, drawn: string, slowedBy: number) {
  const context = await browser.newContext({
    viewport: { width: 412, height: 915 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    serviceWorkers: 'block',
  });
  const page = await context.newPage();
  const devTools = await context.newCDPSession(page);
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: slowedBy });
  await devTools.send('Network.enable');
  let bytes = 0;
  devTools.on('Network.loadingFinished', ({ encodedDataLength }) => {
    bytes += encodedDataLength;
  });
  await page.goto(address, { waitUntil: 'commit' });
  // Counted inside the page: from the start of the navigation to the frame that shows the element.
  const ms = await page.evaluate(
    (selector) =>
      new Promise<number>((resolve, reject) => {
        const look = () => {
          const isDrawn = document.querySelector(selector) !== null;
          if (performance.now() > 30_000) reject(new Error(`${selector} was never drawn`));
          else requestAnimationFrame(isDrawn ? () => resolve(performance.now()) : look);
        };
        look();
      }),
    drawn,
  );
  await context.close();
  return { ms, bytes };
}
