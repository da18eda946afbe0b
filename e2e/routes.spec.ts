import type { Page } from '@playwright/test';
import { expect, test } from './app.ts';
import { onDesk } from './desk.ts';
import { longRide } from './longRide.ts';
import { downloaded, openScreen, pickFile, putStrayTracks } from './steps.ts';

/** Opens the routes with a watch on the cable. */
async function openRoutes(page: Page, watch: string): Promise<void> {
  await page.goto('/');
  await onDesk(page, watch, 'plug');
  await expect(page.getByRole('heading', { name: `Suunto ${watch}` })).toBeVisible();
  await openScreen(page, 'Routes');
}

async function send(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Send to watch' }).click();
  await confirm(page);
}

async function confirm(page: Page): Promise<void> {
  await page.getByRole('alertdialog').getByRole('button', { name: 'Send' }).click();
  await expect(page.getByRole('button', { name: 'Send to watch' })).toBeHidden();
}

const upload = (page: Page, name: string, gpx: string) =>
  pickFile(page, page.getByRole('button', { name: 'Choose a GPX file…' }), name, gpx);

const choose = async (page: Page, list: string) => {
  await page.getByRole('combobox', { name: /^Routes/ }).click();
  await page.getByRole('radio', { name: list }).click();
};

test('a ride of 50,000 points is sent to an Ambit3 with its pins, exported as GPX, and removed', async ({
  page,
}) => {
  await page.goto('/');
  await openScreen(page, 'Routes');
  await expect(page.getByText(/^Connect a device on Home/)).toBeVisible();
  await onDesk(page, 'Ambit3 Peak', 'plug');
  await upload(page, 'tour.gpx', longRide('Valley &lt;b&gt;'));
  await expect(page.getByText(/^\d+ direction pins/)).toBeVisible();
  const map = page.frameLocator('iframe[title="Map"]');
  // When zoomed out, the pins overlap, but the keyboard can reach each one.
  await map
    .getByRole('button', { name: /^Right \d/ })
    .first()
    .press('Enter');
  await expect(map.getByText(/^Right \d/)).toBeVisible();

  await send(page);
  const onWatch = page.getByRole('listitem', { name: 'Valley <b>' });
  await expect(onWatch.getByText(/\skm · \d{3,4}\spoints · ascent\s\d+\sm/)).toBeVisible();
  await expect(page.getByRole('listitem', { name: 'Seafront' })).toBeVisible();
  const { name, text } = await downloaded(page, page.getByRole('button', { name: 'Export Valley <b>' }));
  expect(name).toBe('Valley _b_.gpx');
  expect(text).toContain('<name>Valley &lt;b&gt;</name>');

  await page.getByRole('button', { name: 'Remove Valley <b>' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Remove' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await expect(onWatch).toBeHidden();
  await expect(page.getByRole('listitem', { name: 'Seafront' })).toBeVisible();
});

test('a route from the library can also be sent to a first-generation watch, and survives a damaged index', async ({
  page,
}) => {
  await openRoutes(page, 'Ambit 2');
  await upload(page, 'tour.gpx', longRide('Valley', 3000));
  await send(page);
  await expect(page.getByRole('listitem', { name: 'Valley' })).toBeVisible();

  await choose(page, 'Library');
  await page.getByRole('button', { name: 'Rename Valley' }).click();
  await page.getByRole('textbox', { name: 'Rename route' }).fill('Home valley');
  await page.getByRole('button', { name: 'OK' }).click();
  await page.getByRole('button', { name: 'Send… Home valley' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Suunto Ambit 2' }).click();
  await confirm(page);
  await choose(page, 'On the watch');
  await expect(page.getByRole('listitem', { name: 'Home valley' })).toBeVisible();
  const { text } = await downloaded(page, page.getByRole('button', { name: 'Export Home valley' }));
  expect(text.match(/<rtept/g)?.length).toBeGreaterThan(10);
  await expect(page.getByText(/^A route can’t be taken off an Ambit/)).toBeVisible();
  await expect(page.getByRole('button', { name: 'Remove Valley' })).toBeHidden();

  await page.evaluate(async () => {
    const root = await navigator.storage.getDirectory();
    const documents = await root.getDirectoryHandle('Documents');
    const folder = await documents.getDirectoryHandle('route_library');
    const stream = await (await folder.getFileHandle('index.json')).createWritable();
    await stream.write('[{"id":');
    await stream.close();
  });
  await onDesk(page, 'Ambit 2', 'unplug');
  await openRoutes(page, 'Ambit 2');
  await choose(page, 'Library');
  await expect(page.getByRole('listitem', { name: 'Valley' })).toBeVisible();

  await onDesk(page, 'Ambit 2', 'unplug');
  await onDesk(page, 'eTrex 32x', 'plug');
  await onDesk(page, 'Aero 60', 'plug');
  await page.goto('/');
  await expect(page.getByText('eTrex 32x')).toBeVisible();
  await openScreen(page, 'Routes');
  await page.getByRole('button', { name: 'Send… Valley' }).click();
  await page.getByRole('button', { name: 'Only the route' }).click();
  await expect(page.getByText('File sent to the memory card. (Valley.gpx)')).toBeVisible();
  await page.getByRole('button', { name: 'Send… Valley' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Bryton' }).click();
  await expect(page.getByText(/^“Valley” is on the Bryton/)).toBeVisible();
});

test('a long list of routes draws only the maps near the screen, and still offers every route', async ({
  page,
}) => {
  const names = Array.from({ length: 60 }, (_, at) => `Valley ${at}`);
  await page.goto('/');
  await putStrayTracks(
    page,
    names.map((name) => longRide(name, 100)),
    { folder: 'route_library' },
  );
  await openScreen(page, 'Routes');
  const routes = page.getByRole('listitem', { name: /^Valley / });
  await expect(routes).toHaveCount(names.length);
  const isDrawn = routes.locator('svg');
  await expect(isDrawn).not.toHaveCount(0);
  expect(await isDrawn.count()).toBeLessThan(names.length / 2);
  const last = routes.last();
  await last.getByRole('button', { name: /^Rename/ }).focus();
  await expect(last.locator('svg')).toBeAttached();
});
