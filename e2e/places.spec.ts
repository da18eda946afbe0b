import { expect, test } from './app.ts';
import { deskStatus, onDesk } from './desk.ts';
import { downloaded, openScreen, pickFile } from './steps.ts';

const HUTS = Array.from(
  { length: 20 },
  (_, i) => `<wpt lat="${43.2 + i / 100}" lon="5.4"><name>Hut ${i + 1}</name></wpt>`,
);

test('POIs are sent to the watch, shown on maps, exported as GPX, and removed', async ({ page }) => {
  const watch = 'Ambit3 Peak';
  await page.goto('/');
  await onDesk(page, watch, 'plug');
  await expect(page.getByRole('button', { name: 'SYNCED, 8/8' })).toBeVisible();
  await openScreen(page, 'POIs');
  await page.getByRole('textbox', { name: 'Name' }).fill('Café & <b>');
  await page.getByRole('textbox', { name: 'Latitude' }).fill('43,25');
  await page.getByRole('textbox', { name: 'Longitude' }).fill('5.38');
  await page.getByRole('radio', { name: 'Food' }).click();
  await page.getByRole('button', { name: 'Send to watch' }).click();
  await expect(page.getByRole('listitem', { name: 'Café & <b>' })).toBeVisible();

  const gpx = `<gpx version="1.1">${HUTS.join('')}</gpx>`;
  await pickFile(page, page.getByRole('button', { name: 'Import from GPX' }), 'huts.gpx', gpx);
  for (let hut = 1; hut <= 20; hut++) {
    await page.getByRole('button', { name: `Add Hut ${hut}`, exact: true }).click();
  }
  await expect.poll(() => deskStatus(page, watch)).toContain('23 places');
  await expect(page.getByRole('listitem', { name: 'Hut 20' })).toBeVisible();

  const file = await downloaded(page, page.getByRole('button', { name: 'Export Café & <b>' }));
  expect(file.name).toBe('Café & _b_.gpx');
  expect(file.text).toContain('lat="43.2500000" lon="5.3800000"><name>Café &amp; &lt;b&gt;</name>');
  await page.getByRole('button', { name: 'Remove Hut 1', exact: true }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Remove' }).click();
  await expect(page.getByRole('alertdialog')).toContainText('“Hut 1” removed. 22 POIs left on the watch.');
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await expect(page.getByRole('listitem', { name: 'Hut 1', exact: true })).toBeHidden();

  await onDesk(page, watch, 'unplug');
  await expect(page.getByText(/No watch is connected\. Plug it in/)).toBeVisible();

  // Without the watch, the maps show the POIs that were read last.
  const onMap = page.frameLocator('iframe[title="Map"]').getByRole('button', { name: 'Hut 2', exact: true });
  await page.goto('/');
  await openScreen(page, 'Activities');
  await page
    .getByRole('button', { name: /^Running, / })
    .first()
    .click();
  await expect(onMap).toBeAttached();
  await page.goto('/');
  await openScreen(page, 'Settings');
  await page.getByRole('button', { name: /^Maps/ }).click();
  await page.getByRole('button', { name: 'Download offline maps…' }).click();
  await expect(onMap).toBeAttached();
});
