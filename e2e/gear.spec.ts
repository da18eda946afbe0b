import type { Page } from '@playwright/test';
import { extractGpxMetadata } from '../src/library/formats/activityGpx.ts';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toPlainGpx } from '../src/virtual/generator/encodeGpx.ts';
import { expect, test } from './app.ts';
import { onDesk } from './desk.ts';
import { importFile, openScreen } from './steps.ts';

const ride = (day: number) =>
  toPlainGpx(generateActivity('ride', 1, { startMs: Date.UTC(2026, 5, day, 8), minutes: 60 }));

const answer = async (page: Page, field: string, text: string) => {
  await page.getByRole('textbox', { name: field }).fill(text);
  await page.getByRole('button', { name: 'OK' }).click();
};

test('a bike and its chain wear out with each ride, and a reminder says when', async ({ page }) => {
  const limitKm = extractGpxMetadata(ride(1)).distanceM / 1000 / 0.95;
  const bike = page.getByRole('group', { name: 'Gravel' });

  await page.goto('/');
  await openScreen(page, 'Gear');
  await expect(page.getByText(/^No gear yet/)).toBeVisible();
  await page.getByRole('button', { name: 'Add bike' }).click();
  await answer(page, 'Add bike', 'Gravel');
  await bike.getByRole('button', { name: 'Set km' }).click();
  await answer(page, 'Distance so far (km)', '12,500');
  await expect(bike.getByText(/^12,500\skm/)).toBeVisible();
  await bike.getByRole('button', { name: '＋ Add component' }).click();
  await answer(page, 'Add component', 'Chain');
  await expect(bike.getByText('• Chain')).toBeVisible();
  await bike.getByRole('button', { name: 'Add reminder: Chain' }).click();
  await page.getByRole('textbox', { name: 'Name' }).fill('Wax');
  await answer(page, 'Distance (km)', limitKm.toFixed(1).replace('.', ','));
  const reminder = `Wax · ${Math.round(Number(limitKm.toFixed(1)))} km`;
  await expect(bike.getByText(reminder, { exact: true })).toBeVisible();
  await page.getByRole('button', { name: /^Cycling/ }).click();
  await page.getByRole('checkbox', { name: 'Gravel' }).click();
  await page.getByRole('button', { name: 'OK' }).click();

  for (const [day, status] of [
    [1, 'Soon'],
    [2, 'Due'],
  ] as const) {
    await page.goto('/');
    await importFile(page, `${day}.gpx`, ride(day));
    await page.goto('/');
    await openScreen(page, 'Gear');
    await expect(bike.getByText(`${reminder} · ${status}`)).toBeVisible();
  }
  await bike.getByRole('button', { name: 'Snooze' }).click();
  await expect(bike.getByText(reminder, { exact: true })).toBeVisible();
  await bike.getByRole('button', { name: 'Done' }).click();
  await expect(bike.getByText('0%')).toBeVisible();
  await bike.getByRole('button', { name: 'Retire' }).click();
  await expect(bike.getByText('Gravel · Retired')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Cycling None' })).toBeVisible();
});

test('a service that becomes due with a sync is shown right after it', async ({ page }) => {
  await page.goto('/');
  await openScreen(page, 'Gear');
  await page.getByRole('button', { name: 'Add bike' }).click();
  await answer(page, 'Add bike', 'Gravel');
  await page.getByRole('button', { name: '＋ Add reminder' }).click();
  await page.getByRole('textbox', { name: 'Name' }).fill('Wax');
  await answer(page, 'Distance (km)', '5');
  await page.getByRole('button', { name: /^Cycling/ }).click();
  await page.getByRole('checkbox', { name: 'Gravel' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  await page.getByRole('link', { name: 'Go back' }).click();
  await onDesk(page, 'Ambit3 Peak', 'plug');
  await expect(page.getByRole('button', { name: '1 service due' })).toBeVisible();
});

test('gear is kept in step with intervals.icu, and the user decides where both sides have changed', async ({
  page,
  request,
  standIns,
}) => {
  const gearAt = `${standIns.address}/intervals/api/v1/athlete/i1/gear`;
  const headers = { Authorization: `Basic ${btoa('API_KEY:key')}` };
  const remoteNames = async () => {
    const gear = (await (await request.get(gearAt, { headers })).json()) as { id: string; name: string }[];
    return Object.fromEntries(gear.map(({ id, name }) => [id, name]));
  };
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const openIntervals = async () => {
    await page.goto('/');
    await openScreen(page, 'Settings');
    await page.getByRole('button', { name: /intervals\.icu$/ }).click();
  };

  await openIntervals();
  await page.getByRole('textbox', { name: 'Athlete ID' }).fill('i1');
  await page.getByRole('textbox', { name: 'API key' }).fill('key');
  await press('Save');
  await press('OK');

  // The start screen has already started to fetch the gear.
  await page.goto('/');
  await openScreen(page, 'Gear');
  await expect(page.getByRole('group', { name: 'Road bike' }).getByText('• Chain')).toBeVisible();
  for (const name of ['Road bike', 'Trail shoes']) {
    await page
      .getByRole('group', { name })
      .getByRole('button', { name: new RegExp(`^${name}`) })
      .click();
    await answer(page, 'Name', `My ${name}`);
    await expect(page.getByRole('group', { name: `My ${name}` })).toBeVisible();
  }
  for (const id of ['g1', 'g3']) {
    await request.put(`${gearAt}/${id}`, { headers, data: { name: `Their ${id}` } });
  }

  await openIntervals();
  await press('Sync both ways');
  await press('Keep this app’s version');
  await press('Keep the intervals.icu version');
  await expect.poll(remoteNames).toMatchObject({ g1: 'My Road bike', g3: 'Their g3' });
  await press('Close');
  await page.getByRole('link', { name: 'Go back' }).click();
  await openScreen(page, 'Gear');
  await expect(page.getByRole('group', { name: 'My Road bike' })).toBeVisible();
  await expect(page.getByRole('group', { name: 'Their g3' })).toBeVisible();
});
