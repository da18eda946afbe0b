import type { APIRequestContext, Browser, Page } from '@playwright/test';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toFit } from '../src/virtual/generator/encodeFit.ts';
import { expect, test } from './app.ts';
import { importFile, openScreen, pickFile } from './steps.ts';

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();

/** Reads the message on top and closes it. */
async function answerAlert(page: Page, text: string | RegExp): Promise<void> {
  const alert = page.getByRole('alertdialog');
  await expect(alert).toContainText(text);
  await alert.getByRole('button', { name: 'OK' }).click();
  await expect(alert).toBeHidden();
}

async function connectIntervals(page: Page, key = 'key'): Promise<void> {
  await press(page, /^(Set up|Manage) intervals\.icu$/);
  await page.getByRole('textbox', { name: 'Athlete ID' }).fill('i1');
  await page.getByRole('textbox', { name: 'API key' }).fill(key);
  await press(page, 'Save');
  await answerAlert(page, 'Your intervals.icu key is saved.');
}

for (const timezoneId of ['Europe/Paris', 'UTC']) {
  test.describe(`in ${timezoneId}`, () => {
    test.use({ timezoneId });

    test('the training log fills the library, and nothing arrives twice', async ({
      page,
      request,
      standIns,
    }) => {
      // In Paris it is half past midnight, while in UTC it is still the day before.
      const start = new Date(Date.UTC(2026, 5, 1, 22, 30));
      const run = toFit(generateActivity('trailRun', 1, { startMs: start.getTime(), minutes: 40 }));
      await logActivity(request, standIns.address, run, wallClock(start, timezoneId));

      await page.goto('/');
      await importFile(page, 'run.fit', run);
      await connectIntervals(page);
      await press(page, 'Import the activities');
      await answerAlert(page, '12 activities imported from intervals.icu.');
      await press(page, 'Import the activities');
      await answerAlert(page, '0 activities imported from intervals.icu.');

      await page.goto('/');
      await openScreen(page, 'Activities');
      await press(page, 'Trail running');
      // The training log has two others.
      await expect(page.getByRole('button', { name: /^Trail running, / })).toHaveCount(3);
    });
  });
}

/** Adds an activity to the training log, as if it came from the watch maker's own service. */
async function logActivity(
  request: APIRequestContext,
  address: string,
  file: Uint8Array,
  start_date_local: string,
) {
  const api = `${address}/intervals/api/v1`;
  const headers = { Authorization: `Basic ${btoa('API_KEY:key')}` };
  const sent = await request.post(`${api}/athlete/i1/activities`, {
    headers,
    multipart: { file: { name: 'run.fit', mimeType: 'application/fit', buffer: Buffer.from(file) } },
  });
  const { id } = await sent.json();
  await request.put(`${api}/activity/${id}`, { headers, data: { start_date_local, type: 'Run' } });
}

const wallClock = (date: Date, timeZone: string) =>
  date.toLocaleString('sv-SE', { timeZone }).replace(' ', 'T');

test('an import reports its count without waiting for the tracks, which arrive later', async ({
  page,
  standIns,
}) => {
  let letCome = () => {};
  const onTheirWay = new Promise<void>((resolve) => {
    letCome = resolve;
  });
  await page.route('/forward', async (route) => {
    if (route.request().headers()['x-forward-url']?.includes('streams')) await onTheirWay;
    await route.continue();
  });
  await page.goto('/');
  await openScreen(page, 'Settings');
  await connectIntervals(page);
  await press(page, 'Import the activities');
  await answerAlert(page, '12 activities imported from intervals.icu.');
  await press(page, 'Import the activities');
  await answerAlert(page, '0 activities imported from intervals.icu.');
  await press(page, 'Close');
  await page.getByRole('link', { name: 'Go back' }).click();
  letCome();
  const tracks = () => standIns.log('intervals').filter(({ path }) => path.endsWith('/streams')).length;
  await expect.poll(tracks).toBeGreaterThan(1);
  await openScreen(page, 'Activities');
  await page
    .getByRole('button', { name: /^Cycling, / })
    .first()
    .click();
  await expect(page.locator('iframe[title="Map"]')).toBeVisible();
});

