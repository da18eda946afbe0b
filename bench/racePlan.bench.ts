/*
 * Builds a small page around the planner, serves it from a temporary folder and times the planning
 * of a long brevet in a real browser. Each run gets a fresh tab, and `measure` does all its work
 * inside that tab, so the clock never includes the traffic between Node and the browser. Next to
 * the durations, a timer in the page records the longest time that its main thread was blocked,
 * separately for planning and for reading the PDF.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium, type Page } from '@playwright/test';
import { build } from 'vite';
import { findBrowser } from '../scripts/browser.js';
import { startServer } from '../server/server.js';
import { readSettings } from '../server/settings.js';
import type { PlanBody } from '../src/raceplan/raceApi.ts';
import { generateBrevet } from '../src/virtual/generator/brevet.ts';
import { tableRoadbook } from '../src/virtual/generator/roadbook.ts';
import { amount, type Figure, median, runs } from './figures.ts';

const RUNS = runs(5);
/**
 * A trial run plans 600 km, although the names of the figures still say 1,200.
 */
const KM = amount(1200, 600);
const page = fileURLToPath(new URL('./plannerPage/plannerPage.html', import.meta.url));

/** Plans a ride of 1,200 km with 60,000 points in the browser, without the network or the screens. */
export default async function racePlan(): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), 'planner-'));
  await build({
    root: join(page, '..'),
    configFile: join(page, '../../../vite.config.ts'),
    logLevel: 'error',
    publicDir: false,
    build: { outDir: folder, emptyOutDir: true, rolldownOptions: { input: page } },
  });
  // Port 0 lets the system pick a free port, so the address has to be read from the server
  // afterwards.
  const server = await startServer({ folder, port: 0, settings: readSettings({}) });
  const browser = await chromium.launch({ executablePath: findBrowser() ?? undefined });
  try {
    const measured: Measured[] = [];
    for (let run = 0; run < RUNS; run++) {
      // A new tab starts with empty memory. In a reused one, the first plan could profit from what
      // the previous run left behind.
      const tab = await browser.newPage();
      await tab.goto(`${server.address}/plannerPage.html`);
      measured.push(await measure(tab));
      await tab.close();
    }
    const ms = (name: string, key: keyof Measured): Figure => ({
      name,
      value: median(measured.map((run) => run[key])),
      unit: 'ms',
    });
    return [
      ms('1,200 km: the first complete plan', 'first'),
      ms('The plan again, at another speed', 'again'),
      ms('What if: one timeline', 'whatIf'),
      ms('Fifty sleep plans', 'sleepOptions'),
      ms('Reading the roadbook’s PDF', 'pdf'),
      ms('Planning: longest freeze of the page', 'longestStop'),
      ms('Reading the PDF: longest freeze of the page', 'pdfStop'),
    ];
  } finally {
    // The browser and the server are closed before the folder is removed, so nothing is still
    // serving files from it.
    await Promise.all([browser.close(), server.close()]);
    rmSync(folder, { recursive: true });
  }
}

type Measured = Record<
  'first' | 'again' | 'whatIf' | 'sleepOptions' | 'pdf' | 'longestStop' | 'pdfStop',
  number
>;

function measure(tab: Page): Promise<Measured> {
  const brevet = generateBrevet(KM);
  const cutoffs = brevet.controls.map(({ town, km }) => ({ label: town, distance_km: km }));
  const pdf = Buffer.from(tableRoadbook(brevet)).toString('base64');
  // Playwright sends this function to the page as source text, so it can't use variables from
  // outside. The route, the cutoffs and the PDF therefore come in as an argument, the PDF as
  // base64 text.
  return tab.evaluate(
    async ({ gpx, cutoffs, pdf }) => {
      const { raceApi, readPdf } = window.planner;
      const start_dt = '2024-06-01T06:00:00';
      const body = (base_speed_kmh: number, sleep_total_s = 0): PlanBody => ({
        event: { name: 'Race', event_type: 'BRM', start_dt, gpx, cutoffs },
        athlete: {
          weight_kg: 75,
          speed_profile: { base_speed_kmh, confidence: 'low', model_source: 'generic', n_recent_rides: 0 },
        },
        fatigue: { enabled: true, model: 'twoprocess' },
        stop_total_s: 18 * 3600,
        sleep_total_s,
      });
      const timelineOf = async (request: PlanBody) => {
        // A failed answer has to throw. Otherwise a quick error would be reported as a fast plan.
        const answer = await raceApi.timeline(request);
        if (!answer.ok) throw new Error(answer.error);
        return answer.timeline;
      };
      /** The app reads these once, when the route is picked. */
      const placesOf = async () => {
        const places = await raceApi.pois({ gpx, poi_gpx: gpx });
        if (!places.ok) throw new Error(places.error);
        return places;
      };
      let pois: Awaited<ReturnType<typeof placesOf>> | undefined;
      /** Computes everything that the results show. The usual sleep needs a second timeline. */
      const wholePlan = async (speed: number) => {
        // Only the first plan reads the places, so `first` includes that time and `again` doesn't.
        pois ??= await placesOf();
        // The first timeline is computed with no sleep, just to learn how much is suggested. The
        // second one includes that sleep, and its arrival times feed the three calls below.
        const { sleep_suggested_s } = await timelineOf(body(speed));
        const timeline = await timelineOf(body(speed, sleep_suggested_s));
        const eta = timeline.controls.map(({ distance_km: km, arrival_dt: dt }) => ({ km, dt }));
        await Promise.all([
          raceApi.alerts({ gpx, timeline, pois }),
          raceApi.openRefills(pois, [{ km: 0, dt: start_dt }, ...eta]),
          raceApi.days({ timeline, pois }),
        ]);
      };
      const timed = async (work: () => Promise<unknown>) => {
        const startMs = performance.now();
        await work();
        return performance.now() - startMs;
      };

      let longestStop = 0;
      let lastMs = performance.now();
      const watch = setInterval(() => {
        // The timer should fire every 4 ms, and whatever goes beyond that is time when the page
        // couldn't respond. A tick that comes 104 ms after the last one counts as a freeze of 100
        // ms.
        longestStop = Math.max(longestStop, performance.now() - lastMs - 4);
        lastMs = performance.now();
      }, 4);
      // The properties are evaluated from top to bottom and each is awaited, so the measurements
      // don't overlap. The three timeline figures use different speeds, so none of them repeats an
      // earlier request.
      const measured = {
        first: await timed(() => wholePlan(25)),
        again: await timed(() => wholePlan(26)),
        whatIf: await timed(() => timelineOf(body(27))),
        sleepOptions: await timed(() => raceApi.sleepOptions(body(25), () => {})),
      };
      const planning = longestStop;
      // The planning result is kept and the maximum starts again from zero, so that `pdfStop`
      // covers only the reading of the PDF.
      longestStop = 0;
      const pdfMs = await timed(async () => {
        const result = await readPdf(pdf);
        if (!result.ok) throw new Error(result.error);
      });
      clearInterval(watch);
      return { ...measured, pdf: pdfMs, longestStop: planning, pdfStop: longestStop };
    },
    { gpx: brevet.gpx, cutoffs, pdf },
  );
}
