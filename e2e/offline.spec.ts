import { expect, test } from './app.ts';
import { importFile, openScreen } from './steps.ts';

test.use({ serviceWorkers: 'allow' });

const gpx = `<gpx version="1.1"><trk><name>Running</name><trkseg>${Array.from(
  { length: 60 },
  (_, minute) =>
    `<trkpt lat="${48 + minute / 1000}" lon="2"><time>2026-05-01T10:${String(minute).padStart(2, '0')}:00Z</time></trkpt>`,
).join('')}</trkseg></trk></gpx>`;

test('once opened, the app starts without a network and shows its activities', async ({ page, context }) => {
  await page.goto('/');
  await importFile(page, 'run.gpx', gpx);
  await page.evaluate(() => navigator.serviceWorker.ready);
  await context.setOffline(true);
  await page.reload();
  await openScreen(page, 'Activities');
  await expect(page.getByText('Running').last()).toBeVisible();
});

test('the page can be installed on a phone', async ({ page, request }) => {
  await page.goto('/');
  const manifest = await page.locator('link[rel=manifest]').getAttribute('href');
  const { icons, display, start_url } = await (await request.get(manifest!)).json();
  expect({ display, start_url }).toEqual({ display: 'standalone', start_url: '/' });
  for (const { src } of icons) expect((await request.get(src)).headers()['content-type']).toBe('image/png');
});
