import { type Figure, median, runs } from './figures.ts';
import { type ServedApp, withServedApp } from './servedApp.ts';

const RUNS = runs(7);
const BUTTON = '#root [role="button"]';

/** Measures from the first request to the drawn start screen, each time with an empty phone and an empty cache. */
export default (): Promise<Figure[]> =>
  withServedApp(async ({ newPhone }) => {
    const blank = await openings(newPhone, '/oauth/strava', 'p', 1);
    const app = await openings(newPhone, '/', BUTTON, 1);
    const slowed = await openings(newPhone, '/', BUTTON, 4);
    const comparedWith = { name: 'a page without the app', value: blank.ms };
    return [
      { name: 'Cold start to the drawn start screen', value: app.ms, unit: 'ms', comparedWith },
      {
        name: 'The same with the processor slowed 4 times',
        value: slowed.ms,
        unit: 'ms',
        comparedWith: { name: 'the cold start', value: app.ms },
      },
      // A jump usually means that the start screen loads something that only another screen needs.
      { name: 'First download', value: app.bytes / 1024, unit: 'kB', most: 330 },
    ];
  });

type NewPhone = ServedApp['newPhone'];

async function openings(newPhone: NewPhone, path: string, drawn: string, slowedBy: number) {
  const runs: { ms: number; bytes: number }[] = [];
  for (let run = 0; run < RUNS; run++) runs.push(await open(newPhone, path, drawn, slowedBy));
  return { ms: median(runs.map(({ ms }) => ms)), bytes: median(runs.map(({ bytes }) => bytes)) };
}

async function open(newPhone: NewPhone, path: string, drawn: string, slowedBy: number) {
  const context = await newPhone();
  const page = await context.newPage();
  const devTools = await context.newCDPSession(page);
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: slowedBy });
  await devTools.send('Network.enable');
  let bytes = 0;
  devTools.on('Network.loadingFinished', ({ encodedDataLength }) => {
    bytes += encodedDataLength;
  });
  await page.goto(path, { waitUntil: 'commit' });
  // Measured inside the page, from the start of the navigation to the frame that shows the element.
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
