/*
 * Times the activity chart by itself, as a bare HTML page in a browser, without the rest of the
 * app. `chartData` prepares the streams and colours in Node, and they are passed into the page,
 * where all the timing happens. There, `middle` repeats one change of state, once per frame, and
 * returns a typical duration. Zooming is measured twice, first for the script alone and then with
 * the painting included.
 */
import { chromium } from '@playwright/test';
import { findBrowser } from '../scripts/browser.js';
import { buildActivityChartHtml } from '../src/activity/charts/chartHtml.ts';
import type { ChartPageData } from '../src/activity/charts/chartPageData.ts';
import { ActivityViewConfig } from '../src/activity/figures/viewConfig.ts';
import { streamsFromFit } from '../src/activity/streams/fitStreams.ts';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toFit } from '../src/virtual/generator/encodeFit.ts';
import type { Figure } from './figures.ts';

/**
 * This number is also written out in the names of the figures below, so the two have to change
 * together.
 */
const SAMPLES = 20_000;

/** Draws seven lines over 20,000 samples on a phone's screen, and moves a finger across them. */
export default async function chart(): Promise<Figure[]> {
  const browser = await chromium.launch({ executablePath: findBrowser() ?? undefined });
  try {
    const page = await browser.newPage({ viewport: { width: 390, height: 400 }, deviceScaleFactor: 2 });
    await page.setContent(buildActivityChartHtml());
    const [redraw, cursor, painted] = await page.evaluate(async (data) => {
      const { ChartPage } = window;
      if (!ChartPage) throw new Error('The chart page isn’t ready');
      ChartPage.setData(data);
      const canvases = [...document.querySelectorAll('canvas')].map((canvas) => canvas.getContext('2d')!);
      const middle = async (work: (run: number) => void, painted = false) => {
        const times: number[] = [];
        for (let run = 0; run < 60; run++) {
          await new Promise(requestAnimationFrame);
          const start = performance.now();
          work(run);
          // Reading a pixel waits until everything is painted.
          if (painted) for (const canvas of canvases) canvas.getImageData(0, 0, 1, 1);
          times.push(performance.now() - start);
        }
        // The first ten runs only warm up. Of the other 50, sorted by time, index 25 is the upper
        // of the two middle values.
        return times.slice(10).sort((a, b) => a - b)[25]!;
      };
      const last = data.st!.streams.t.length - 1;
      // Each run cuts one more sample from both ends, so no two runs in a series ask for the same
      // range. With a last index of 19,999, run 0 shows 0 to 19,999 and run 59 shows 59 to 19,940.
      const zoom = (run: number) => ChartPage.setState({ zoom: [run, last - run] });
      // The order here must match the names that take the results apart above: redraw, cursor,
      // painted. The cursor moves from sample 5,000 to 10,900 in steps of 100.
      return [
        await middle(zoom),
        await middle((run) => ChartPage.setState({ hover: 5000 + run * 100 })),
        await middle(zoom, true),
      ];
    }, chartData());
    return [
      { name: 'Seven lines over 20,000 samples: a redraw', value: redraw!, unit: 'ms' },
      { name: 'The same, painted without a graphics chip', value: painted!, unit: 'ms' },
      { name: 'A move of the cursor', value: cursor!, unit: 'ms' },
    ];
  } finally {
    await browser.close();
  }
}

function chartData(): Partial<ChartPageData> {
  // The ten extra minutes make sure that there is enough to cut from: about 343 minutes, or 20,600
  // seconds, for 20,000 samples.
  const ride = generateActivity('ride', 1, { minutes: SAMPLES / 60 + 10 });
  const st = streamsFromFit(toFit(ride), ride.samples.length);
  // All streams are cut at the same index, so that one position still means the same moment in
  // each of them.
  st.streams = Object.fromEntries(
    Object.entries(st.streams).map(([key, values]) => [key, values.slice(0, SAMPLES)]),
  ) as typeof st.streams;
  const { channels } = ActivityViewConfig;
  return {
    st,
    cfg: ActivityViewConfig,
    channels: Object.entries(channels).map(([id, channel]) => ({ ...channel, id })),
    focusId: 'hr',
    isDist: true,
    colourMode: 'speed',
    colors: {
      text: '#191B1F',
      muted: '#5E626B',
      border: '#DADCE0',
      borderStrong: '#C3C6CC',
      card: '#FFFFFF',
      cardNested: '#EFF0F2',
      background: '#ECEDEF',
      primary: '#A3212D',
      hard: '#B5652F',
      warning: '#9A7A22',
      secondary: '#5E626B',
      accent: '#C2343F',
    },
    zone: Object.fromEntries(
      ActivityViewConfig.palette.zones_light.map((colour, i) => [`z${i + 1}`, colour]),
    ),
  };
}