test('a failure of the training log is reported, and the next attempt works', async ({ page, standIns }) => {
  await page.goto('/');
  await openScreen(page, 'Settings');
  await connectIntervals(page, 'wrong');
  await press(page, 'Import the activities');
  await answerAlert(page, /intervals.icu doesn’t accept/);
  await page.getByRole('textbox', { name: 'API key' }).fill('key');
  await press(page, 'Save');
  await answerAlert(page, 'Your intervals.icu key is saved.');

  for (const [fault, message] of [
    ['down', /intervals.icu isn’t working/],
    ['nonsense', 'gave an answer that can’t be read'],
    ['cut', 'could not be reached'],
  ] as const) {
    standIns.fail('intervals', fault);
    await press(page, 'Import the activities');
    await answerAlert(page, message);
  }
  standIns.fail('intervals', 'slow', { ms: 1000, times: 1 });
  await press(page, 'Import the activities');
  await expect(page.getByRole('button', { name: 'Import the activities' })).toBeDisabled();
  await answerAlert(page, '12 activities imported');
});

test('activities that the training log isn’t allowed to share are reported', async ({ page }) => {
  await page.goto('/');
  await openScreen(page, 'Settings');
  await connectIntervals(page, 'strava');
  await press(page, 'Import the activities');
  await answerAlert(
    page,
    /^.*0 activities imported.*12 came without time or distance. intervals.icu isn’t allowed/s,
  );
});

test('Strava connects through its own sign-in page, ignores a foreign link, and accepts an activity', async ({
  page,
  context,
}) => {
  const run = toFit(generateActivity('run', 1, { startMs: Date.UTC(2026, 5, 1, 8), minutes: 20 }));
  await page.goto('/');
  await importFile(page, 'run.fit', run);
  const foreign = await context.newPage();
  await foreign.goto('/oauth/strava?code=theirs&state=theirs');
  // The browser lets a page in the background draw only once a second.
  await page.bringToFront();
  await answerAlert(page, 'This Strava sign-in wasn’t started here. Start it in Settings → Connections.');
  await expect(page.getByText('Strava · not connected')).toBeVisible();

  await press(page, 'Connect Strava');
  for (const choice of ['Untick uploads and continue', 'Authorize']) {
    const opened = context.waitForEvent('page');
    await press(page, 'Sign in');
    await (await opened).getByRole('link', { name: choice }).click();
    await page.bringToFront();
    if (choice !== 'Authorize') await answerAlert(page, 'Connect again, and leave that box ticked.');
  }
  await answerAlert(page, 'Connected! You can now export activities to Strava.');
  await expect(page.getByText('Strava account connected')).toBeVisible();
  await press(page, 'Close');

  await goTo(page, 'Activities');
  await press(page, 'Running, 01/06/2026');
  await press(page, 'Export / Share');
  await press(page, 'Upload to Strava');
  const uploaded = page.getByRole('alertdialog');
  await expect(uploaded).toContainText('Activity uploaded to Strava!');
  await uploaded.getByRole('button').first().click();
  await press(page, 'Export / Share');
  await press(page, 'Upload to Strava');
  await expect(uploaded).toContainText('This activity is already on Strava.');
  await uploaded.getByRole('button').first().click();

  await page.goto('/');
  await openScreen(page, 'Settings');
  await press(page, 'Manage Strava');
  await press(page, 'Disconnect from Strava');
  await answerAlert(page, 'Disconnected from Strava.');
  await press(page, 'Close');
  await expect(page.getByText('Strava · not connected')).toBeVisible();
});

