import type { Page } from '@playwright/test';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toPlainGpx } from '../src/virtual/generator/encodeGpx.ts';
import { expect, test } from './app.ts';
import { enterIntervalsKey, importFile, openScreen } from './steps.ts';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const ask = async (page: Page, question: string) => {
  await page.getByRole('textbox', { name: 'Ask anything…' }).fill(question);
  await press(page, 'Send');
};

test('the coach shows the readiness, suggests two workouts, and answers questions', async ({
  page,
  standIns,
}) => {
  const startMs = Date.now() - 10 * 86_400_000;
  await page.goto('/');
  await importFile(page, 'ride.gpx', toPlainGpx(generateActivity('ride', 1, { startMs, minutes: 90 })));
  await page.goto('/');
  await openScreen(page, 'Coach');
  await expect(page.getByText('Fresh, ease in', { exact: true })).toBeVisible();
  await expect(page.getByText(/^Estimated here/)).toBeVisible();
  await expect(page.getByText(/^endurance · training load \d+$/)).toHaveCount(2);
  await expect(page.getByRole('img', { name: /^Fitness: .* Fatigue: / })).toBeVisible();
  await press(page, 'Something shorter');
  await press(page, 'Send');
  await expect(page.getByText(/^Sure, keep it short today/)).toBeVisible();
  await ask(page, 'Something shorter: my waters broke');
  await expect(page.getByText(/^Without the AI chat/)).toBeVisible();
  await ask(page, 'Something shorter: my chest hurts');
  await expect(page.getByText(/^I can’t judge this, but a doctor can/)).toBeVisible();
  await expect(page.getByText('No workout today', { exact: true })).toBeVisible();
  await expect(page.getByText(/ · training load \d+$/)).toHaveCount(0);
  await press(page, 'I feel fine');

  await press(page, 'Coach settings');
  await page.getByRole('switch', { name: 'Chat with an AI coach' }).click();
  await page.getByRole('textbox', { name: 'Anthropic API key' }).fill('key');
  await press(page, 'Save');
  await expect(page.getByRole('button', { name: 'Delete' })).toBeVisible();
  await page.getByRole('link', { name: 'Go back' }).click();
  await expect(page.getByText('AI chat is on')).toBeVisible();
  await ask(page, 'Is a swim fine?');
  await expect(page.getByText(/^You asked: “Is a swim fine\?” Today's readiness: tempered/)).toBeVisible();
  await ask(page, 'What about the whole year?');
  await expect(page.getByText(/This answer got too long/)).toBeVisible();
  standIns.fail('language-model', 'busy');
  await ask(page, 'And a run?');
  await expect(page.getByText('The coach has had too many requests. Try again shortly.')).toBeVisible();
});

test('the coach gets the data of all devices from intervals.icu', async ({ page }) => {
  await page.goto('/');
  await openScreen(page, 'Coach');
  await press(page, 'Open Settings → Connections');
  await enterIntervalsKey(page);
  await page.getByRole('link', { name: 'Go back' }).click();
  await expect(page.getByText(/^Fitness and fatigue come from intervals.icu/)).toBeVisible();
  await expect(page.getByText(/ · training load \d+$/)).toHaveCount(2);
});
