import type { Page } from '@playwright/test';
import { generateBrevet } from '../src/virtual/generator/brevet.ts';
import { cardRoadbook } from '../src/virtual/generator/roadbook.ts';
import { expect, test } from './app.ts';
import { downloaded, openScreen, pickFile } from './steps.ts';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('a randonneur plans a 600 km brevet from its GPX and its roadbook', async ({ page }) => {
  const brevet = generateBrevet(600);
  const field = (name: string) => page.getByRole('textbox', { name });
  const saturday = new Date();
  saturday.setDate(saturday.getDate() + ((6 - saturday.getDay() + 7) % 7 || 7));
  const control = (name: string) => page.getByRole('group', { name });

  await page.goto('/');
  await openScreen(page, 'Settings');
  await page.getByRole('switch', { name: 'Race plan' }).press('Space');
  await page.goto('/');
  await openScreen(page, 'Race plan');

  await pickFile(page, page.getByRole('button', { name: 'Load GPX' }), 'Brevet 600.gpx', brevet.gpx);
  await expect(page.getByText(/Brevet 600\.gpx\s+·\s+603\.46 km/)).toBeVisible();
  await press(page, 'Next ▸');
  await field('Date').fill(saturday.toLocaleDateString('sv'));
  await field('Time').fill('6h00');
  await press(page, 'Next ▸');
  await field('Speed on a flat road').fill('26');
  await press(page, 'Next ▸');
  await expect(field('Food & rest stops')).toHaveValue('7');
  await field('Sleep').fill('2');
  await press(page, 'Next ▸');
  await press(page, 'Next ▸');
  await press(page, 'Import roadbook');
  await pickFile(page, page.getByRole('button', { name: 'From PDF…' }), 'roadbook.pdf', cardRoadbook(brevet));
  await expect(page.getByText('Imported 8 controls from the roadbook.')).toBeVisible();
  const closing = field('C3 Le Mans: closes');
  const [right, wrong] = [await closing.inputValue(), '07:27'];
  await closing.fill(wrong);
  await expect(control('C3 Le Mans')).toContainText('is the closing time right?');
  await closing.fill(right);
  await expect(page.getByText('is the closing time right?')).toBeHidden();
  await press(page, 'See my plan ▸');

  await expect(page.getByText(/You'd finish ~Sun \d\d:\d\d — about .* inside the limit/)).toBeVisible();
  await expect(control('C4 Tours')).toContainText(/sleep 2h(?!\s\d)/);
  // It closes on the next day.
  await expect(control('C4 Tours')).toContainText(/Sun \d\d:\d\d/);
  await expect(control('C5 Saumur')).toContainText(/🌙.*wind/s);
  await page.getByRole('slider', { name: 'Speed' }).press('ArrowLeft');
  await expect(page.getByRole('status').filter({ hasText: 'NEW FINISH' })).toContainText(
    /\+\d+(\smin|h.*)finish change/,
  );
  await press(page, 'Try sleep plans');
  await page.getByRole('button', { name: /^Use / }).first().click();
  await expect(page.getByText(/[Ss]leep (\dh\s\d+m|[^2]h)/).first()).toBeVisible();

  await press(page, 'Save scenario');
  await field('Scenario name').fill('With a bed');
  await press(page, 'Save');
  await expect(page.getByText('Scenario saved.')).toBeVisible();
  await press(page, 'Save scenario');
  await field('Scenario name').fill('With a bed');
  await press(page, 'Save');
  await expect(page.getByText('There is already a scenario named “With a bed”.')).toBeVisible();
  await press(page, 'Cancel');
  const roadbook = await downloaded(page, page.getByRole('button', { name: 'Export roadbook' }));
  expect(roadbook.name).toBe('Brevet 600 roadbook.txt');

  await page.goto('/');
  await openScreen(page, 'Race plan');
  await expect(page.getByText(/You'd finish ~/)).toBeVisible();
  await press(page, 'Open With a bed');
  await expect(page.getByText(/[Ss]leep (\dh\s\d+m|[^2]h)/).first()).toBeVisible();
});
