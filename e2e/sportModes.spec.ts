/*
 * Edits the sport modes of a simulated watch through the app, and compares the result with what
 * the desk reads from the watch's memory. Both tests begin with `openModes`, which plugs the watch
 * in and waits for its modes to be listed. A change takes time to be written, so the tests wait
 * for a message, an enabled button or the expected content before they go on.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './app.ts';
import { contentsOf, onDesk } from './desk.ts';
import { glimpse, openScreen } from './steps.ts';

const WATCH = 'Ambit3 Sport';

/**
 * Several buttons can have the same name, for example when a dialog is open above the list. The
 * last one in the page is pressed. `exact` has no effect on a regular expression.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).last().click();

/** The sport modes appear after the watch's activities have been read. */
async function openModes(page: Page): Promise<void> {
  await page.goto('/');
  await onDesk(page, WATCH, 'plug');
  await expect(page.getByRole('heading', { name: `Suunto ${WATCH}` })).toBeVisible();
  await openScreen(page, 'Sport Modes');
  // This has to be seen while the activities are still being read. The modes follow only after
  // that.
  await expect(page.getByText('Another job is using the watch…')).toBeVisible();
  await expect(page.getByText('8 of 10 modes, 0 of 2 multisport')).toBeVisible();
}

/** A sport mode as the watch on the desk reads it from its own memory. */
const onWatch = async (page: Page, mode: string) =>
  (await contentsOf(page, WATCH)).find((content) => 'title' in content && content.title === mode);

test('a sport mode gets a new name, other fields and settings', async ({ page }) => {
  await openModes(page);
  await press(page, /^Running Screens/);

  // The accent and the euro sign must survive the way to the watch, because `onWatch` later looks
  // for exactly this title.
  await page.getByRole('textbox', { name: 'Name' }).fill('Sortie à 12 €');
  const saved = glimpse(page, /Saved on the watch/);
  await press(page, 'Rename');
  await saved;
  // 70000 is too large and 1.5 isn't whole, so both break the rule in the message.
  for (const refused of ['70000', '1.5']) {
    await page.getByRole('textbox', { name: 'Lap every (m)' }).fill(refused);
    await expect(page.getByText('The watch accepts whole numbers from 0 to 65535.')).toBeVisible();
  }
  // Here the comma separates thousands: the watch must get 1400, not 1.4.
  await page.getByRole('textbox', { name: 'Lap every (m)' }).fill('1,400');
  await press(page, 'Save: Lap every (m)');
  await expect(page.getByRole('button', { name: 'Bike pod' })).toBeEnabled();
  await press(page, 'Bike pod');
  await expect(page.getByRole('button', { name: 'Bike pod', pressed: true })).toBeEnabled();
  await page.getByRole('radio', { name: 'Screen 2' }).click();
  await press(page, 'Heart rate Change');
  await page.getByRole('textbox', { name: 'Search' }).fill('asc');
  await page.getByRole('radio', { name: 'Ascent' }).click();

  const changed = {
    settings: 'autolap 1400 m, heart-rate strap, foot pod, bike pod',
    screens: [
      [10, 28, 5],
      [33, 9, 46],
      [1, 29, 17],
    ],
  };
  await expect.poll(() => onWatch(page, 'Sortie à 12 €')).toMatchObject(changed);
  // An incomplete write would be undone.
  await expect(page.getByRole('button', { name: 'Ascent Change' })).toBeEnabled();
  await page.reload();
  await expect.poll(() => onWatch(page, 'Sortie à 12 €')).toMatchObject(changed);
});

test('modes can be created up to the watch’s limit, combined into a multisport mode, and deleted', async ({
  page,
}) => {
  // A locator is looked up anew at each use, so this one serves both sheets, although none is open
  // yet.
  const sheet = page.getByRole('dialog');
  await openModes(page);
  await press(page, '＋ Sport mode');
  await sheet.getByRole('textbox', { name: 'Name' }).fill('Monday yoga');
  await sheet.getByRole('radio', { name: 'Yoga / pilates' }).click();
  const secondStep = glimpse(page, /Saving 2\/3…/);
  await press(page, 'Create');
  await secondStep;
  await expect(page.getByText('9 of 10 modes, 0 of 2 multisport')).toBeVisible();

  await press(page, '＋ Multisport');
  await sheet.getByRole('textbox', { name: 'Name' }).fill('Odd race');
  // The order of the presses is the order of the legs. The last leg is the mode created just
  // before.
  for (const leg of ['Openwater swimming', 'Cycling', 'Monday yoga']) await press(page, `+ ${leg}`);
  await press(page, 'Create');
  await expect(page.getByText('Openwater swimming → Cycling → Monday yoga')).toBeVisible();
  // Nine sport modes and one multisport mode fill the ten places, so no further sport mode can be
  // added.
  await expect(page.getByText('The watch is full.')).toBeVisible();
  await expect(page.getByRole('button', { name: '＋ Sport mode' })).toBeDisabled();
  expect(await onWatch(page, 'Odd race')).toMatchObject({
    settings: 'Openwater swimming → Cycling → Monday yoga',
  });

  // The first press asks for confirmation, and the second confirms. It is refused as long as a
  // multisport mode uses Cycling.
  await press(page, 'Delete Cycling');
  await press(page, 'Delete');
  await expect(page.getByText('“Cycling” is part of Odd race')).toBeVisible();
  await press(page, 'OK');
  // Odd race has to go first, because it is what keeps Cycling from being deleted.
  for (const mode of ['Odd race', 'Cycling']) {
    await press(page, `Delete ${mode}`);
    await press(page, 'Delete');
    await expect.poll(() => onWatch(page, mode)).toBeUndefined();
    // The buttons must be usable again before the next round presses one.
    await expect(page.getByRole('button', { name: 'Delete Running' })).toBeEnabled();
  }
  await expect(page.getByText('8 of 10 modes, 0 of 2 multisport')).toBeVisible();
});
