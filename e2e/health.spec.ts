import { expect, test } from './app.ts';
import { onDesk } from './desk.ts';
import { connectIntervals, enterIntervalsKey, openMorningHrv, openScreen } from './steps.ts';

test('a strap measures the heartbeats in the morning, and a band those of the night', async ({ page }) => {
  const press = (name: string | RegExp) => page.getByRole('button', { name }).click();
  await openMorningHrv(page);
  await expect(page.getByText('No health data yet')).toBeVisible();
  await press('Measure HRV');
  await expect(page.getByText('Measurement failed: No heart-rate strap found')).toBeVisible();
  await onDesk(page, 'Heart-rate strap', 'wear');
  await press('Measure HRV');
  await expect(page.getByText(/^RMSSD \d\d ms/)).toBeVisible();

  await press(/^Sleep & Recovery/);
  await onDesk(page, 'Verity Sense', 'wear');
  await press('Find my band');
  await press(/^Polar Sense/);
  await press(/^Start recording/);
  await expect(page.getByText(/^The band is recording/)).toBeVisible();
  await onDesk(page, 'Verity Sense', 'sleep');
  await press(/^Read last night/);
  await expect(page.getByText(/^From [\d,]+ heartbeats in 8h(\s\d+m)? of sleep/)).toBeVisible();
  await page.goto('/');
  await openScreen(page, 'Health');
  await press(/^Sleep & Recovery/);
  await expect(page.getByText('Band: B5C3A12E')).toBeVisible();
  await expect(page.getByText(/ of sleep\.$/)).toBeVisible();
});

test('an empty screen fills once the training log is connected from there, and again when pulled down', async ({
  page,
  standIns,
}) => {
  await page.goto('/');
  await openScreen(page, 'Health');
  await page.getByRole('button', { name: 'Open Settings → Connections' }).click();
  await enterIntervalsKey(page);
  await page.getByRole('link', { name: 'Go back' }).click();
  await expect(page.getByRole('img', { name: 'VO₂max' })).toBeVisible();

  // Without waiting, the finger would still touch the previous screen, or the cover that keeps a second tap away from
  // this one.
  await expect(page.getByRole('heading', { name: 'Settings', includeHidden: true })).toHaveCount(0);
  await page.waitForFunction(() => document.elementFromPoint(200, 200)?.textContent);
  const asked = () => standIns.log('intervals').filter(({ path }) => path.endsWith('/wellness')).length;
  const before = asked();
  const devTools = await page.context().newCDPSession(page);
  const touch = (type: string, ...ys: number[]) =>
    devTools.send('Input.dispatchTouchEvent', {
      type: type as 'touchMove',
      touchPoints: ys.map((y) => ({ x: 200, y })),
    });
  await touch('touchStart', 200);
  for (const y of [220, 280, 340, 400]) await touch('touchMove', y);
  await touch('touchEnd');
  await expect.poll(asked).toBe(before + 1);
  const mark = page.getByRole('progressbar', { name: 'Loading', includeHidden: true }).locator('..');
  await expect(mark).toHaveCSS('opacity', '0');
});

for (const timezoneId of ['Pacific/Honolulu', 'Pacific/Auckland']) {
  test.describe(`in ${timezoneId}`, () => {
    test.use({ timezoneId });
    test('a year of wellness data has the right dates, next to the steps from the watch', async ({
      page,
      request,
      standIns,
    }) => {
      const today = new Intl.DateTimeFormat('en-CA', { timeZone: timezoneId }).format(new Date());
      await request.put(`${standIns.address}/intervals/api/v1/athlete/i1/wellness/${today}`, {
        headers: { Authorization: `Basic ${btoa('API_KEY:key')}` },
        data: { restingHR: 41 },
      });
      await page.goto('/');
      await connectIntervals(page);
      await onDesk(page, 'Ambit3 Peak', 'plug');
      await expect(page.getByRole('button', { name: 'SYNCED, 8/8' })).toBeVisible();
      await openScreen(page, 'Health');
      const shown = today.split('-').reverse().join('/');
      await expect(page.getByText(`41 bpmResting heart rate${shown}`)).toBeVisible();
      await expect(page.getByRole('img', { name: 'VO₂max' })).toBeVisible();
      await expect(page.getByText(/^Calories \(watch\)/).first()).toBeVisible();
      await expect(page.getByText(/^Steps this week/)).toBeVisible();

      standIns.fail('intervals', 'down');
      await page.reload();
      await expect(
        page.getByText(/^intervals.icu isn’t working at the moment \(HTTP 503\)\. Its figures here are from/),
      ).toBeVisible();
      await expect(page.getByText(`41 bpmResting heart rate${shown}`)).toBeVisible();
      standIns.heal('intervals');
      await page.getByRole('button', { name: 'Try again' }).click();
      await expect(page.getByText(/isn’t working/)).toHaveCount(0);
    });
  });
}
