import { expect, test } from './app.ts';
import { onDesk } from './desk.ts';
import { longRide } from './longRide.ts';
import { openScreen, pickFile } from './steps.ts';

test('a handheld accepts a route with and without pins, and everything on it and its two cards can be exported', async ({
  page,
}) => {
  await page.goto('/');
  await onDesk(page, 'eTrex 32x', 'cards-2');
  await onDesk(page, 'eTrex 32x', 'plug');
  const device = page.getByText('eTrex 32x');
  await expect(device).toBeVisible();
  await openScreen(page, 'Routes');
  const ride = longRide('Valley', 3000);
  await pickFile(page, page.getByRole('button', { name: 'Choose a GPX file' }), 'Café #2.gpx', ride);
  await expect(page.getByText('File sent to the memory card.')).toBeVisible();
  await pickFile(page, page.getByRole('button', { name: 'Route (max 50 points)' }), 'Alps.GPX', ride);
  await expect(page.getByText(/^Alps_etrex_route\.gpx sent — /)).toBeVisible();
  await expect(page.getByText(/ · 50\spoints/)).toBeVisible();

  await page.getByRole('button', { name: 'Export', exact: true }).click();
  await expect(page.getByText('5 files exported.')).toBeVisible();
  await expect(page.getByText('sdcard_Café #2.gpx')).toBeVisible();

  await page.goto('/');
  await expect(device).toBeVisible();
  await openScreen(page, 'POIs');
  await expect(page.getByRole('listitem', { name: 'Car park' })).toBeVisible();
  await page.getByRole('button', { name: 'Retrieve' }).click();
  await expect(page.getByText('1 file retrieved.')).toBeVisible();
});
