import type { Page } from '@playwright/test';
import { expect, test } from './app.ts';
import { contentsOf, onDesk } from './desk.ts';
import { longRide } from './longRide.ts';
import { openScreen, pairMagene, pickFile } from './steps.ts';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
/** Home shows the last activity once the first one is in the library. */
const lastActivity = (page: Page) => page.getByRole('button', { name: /^Last Activity Open/ });

test('a Bryton on the cable delivers its rides once, and accepts changed data screens', async ({ page }) => {
  await page.goto('/');
  await onDesk(page, 'Aero 60', 'plug');
  await expect(page.getByRole('heading', { name: 'Bryton Aero 60' })).toBeVisible();
  await press(page, 'Sync activities');
  await expect(page.getByText('3 new activities — open Activities to see them.')).toBeVisible();
  await expect(lastActivity(page)).toBeVisible();
  await press(page, 'Sync activities');
  await expect(page.getByText('All activities are already in your library.')).toBeVisible();

  await openScreen(page, 'Bryton settings');
  const screen = page.getByRole('group', { name: 'Data 3' });
  await screen.getByRole('switch', { name: 'Show Data 3' }).click();
  await screen.getByRole('radio', { name: '2', exact: true }).click();
  await screen.getByRole('button', { name: 'Altitude' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Calories' }).click();
  await press(page, 'Save to Bryton');
  await expect(page.getByText(/^Saved to the Bryton ✓/)).toBeVisible();
  expect(await contentsOf(page, 'Aero 60')).toMatchObject([{ kind: 'screens', screens: { 2: [18, 0] } }]);
});

test('a Magene is paired, continues after a lost link in the middle of a ride, and accepts new settings', async ({
  page,
}) => {
  await pairMagene(page);
  await press(page, 'Sync activities');
  await onDesk(page, 'Magene C406', 'leave', 'Import 1/2…');
  await expect(page.getByText(/wake the C406 and keep it close\.$/)).toBeVisible();
  await expect(lastActivity(page)).toBeVisible();
  await onDesk(page, 'Magene C406', 'offer');
  await press(page, 'Sync activities');
  await expect(page.getByText('1 new activity — open Activities to see it.')).toBeVisible();

  await openScreen(page, 'Magene settings');
  await page.getByRole('switch', { name: 'Heart-rate alert (bpm)' }).click();
  await page.getByRole('textbox', { name: 'Heart-rate alert (bpm)' }).fill('300');
  await page.getByRole('textbox', { name: 'Heart-rate alert (bpm)' }).press('Enter');
  await expect(page.getByRole('textbox', { name: 'Heart-rate alert (bpm)' })).toHaveValue('240');
  await press(page, 'Save to C406');
  await expect(page.getByText('Settings saved ✓')).toBeVisible();
});

test('a planned workout and a route are sent to both bike computers', async ({ page }) => {
  await pairMagene(page);
  await onDesk(page, 'Aero 60', 'plug');
  await expect(page.getByRole('heading', { name: 'Bryton Aero 60' })).toBeVisible();
  await openScreen(page, 'Training Program');
  const steps = ['warm-up: 600 s', 'work: 240 s', 'recovery: 120 s', 'work: 240 s'];
  for (const [choice, device] of [
    ['Bryton', 'Aero 60'],
    ['Magene C406', 'Magene C406'],
  ] as const) {
    await press(page, 'New workout');
    await page.getByRole('radio', { name: choice }).click();
    await press(page, `Save & send to ${choice}`);
    await expect(page.getByText(`Sent “My workout” to ${choice} ✓`)).toBeVisible();
    const workout = (await contentsOf(page, device)).find(({ kind }) => kind === 'workout');
    expect(workout).toMatchObject({ title: expect.stringContaining('My workout') });
    expect(JSON.stringify(workout)).toMatch(new RegExp(steps.join('.*')));
  }

  await page.getByRole('link', { name: 'Go back' }).click();
  await openScreen(page, 'Routes');
  await pickFile(
    page,
    page.getByRole('button', { name: 'Choose a GPX file…' }),
    'tour.gpx',
    longRide('Valley', 3000),
  );
  await press(page, 'Send to Bryton');
  await expect(page.getByText(/^“Valley” is on the Bryton ✓/)).toBeVisible();
  await press(page, 'Send to Magene');
  await expect(page.getByText('Sent to the Magene C406 ✓ (it keeps one route)')).toBeVisible();
  const lengths = [];
  for (const device of ['Aero 60', 'Magene C406']) {
    const route = (await contentsOf(page, device)).find(({ kind }) => kind === 'route');
    lengths.push(route?.kind === 'route' && /[\d.]+ km$/.exec(route.title)?.[0]);
  }
  expect(lengths[0]).toMatch(/km$/);
  expect(lengths[1]).toBe(lengths[0]);
});
