import type { Page } from '@playwright/test';
import { products } from '../stand-ins/foods.ts';
import { expect, test } from './app.ts';
import { launchBeforeBarcode } from './barcodeFilm.ts';
import { longPress, openScreen } from './steps.ts';

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();
const tile = (page: Page, label: string) => page.getByRole('button', { name: new RegExp(label) });

/** Shows the feature in the menu, connects the store at that address, and opens the screen. */
async function openGlimra(page: Page, store?: string) {
  await page.goto('/');
  await openScreen(page, 'Settings');
  await page.getByRole('switch', { name: 'Glimra' }).click();
  if (store) {
    await press(page, 'Glimra');
    const address = page.getByRole('textbox', { name: 'Glimra store address' });
    await address.fill(store.replace('http://', ''));
    await page.getByRole('textbox', { name: 'Glimra token' }).fill('shared');
    await press(page, 'Save');
    await expect(page.getByText(/^The address must begin with/)).toBeVisible();
    await press(page, 'OK');
    await address.fill(store);
    await press(page, 'Save');
    await expect(page.getByText('Your Glimra store is saved.')).toBeVisible();
    await press(page, 'OK');
  }
  await page.goto('/');
  await openScreen(page, 'Glimra');
}

test('a day of fasting, meals, coffee and water', async ({ page }) => {
  await openGlimra(page);
  await tile(page, 'tap to start').click();
  await expect(tile(page, 'tap to stop')).toContainText('0%');
  await tile(page, 'coffee').click();
  await tile(page, 'water').click();
  await longPress(page, tile(page, 'water'));
  await page.getByRole('button', { name: /^Large bottle/ }).click();
  await expect(tile(page, 'water')).toContainText('1.0 L');
  await press(page, 'Other drinks');
  await page.getByRole('button', { name: /^Cappuccino/ }).click();
  await expect(tile(page, 'tap to start')).toBeVisible();
  await press(page, 'Undo');
  await expect(tile(page, 'tap to stop')).toBeVisible();
  await press(page, 'Other drinks');
  await page.getByRole('button', { name: /^Black tea/ }).click();
  await expect(tile(page, 'coffee')).toContainText('1');
  await expect(tile(page, 'kcal eaten')).toContainText('5');

  await tile(page, 'kcal eaten').click();
  await page.getByRole('textbox', { name: 'Food or barcode' }).fill('quiche (lorraine)');
  await page.keyboard.press('Enter');
  await page
    .getByRole('button', { name: /^Quiche lorraine/ })
    .first()
    .click();
  await expect(page.getByRole('textbox', { name: 'Weight' })).toHaveValue('150');
  await press(page, 'Back');
  await page.getByRole('textbox', { name: 'Food or barcode' }).fill('banana');
  await press(page, 'Search');
  await page.getByRole('button', { name: /^Banana.*USDA/ }).click();
  await expect(page.getByText('Logging this ends your fast.')).toBeVisible();
  await page.getByRole('textbox', { name: 'Weight' }).fill('200');
  await press(page, 'Log meal');
  await expect(tile(page, 'kcal eaten')).toContainText('183');
  await expect(tile(page, 'tap to start')).toBeVisible();

  await tile(page, 'kcal eaten').click();
  await expect(page.getByRole('button', { name: /^Banana/ })).toBeVisible();
  await page.getByRole('textbox', { name: 'Calories only' }).fill('317');
  await press(page, 'Log');
  await page.reload();
  await expect(tile(page, 'kcal eaten')).toContainText('500');
});

test('two phones share their logs, and one reads a barcode', async ({
  baseURL,
  page,
  standIns,
}, testInfo) => {
  const store = `${standIns.address}/glimra`;
  const product = products.find(({ name }) => name === 'Muesli')!;
  const browser = await launchBeforeBarcode(product.code, testInfo.outputPath('muesli.y4m'));
  const other = await (await browser.newContext({ baseURL, locale: 'en-GB' })).newPage();
  await openGlimra(other, store);
  await tile(other, 'kcal eaten').click();
  await press(other, 'Scan');
  await other.getByRole('button', { name: /^Muesli/ }).click();
  await expect(other.getByRole('textbox', { name: 'Weight' })).toHaveValue('50');
  await press(other, 'Log meal');
  await expect(tile(other, 'kcal eaten')).toContainText('183');

  await openGlimra(page, store);
  await expect(tile(page, 'kcal eaten')).toContainText('183');
  await tile(page, 'water').click();
  await tile(page, 'tap to start').click();
  await expect(tile(page, 'tap to stop')).toBeVisible();
  await expect
    .poll(() =>
      standIns.log('glimra').some(({ method, body }) => method === 'POST' && body.includes('-fast')),
    )
    .toBe(true);
  await other.reload();
  await expect(tile(other, 'water')).toContainText('0.25 L');
  await expect(tile(other, 'tap to stop')).toBeVisible();
  await browser.close();
});