test('a session is sent to the speed ranking with the chosen board', async ({ page, standIns }) => {
  await page.goto('/');
  await openScreen(page, 'Settings');
  await press(page, 'Set up basedevitesse');
  await page.getByRole('textbox', { name: 'User name' }).fill('camille');
  await page.getByRole('textbox', { name: 'Password' }).fill('wrong');
  await press(page, 'Sign in');
  await expect(page.getByText('basedevitesse refused the user name or the password.')).toBeVisible();
  await page.getByRole('textbox', { name: 'Password' }).fill('secret');
  await press(page, 'Sign in');
  await expect(page.getByText('Signed in: Camille Le Goff.')).toBeVisible();

  const session = toFit(generateActivity('windsurf', 1, { minutes: 20 }));
  await pickFile(
    page,
    page.getByRole('button', { name: 'Send an activity’s file…' }),
    'session.fit',
    session,
  );
  await expect(page.getByText('Which board did you use for session.fit?')).toBeVisible();
  standIns.fail('ranking', 'cut', { times: 1 });
  await page.getByRole('button', { name: 'Wingfoil' }).click();
  await expect(page.getByText(/^Error: /)).toBeVisible();
  await page.getByRole('button', { name: 'Wingfoil' }).click();
  await expect(page.getByText(/^The activity was sent to basedevitesse/)).toBeVisible();
});

test('two phones share their activities through the user’s own server', async ({ browser, standIns }) => {
  const first = await syncedPhone(browser, standIns, '0 received, 0 sent');
  const run = toFit(generateActivity('run', 1, { startMs: Date.UTC(2026, 5, 1, 8), minutes: 40 }));
  await goBack(first);
  await importFile(first, 'run.fit', run);
  await sync(first, '0 received, 1 sent');

  const second = await syncedPhone(browser, standIns, '1 received, 1 sent');
  const sharedRun = second.getByRole('button', { name: 'Running, 01/06/2026' });
  await goTo(second, 'Activities');
  await sharedRun.click({ delay: 900 });
  await press(second, 'Delete');
  await expect(sharedRun).toBeHidden();
  await goTo(second, 'Settings');
  await sync(second, '0 received, 0 sent');
  await sync(first, '0 received, 0 sent');
  await goTo(first, 'Activities');
  await expect(first.getByText('No activities yet')).toBeVisible();
  await Promise.all([first.context().close(), second.context().close()]);
});

test('two phones share their gear through the user’s own server', async ({ browser, standIns }) => {
  const first = await syncedPhone(browser, standIns, '0 received, 0 sent');
  await goTo(first, 'Gear');
  await press(first, /Add bike$/);
  await answerField(first, 'Add bike', 'Gravel');
  await press(first, '＋ Add reminder');
  await first.getByRole('textbox', { name: 'Name' }).fill('Wax');
  await answerField(first, 'Distance (km)', '300');
  await goTo(first, 'Settings');
  await sync(first, '0 received, 1 sent');
  const second = await syncedPhone(browser, standIns, '1 received, 1 sent');
  await goTo(second, 'Gear');
  await expect(second.getByRole('group', { name: 'Gravel' }).getByText('Wax · 300 km')).toBeVisible();
  await Promise.all([first.context().close(), second.context().close()]);
});

const goBack = (page: Page) => page.getByRole('link', { name: 'Go back' }).click();

async function goTo(page: Page, screen: string): Promise<void> {
  await goBack(page);
  await openScreen(page, screen);
}

async function answerField(page: Page, field: string, text: string): Promise<void> {
  await page.getByRole('textbox', { name: field }).fill(text);
  await press(page, 'OK');
}

/** A phone that was just connected to the server, with its settings open. */
async function syncedPhone(
  browser: Browser,
  { address }: { address: string },
  result: string,
): Promise<Page> {
  const page = await browser.newPage();
  await page.goto('/');
  await openScreen(page, 'Settings');
  await press(page, 'Your own server');
  await page.getByRole('textbox', { name: 'Server address' }).fill(`${address}/talvor/sync.php`);
  await page.getByRole('textbox', { name: 'Token' }).fill('shared');
  await press(page, 'Test');
  await expect(page.getByText('Connected.')).toBeVisible();
  await press(page, 'Save');
  await expect(page.getByText(`Saved. Synced: ${result}.`)).toBeVisible();
  return page;
}

async function sync(page: Page, result: string): Promise<void> {
  await press(page, 'Sync now');
  await expect(page.getByText(`Synced: ${result}.`)).toBeVisible();
}
