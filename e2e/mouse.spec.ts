/*
 * Checks the app in a desktop window with a mouse and a keyboard instead of touch. Positions are
 * read from bounding boxes and passed to raw mouse actions, because Playwright's own clicks would
 * scroll elements into view and so hide a choice that a user can't reach. Several tests first plug
 * in the virtual watch and wait for SYNCED, so that its screens and activities are there.
 */
import { expect, test } from './app.ts';
import { onDesk } from './desk.ts';
import { openScreen } from './steps.ts';

test.use({
  isMobile: false,
  hasTouch: false,
  // A desktop window, which shows its scroll bars.
  launchOptions: [
    ({ launchOptions }, use) => use({ ...launchOptions, ignoreDefaultArgs: ['--hide-scrollbars'] }),
    { scope: 'worker' },
  ],
});

test('a plain mouse can reach all choices, however wide the window is', async ({ page }) => {
  await page.goto('/');
  await onDesk(page, 'Ambit3 Peak', 'plug');
  await expect(page.getByRole('button', { name: /^SYNCED/ })).toBeVisible();
  await openScreen(page, 'POIs');
  await expect(page.getByRole('radio', { name: 'Waypoint' })).toBeChecked();

  // Both widths use the same page, so the second pass starts with the row as the first one left
  // it.
  for (const [width, name] of [
    [412, 'Building'],
    [1440, 'Cave'],
  ] as const) {
    await page.setViewportSize({ width, height: 900 });
    const choices = (await page.getByRole('radiogroup', { name: 'Type' }).boundingBox())!;
    // If there is a scroll bar, its handle is at the right end.
    const barY = choices.y + choices.height - 5;
    await page.mouse.move(choices.x + choices.width - 40, barY);
    await page.mouse.down();
    // Drags from 40 pixels inside the right edge to the left edge, which brings the start of the
    // row into view. Without a scroll bar the drag falls on the row itself, and the choice must
    // still react to the click afterwards.
    await page.mouse.move(choices.x, barY, { steps: 5 });
    await page.mouse.up();
    const choice = page.getByRole('radio', { name });
    // Measured after the drag, because scrolling moves the choice within the window.
    const { x, y, width: across, height } = (await choice.boundingBox())!;
    // Unlike Playwright's own click on an element, this doesn't scroll it into view.
    await page.mouse.click(x + across / 2, y + height / 2);
    await expect(choice).toBeChecked({ timeout: 5000 });
  }
});

test('the keyboard goes to the current choice, and shows the whole of each one', async ({ page }) => {
  await page.setViewportSize({ width: 412, height: 900 });
  await page.goto('/');
  await onDesk(page, 'Ambit3 Peak', 'plug');
  await expect(page.getByRole('button', { name: /^SYNCED/ })).toBeVisible();
  await openScreen(page, 'Activities');
  // Focusing doesn't click, so the sorting stays as it is.
  await page.getByRole('button', { name: 'Ascent' }).focus();
  await page.keyboard.press('Tab');
  const calories = page.getByRole('button', { name: 'Calories' });
  await expect(calories).toBeFocused();
  // A ratio of 1 demands the whole button. One that is cut off at the edge of the row would fail.
  await expect(calories).toBeInViewport({ ratio: 1 });

  await page.goto('/');
  await openScreen(page, 'POIs');
  await page.getByRole('textbox', { name: 'Longitude' }).press('Tab');
  // Tab enters a radio group at its checked choice, which is Waypoint here, and not at its first
  // one.
  await expect(page.getByRole('radio', { name: 'Waypoint' })).toBeFocused();
});

test('a wide window has two columns, and shows a sheet in its middle', async ({ page }) => {
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.goto('/');
  await page.getByRole('link', { name: 'Calendar', exact: true }).click();
  const titles = page.getByRole('main').getByRole('heading', { name: /\d{4}$/ });
  // Waits for both titles, because `boundingBox` reads the position at once.
  await expect(titles).toHaveCount(2);
  const [month, list] = await Promise.all([titles.first().boundingBox(), titles.last().boundingBox()]);
  // The list must begin to the right of where the month's title ends, and at nearly the same
  // height. Stacked columns would fail both checks.
  expect(list!.x).toBeGreaterThan(month!.x + month!.width);
  expect(Math.abs(list!.y - month!.y)).toBeLessThan(20);

  await page.goto('/');
  await page.getByRole('link', { name: 'Settings', exact: true }).click();
  await page.getByRole('button', { name: /intervals\.icu$/ }).click();
  // The sheet itself has the focus.
  const sheet = (await page.getByRole('dialog').locator(':focus').boundingBox())!;
  // The window is 900 pixels high, so its middle is at 450. A sheet at 200 with a height of 500
  // fits exactly.
  expect(Math.abs(sheet.y + sheet.height / 2 - 450)).toBeLessThan(2);
});

test('a mouse selects text on an activity’s page, and doesn’t turn to the next one', async ({ page }) => {
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.goto('/');
  await onDesk(page, 'Ambit3 Peak', 'plug');
  await expect(page.getByRole('button', { name: /^SYNCED/ })).toBeVisible();
  await page.getByRole('button', { name: /^Last Activity/ }).click();
  await expect(page.getByRole('tab', { name: 'Laps' })).toBeVisible();
  const { x, y, height } = (await page.getByText('Max heart rate').boundingBox())!;
  await page.mouse.move(x + 200, y + height / 2);
  await page.mouse.down();
  // Moves left in ten steps, as a swipe would, so a page that treats the mouse like a finger would
  // react.
  await page.mouse.move(x, y + height / 2, { steps: 10 });
  await page.mouse.up();
  expect(await page.evaluate(() => String(getSelection()))).toContain('Max heart rate');
});
