/*
 * Changes settings of several simulated watches in the app, and checks on the desk that each
 * change has arrived. `startWith` plugs a watch in and opens its settings, `choose` and `enter`
 * operate the fields, and `expectOnWatch` waits for the desk to report the old and the new value.
 * The desk shows values as the watch holds them, so they can differ from what was typed. The last
 * two tests cover a sync without any input and a change of watch while the settings are open.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './app.ts';
import { deskStatus, onDesk } from './desk.ts';
import { connectIntervals, openScreen } from './steps.ts';

/**
 * Needs the start screen, where the menu is. The heading shows that the settings belong to the
 * expected watch.
 */
async function openSettings(page: Page, watch: string): Promise<void> {
  await openScreen(page, 'Watch settings');
  await expect(page.getByRole('heading', { name: `Suunto ${watch} Settings` })).toBeVisible();
}

async function startWith(page: Page, watch: string): Promise<void> {
  await page.goto('/');
  await onDesk(page, watch, 'plug');
  await openSettings(page, watch);
}

/**
 * The name of a box contains its current choice, such as “Units: Advanced”. Waiting until the box
 * has its new name and is enabled keeps the next step from coming too early.
 */
async function choose(page: Page, setting: string, choice: string): Promise<void> {
  await page.getByRole('combobox', { name: setting }).click();
  await page.getByRole('radio', { name: choice, exact: true }).click();
  await expect(page.getByRole('combobox', { name: `${setting}: ${choice}` })).toBeEnabled();
}

/**
 * Doesn't wait for the result, because a value may also be refused, as 250 is below. The caller
 * checks what happened.
 */
async function enter(page: Page, setting: string, value: string): Promise<void> {
  await page.getByRole('textbox', { name: setting }).fill(value);
  await page.getByRole('button', { name: `Save: ${setting}` }).click();
}

/** The desk shows the change as soon as it is on the watch. */
const expectOnWatch = (page: Page, watch: string, change: string) =>
  expect.poll(() => deskStatus(page, watch)).toContain(`Changed: ${change}`);

test('choices, numbers and the birth year reach an Ambit3, and are still there after a restart', async ({
  page,
}) => {
  const watch = 'Ambit3 Peak';
  await startWith(page, watch);
  // Single units can be chosen only after Units is set to Advanced.
  await expect(page.getByRole('combobox', { name: 'Distance: km' })).toBeDisabled();
  await choose(page, 'Units', 'Advanced');
  await expectOnWatch(page, watch, 'Units 0 → 2');
  await choose(page, 'Distance', 'miles');
  await enter(page, 'Max heart rate', '250');
  const alert = page.getByRole('alertdialog');
  await expect(alert).toContainText('250 is out of range. Enter 30 to 240.');
  await alert.getByRole('button', { name: 'OK' }).click();
  await enter(page, 'Max heart rate', '181');
  // The old value is still 188, which proves that the refused 250 never reached the watch.
  await expectOnWatch(page, watch, 'Highest heart rate 188 → 181');
  await enter(page, 'Birth year', '1990');
  // Only the year is entered, so the day and the month must stay as they were.
  await expectOnWatch(page, watch, 'Birth date 1985-04-12 → 1990-04-12');

  // The watch remains plugged in on the desk, so it is enough to open its settings again.
  await page.goto('/');
  await openSettings(page, watch);
  await expect(page.getByRole('combobox', { name: 'Distance: miles' })).toBeEnabled();
  await expect(page.getByRole('textbox', { name: 'Max heart rate' })).toHaveValue('181');
  await expect(page.getByRole('textbox', { name: 'Birth year' })).toHaveValue('1990');
});

test('a Traverse shows the settings of a switch once it is on', async ({ page }) => {
  await startWith(page, 'Traverse');
  // The minutes belong to the switch, and appear only when it is on.
  await expect(page.getByText('Sunrise alert before')).toBeHidden();
  await page.getByRole('switch', { name: 'Sunrise alert' }).click();
  await expect(page.getByRole('textbox', { name: 'Sunrise alert before' })).toHaveValue('30');
  await expectOnWatch(page, 'Traverse', 'Sunrise alert 0 → 1');
});

test('the home of a Dedozev is chosen on the map', async ({ page }) => {
  await startWith(page, 'Dedozev');
  await page.getByRole('button', { name: 'Map: Home latitude' }).click();
  const map = page.frameLocator('iframe[title="Map"]');
  // The map has its own document in a frame. Its zoom button shows that it is ready for a click.
  await map.getByRole('button', { name: 'Zoom in' }).waitFor();
  // The position is measured from the upper left corner of the frame.
  await page.locator('iframe[title="Map"]').click({ position: { x: 100, y: 200 } });
  await expect(page.getByText('45.8990° N, 6.1290° E')).toBeHidden();
  await page.getByRole('button', { name: 'Use this point' }).click();
  const latitude = page.getByRole('textbox', { name: 'Home latitude' });
  await expect(latitude).not.toHaveValue('45.899000');
  // The field has six decimals but the desk shows four, so the value is shortened in the same way,
  // as 45.899000 would become 45.8990.
  const chosen = Number(await latitude.inputValue()).toFixed(4);
  await page.getByRole('button', { name: 'Save: Home latitude' }).click();
  // Only the latitude was saved, so the longitude on the watch is still the old one.
  await expectOnWatch(page, 'Dedozev', `Home 45.8990, 6.1290 → ${chosen}, 6.1290`);
});

test('a first-generation watch accepts its settings one by one', async ({ page }) => {
  await startWith(page, 'Ambit 2');
  await enter(page, 'Weight', '68,35');
  // This watch holds the weight in hundredths: 68,35 becomes 6835, and the field then shows it
  // with a point.
  await expectOnWatch(page, 'Ambit 2', 'Weight 7250 → 6835');
  await expect(page.getByRole('textbox', { name: 'Weight' })).toHaveValue('68.35');
  await expect(page.getByRole('switch', { name: 'Storm alarm' })).toBeHidden();
});

test('after a sync, the watch has its owner’s activity class', async ({ page }) => {
  await page.goto('/');
  await connectIntervals(page);
  await onDesk(page, 'Ambit3 Sport', 'plug');
  // Nothing was entered for this. The change comes from the sync, with the training log connected
  // before the watch was plugged in.
  await expectOnWatch(page, 'Ambit3 Sport', 'Activity class 75 → 70');
});

test('the settings say what to do when their watch is unplugged, and show the next watch automatically', async ({
  page,
}) => {
  await startWith(page, 'Ambit3 Peak');
  await onDesk(page, 'Ambit3 Peak', 'unplug');
  await expect(page.getByText(/^No watch is connected\./)).toBeVisible();
  // The settings stay visible without a watch, but can't be changed.
  await expect(page.getByRole('combobox', { name: 'Language' })).toBeDisabled();
  await onDesk(page, 'Traverse', 'plug');
  // The page wasn't reloaded or left in between. The small “s” makes no difference, because names
  // given as text match in any case.
  await expect(page.getByRole('heading', { name: 'Suunto Traverse settings' })).toBeVisible();
  await expect(page.getByRole('combobox', { name: 'Language' })).toBeEnabled();
});
