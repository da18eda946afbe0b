/*
 * Loads a generated catalogue through the app's own file import, then times how fast its list
 * opens and how fast a search reacts to each letter. Both timings go through `untilDrawn`, which
 * has to be armed before the tap or key press and hands back a function that waits for the result.
 * The import must come first, and the search uses the list that the last opening left on the
 * screen.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import type { Page } from '@playwright/test';
import { openScreen } from '../e2e/steps.ts';
import { CATALOGUE_SIZE, catalogueText } from '../src/virtual/catalog/makeCatalogue.ts';
import { type Figure, median, runs } from './figures.ts';
import { withServedApp } from './servedApp.ts';

const OPENINGS = runs(7);
const TYPED = 'moon phase';

/** Opens a catalogue of watch apps as large as the real one, and searches it letter by letter. */
export default (): Promise<Figure[]> =>
  withServedApp(async ({ newPhone }) => {
    const page = await (await newPhone()).newPage();
    await openSettings(page);
    await page.getByRole('link', { name: 'Suunto Apps' }).click();
    // The wait starts before the click, because a file chooser that opens earlier would be missed.
    const choice = page.waitForEvent('filechooser');
    await page.getByRole('button', { name: 'Import apps' }).click();
    const file = join(await mkdtemp(join(tmpdir(), 'catalogue-')), 'index.json');
    await writeFile(file, catalogueText());
    await (await choice).setFiles(file);
    await page.getByText(/^[\d,]+ apps imported$/).waitFor();
    // The file is deleted only after the app has reported the import, so it is there for as long
    // as the app may be reading it.
    await rm(dirname(file), { recursive: true });

    const openings: number[] = [];
    for (let opening = 0; opening < OPENINGS; opening++) {
      await openSettings(page);
      const drawn = await untilDrawn(page, 'click');
      await page.getByRole('link', { name: 'Suunto Apps' }).click();
      openings.push(await drawn());
    }
    const search = page.getByRole('textbox', { name: 'Search apps' });
    const letters: number[] = [];
    // This gives ten timings, one of them for the space, which is pressed by its key name. A trial
    // run types all ten too.
    for (const letter of TYPED) {
      const drawn = await untilDrawn(page, 'input');
      await search.press(letter === ' ' ? 'Space' : letter);
      letters.push(await drawn());
    }
    return [
      { name: `Suunto Apps with ${CATALOGUE_SIZE} apps: tap to rows`, value: median(openings), unit: 'ms' },
      { name: 'The same: the slowest opening', value: Math.max(...openings), unit: 'ms' },
      { name: 'A letter of its search: typed to drawn', value: median(letters), unit: 'ms' },
      { name: 'The same: the slowest letter', value: Math.max(...letters), unit: 'ms' },
    ];
  });

async function openSettings(page: Page): Promise<void> {
  await page.goto('/');
  await openScreen(page, 'Settings');
}

/**
 * Measures inside the page, from the next event of that kind to the frame that
 * shows the count of apps and their rows.
 */
async function untilDrawn(page: Page, event: 'click' | 'input'): Promise<() => Promise<number>> {
  const measured = await page.evaluateHandle((event) => {
    const result = new Promise<number>((resolve) => {
      addEventListener(
        event,
        () => {
          const start = performance.now();
          // A row counts only if it covers the point 206 across and 500 down. One from 470 to 540
          // across the full width does; one that ends exactly at 500 doesn't.
          const hasRow = () =>
            [...document.querySelectorAll('[role="button"]')].some((row) => {
              const { left, right, top, bottom } = row.getBoundingClientRect();
              return left < 206 && right > 206 && top < 500 && bottom > 500;
            });
          const isCounted = () =>
            [...document.querySelectorAll('[role="status"]')].some((line) =>
              /^[\d,]+ apps?$/.test(line.textContent ?? ''),
            );
          const look = () => {
            // The frame callback runs before its frame is painted. Waiting for one more callback
            // puts the painting of the finished rows inside the measured time.
            if (hasRow() && isCounted()) requestAnimationFrame(() => resolve(performance.now() - start));
            else requestAnimationFrame(look);
          };
          requestAnimationFrame(look);
        },
        { capture: true, once: true },
      );
    });
    // The promise is wrapped in an object because `evaluateHandle` would wait for a bare promise.
    // The caller would then never get to the tap that resolves it.
    return { result };
  }, event);
  return () => measured.evaluate(({ result }) => result);
}
