/*
 * Fills a phone's storage with stray tracks before the app first starts there, then measures three
 * phases in one page: the first card after a tap, the adoption of the tracks, and swipes through
 * the list. The order matters, since each phase continues from the state that the last one left.
 * `watchFrames` runs a frame loop inside the page while its `work` drives the page from outside,
 * and both meet again when the figures are collected.
 */
import type { Page } from '@playwright/test';
import { putStrayTracks, strayDays } from '../e2e/steps.ts';
import { HOUR_MS } from '../src/base/calendarDays.ts';
import { fmtDate } from '../src/base/dates.ts';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toGpx } from '../src/virtual/generator/encodeGpx.ts';
import { amount, type Figure } from './figures.ts';
import { withServedApp } from './servedApp.ts';
import { tapToDrawn } from './tapToDrawn.ts';

const TRACKS = amount(1000, 40);
const SWIPES = amount(50, 2);

/** Turns a thousand stray track files into activities, then swipes through their list. */
export default (): Promise<Figure[]> =>
  withServedApp(async ({ newPhone }) => {
    const page = await (await newPhone()).newPage();
    // A page at the same address, but without the app.
    await page.goto('/icon.svg');
    // Only twenty runs are generated, however many files `TRACKS` asks for, which keeps the
    // preparation short.
    const texts = Array.from({ length: 20 }, (_, seed) =>
      toGpx(generateActivity('run', seed, { startMs: 8 * HOUR_MS, minutes: 60 })),
    );
    await putStrayTracks(page, texts, { count: TRACKS });
    await page.goto('/');
    await page.getByRole('button', { name: 'Menu' }).tap();
    await page.waitForTimeout(1000);
    const first = tapToDrawn(page, '[role="button"][aria-label^="Running, "]');
    await page.getByRole('link', { name: 'Activities', exact: true }).tap();
    const { drawnMs } = await first;
    const days = strayDays(TRACKS);
    // The cards of the first and the last day stand for the whole list. Watching starts after the
    // first card is drawn, so earlier freezes are not in this figure.
    const adopting = await watchFrames(page, async () => {
      for (const day of [days[0]!, days.at(-1)!])
        await page.getByRole('button', { name: `Running, ${fmtDate(day)}` }).waitFor();
    });
    const swiping = await watchFrames(page, () => swipe(page));
    return [
      { name: `The list with ${TRACKS} stray tracks: tap to card`, value: drawnMs, unit: 'ms' },
      { name: `Adopting ${TRACKS} tracks: longest freeze`, value: adopting.longestMs, unit: 'ms' },
      { name: 'Swiping through the list: longest freeze', value: swiping.longestMs, unit: 'ms' },
      { name: 'The same: frames with a missing card', value: swiping.blankPercent, unit: '%' },
    ];
  });

/** Measures what a person sees during `work`: the longest freeze, and how many frames lack a card. */
async function watchFrames(page: Page, work: () => Promise<void>) {
  // A handle keeps pointing at the object inside the page. A plain `evaluate` would return a copy,
  // and setting `isOver` on that would never stop the loop.
  const watching = await page.evaluateHandle(() => {
    const seen = { longestMs: 0, frames: 0, blanks: 0, isOver: false };
    let last = performance.now();
    const hasCard = (y: number) =>
      // Cards are 12 points apart, so one of the two positions is on a card.
      [y, y + 14].some((place) => document.elementFromPoint(206, place)?.closest('[role="button"]'));
    const look = (now: number) => {
      // A frame's timestamp can be slightly older than the first `last`. The maximum with the old
      // value drops such a negative difference.
      seen.longestMs = Math.max(seen.longestMs, now - last);
      last = now;
      seen.frames++;
      // A frame counts once, however many of the four heights lack a card: 3 such frames out of
      // 200 give 1.5%.
      if (![250, 450, 650, 850].every(hasCard)) seen.blanks++;
      if (!seen.isOver) requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
    return seen;
  });
  await work();
  return watching.evaluate((seen) => {
    seen.isOver = true;
    return { longestMs: seen.longestMs, blankPercent: (100 * seen.blanks) / seen.frames };
  });
}

async function swipe(page: Page) {
  const devTools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...ys: number[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints: ys.map((y) => ({ x: 206, y })) });
  for (let at = 0; at < SWIPES; at++) {
    await touch('touchStart', 850);
    // Six moves take the finger from 850 up to 250, which scrolls the list down.
    for (let y = 750; y >= 250; y -= 100) await touch('touchMove', y);
    await touch('touchEnd');
    await page.waitForTimeout(150);
  }
}
