/*
 * Fills the library with ten runs and then checks the list's sorting, the totals, the calendar and
 * the handling of a long press. The tracks are put in place before the app is opened, so it finds
 * them when it starts. The runs differ in date and length, which makes each order recognisable by
 * its first card.
 */
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toGpx } from '../src/virtual/generator/encodeGpx.ts';
import { expect, test } from './app.ts';
import { openScreen, putStrayTracks } from './steps.ts';

/** Ten runs on ten days. Each is longer than the one before. */
const runs = Array.from({ length: 10 }, (_, at) =>
  toGpx(generateActivity('run', 1, { startMs: Date.UTC(2026, 4, 1 + at, 8), minutes: 20 + at })),
);

test('stray tracks are listed, sorted and counted', async ({ page }) => {
  const cards = page.getByRole('button', { name: /^Running, / });
  // An image from the same origin doesn't start the app, so the tracks are there before it first
  // looks.
  await page.goto('/icon.svg');
  await putStrayTracks(page, runs);
  await page.goto('/');
  await openScreen(page, 'Activities');
  await expect(cards.first()).toHaveAccessibleName('Running, 10/05/2026');

  // The second half of a double tap mustn't close the menu again.
  await page.getByRole('button', { name: 'Map' }).dblclick();
  await page.getByRole('radio', { name: 'List' }).click();
  await expect(cards).toHaveCount(10);
  await page.getByRole('button', { name: 'Calories' }).click();
  await page.getByRole('radio', { name: 'Avg HR' }).click();
  // The button takes the name of the value chosen in its menu, so "Calories" has become "Avg HR".
  await page.getByRole('button', { name: 'Avg HR' }).click();
  await page.getByRole('radio', { name: 'Sort ascending' }).click();
  await expect(page.getByRole('button', { name: 'Avg HR ↑' })).toBeVisible();
  await page.getByRole('button', { name: 'Duration' }).click();
  await page.getByRole('radio', { name: 'Sort ascending' }).click();
  // The runs last 20 to 29 minutes in order of date, so the shortest is that of 1 May. The list
  // started with 10 May.
  await expect(cards.first()).toHaveAccessibleName('Running, 01/05/2026');
  await expect(cards.first()).toContainText(/\d+ bpm/);

  await page.getByRole('button', { name: 'Totals' }).click();
  await page.getByRole('button', { name: '2026', exact: true }).click();
  await expect(page.getByText('Across 10 activities with a GPS track')).toBeVisible();
  await page.goBack();
  await page.getByRole('button', { name: 'Calendar' }).click();
  const previous = page.getByRole('button', { name: /20\d\d$/ }).first();
  const shown = page.getByRole('heading', { name: /20\d\d$/ }).first();
  // Goes back one month at a time, so the calendar must open at May 2026 or later.
  while ((await shown.textContent()) !== 'May 2026') await previous.click();
  await page.getByRole('button', { name: '03/05/2026, 1 activity' }).click();
  await expect(page.getByRole('heading', { name: '03/05/2026' })).toBeVisible();
});

test('scrolling a busy list isn’t a long press', async ({ page }) => {
  await page.goto('/icon.svg');
  await putStrayTracks(page, runs);
  await page.goto('/');
  await openScreen(page, 'Activities');
  // The newest run is at the top of the list, so scrolling down by 600 pixels takes it out of
  // view.
  const last = page.getByRole('button', { name: 'Running, 10/05/2026' });
  await expect(page.getByRole('button', { name: 'Running, 01/05/2026' })).toBeAttached();

  // If a page is busy for longer than a long press takes, it hears of the scrolling only afterwards.
  await last.evaluate((card) => {
    const scroll = () => {
      // Sets the position on each ancestor, because those that can't scroll ignore it.
      for (let box = card.parentElement; box; box = box.parentElement) box.scrollTop = 600;
    };
    const keepBusy = () => {
      const end = performance.now() + 900;
      // Blocks the page for 900 ms, so a long-press timer falls due before any scrolling is
      // noticed.
      while (performance.now() < end);
      setTimeout(scroll);
    };
    card.addEventListener('mousedown', () => setTimeout(keepBusy, 100), { once: true });
  });
  await last.hover();
  await page.mouse.down();
  await expect(last).not.toBeInViewport();
  // A dialog opened by mistake gets time to appear. Without the pause, the check could pass too
  // early.
  await page.waitForTimeout(300);
  await expect(page.getByRole('alertdialog')).toBeHidden();
});
