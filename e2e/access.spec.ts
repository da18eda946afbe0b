/*
 * Checks that the app can be used with the keyboard alone and with enlarged letters. The keyboard
 * test goes through `press` and `open`, which focus an element before they send a key, and then
 * looks at where the focus has landed. The two tests of text size change the root font size, one
 * after loading and one before the page's own scripts run. The last of them also measures the
 * laid-out texts on several screens.
 */
import type { Page } from '@playwright/test';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toPlainGpx } from '../src/virtual/generator/encodeGpx.ts';
import { expect, test } from './app.ts';
import { onDesk } from './desk.ts';
import { openScreen, pickFile } from './steps.ts';

/**
 * A locator is looked up anew at each check, so this follows the focus as it moves.
 */
const focused = (page: Page) => page.locator(':focus');
/** Presses a button with the keyboard, after moving the focus to it. */
async function press(page: Page, name: string | RegExp) {
  const button = page.getByRole('button', { name }).first();
  // A button can't take the focus while it is disabled for a moment.
  await expect(async () => {
    await button.focus();
    // The short limit lets a failed attempt end early, so that `toPass` can focus the button
    // again.
    await expect(button).toBeFocused({ timeout: 500 });
  }).toPass();
  // The key goes to whatever has the focus, which is why the check above must pass first.
  await page.keyboard.press('Enter');
}

/** Opens a screen from the menu of the start screen. */
async function open(page: Page, screen: string) {
  await page.goto('/');
  await press(page, 'Menu');
  await page.getByRole('link', { name: screen, exact: true }).focus();
  await page.keyboard.press('Enter');
  await expect(focused(page)).toHaveText(screen, { ignoreCase: true });
}

test('the focus moves to new content, and back to where it came from', async ({ page }) => {
  await page.goto('/');
  await press(page, 'Menu');
  await page.keyboard.press('Escape');
  await expect(focused(page)).toHaveAccessibleName('Menu');
  await open(page, 'Settings');

  // The menu entries of these two names are opened further down, after their switches have been
  // pressed here.
  for (const name of ['Race plan', 'Glimra']) {
    await page.getByRole('switch', { name }).focus();
    await page.keyboard.press('Space');
  }
  await press(page, /Bluetooth scale$/);
  await page.keyboard.press('Escape');
  await expect(focused(page)).toHaveAccessibleName(/Bluetooth scale$/);

  await open(page, 'Glimra');
  await press(page, /kcal eaten/);
  await page.keyboard.type('banana');
  await page.keyboard.press('Enter');
  await press(page, /^Banana.*USDA/);
  // The pressed button is gone, but the sheet is still open.
  await expect(page.getByRole('dialog').locator(':focus')).toHaveCount(1);

  await open(page, 'Race plan');
  const ride = toPlainGpx(generateActivity('ride', 1, { minutes: 60 }));
  await pickFile(page, page.getByRole('button', { name: 'Load GPX' }), 'ride.gpx', ride);
  await press(page, 'Next ▸');
  await expect(focused(page)).toHaveText('When do you start?');
});

test('letters grow with the text size of the browser', async ({ page }) => {
  await page.goto('/');
  const title = page.getByRole('banner').getByRole('heading');
  await expect(title).toHaveCSS('font-size', '16px');
  // This has the same effect as the browser's own setting.
  await page.addStyleTag({ content: 'html { font-size: 24px; }' });
  // The title keeps its size of one root unit: it grows from 16 to 24 pixels together with the
  // root.
  await expect(title).toHaveCSS('font-size', '24px');
});

test('with letters twice as large, all texts fit a small phone, and no figure or word is cut', async ({
  page,
}) => {
  await page.setViewportSize({ width: 360, height: 640 });
  await page.addInitScript(() => {
    // The script runs at each navigation, possibly before the root element exists, so it waits for
    // that element. 32 pixels are twice the usual 16.
    new MutationObserver((_, observer) => {
      if (!document.documentElement) return;
      document.documentElement.style.fontSize = '32px';
      observer.disconnect();
    }).observe(document, { childList: true });
  });
  /** Texts that end outside the window, figures that are cut to "…", and words that are broken across lines. */
  const faults = () =>
    page.getByRole('main').evaluate((main) => {
      const word = new Range();
      const isInTwoLines = (node: ChildNode) =>
        node instanceof Text &&
        [...node.data.matchAll(/[\p{L}\d]+/gu)].some(({ 0: letters, index }) => {
          word.setStart(node, index);
          word.setEnd(node, index + letters.length);
          // The parts of a word on one line share their top edge, so a second top means a second
          // line.
          return new Set([...word.getClientRects()].map(({ top }) => top)).size > 1;
        });
      return [...main.querySelectorAll<HTMLElement>('div[dir=auto], h1, h2, h3')]
        .filter((text) => text.checkVisibility() && text.textContent)
        .filter((text) => {
          // Only texts that begin with a digit count as figures; other texts may be shortened. The
          // extra pixel allows for rounding, as both widths are whole numbers.
          const isCut = /^\d/.test(text.textContent) && text.scrollWidth > text.clientWidth + 1;
          const isOut = text.getBoundingClientRect().right > innerWidth;
          return isCut || isOut || [...text.childNodes].some(isInTwoLines);
        })
        .map((text) => text.textContent);
    });
  await page.goto('/');
  await onDesk(page, 'Ambit3 Peak', 'plug');
  // An empty screen has no faults either, so each check first waits for content that belongs to
  // the screen.
  await expect(page.getByRole('button', { name: /^SYNCED/ })).toBeVisible();
  await expect.poll(faults).toEqual([]);
  await page.getByRole('button', { name: /^Last Activity/ }).click();
  await expect(page.getByRole('tab', { name: 'Laps' })).toBeVisible();
  await expect.poll(faults).toEqual([]);

  await page.goto('/');
  await openScreen(page, 'Settings');
  await expect(page.getByText(/^Strava · /)).toBeVisible();
  await expect.poll(faults).toEqual([]);

  await page.goto('/');
  await openScreen(page, 'Sport Modes');
  await page.getByRole('button', { name: /^Running Screens/ }).click();
  await expect(page.getByText('Change', { exact: true }).first()).toBeVisible();
  await expect.poll(faults).toEqual([]);
});
