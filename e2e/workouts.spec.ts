import type { Page } from '@playwright/test';
import { expect, test } from './app.ts';
import { contentsOf, onDesk } from './desk.ts';
import { compileOnSite, connectIntervals, openScreen, pairMagene } from './steps.ts';

/**
 * Takes the last match, because several buttons may share a name. `exact` matters only for
 * strings; a regular expression is matched as it is.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).last().click();
const fill = (page: Page, name: string | RegExp, text: string) =>
  page.getByRole('textbox', { name }).fill(text);

/** The titles of everything on a device, with the descriptions of apps. */
const heldBy = async (page: Page, device: string) =>
  (await contentsOf(page, device)).flatMap((content) =>
    content.kind === 'app' ? `${content.title}: ${content.about}` : 'title' in content ? content.title : [],
  );

/**
 * Waits for the watch's heading before it opens the calendar, so that the watch is connected by
 * then.
 */
async function openCalendar(page: Page): Promise<void> {
  await page.goto('/');
  await onDesk(page, 'Ambit3 Peak', 'plug');
  await expect(page.getByRole('heading', { name: 'Suunto Ambit3 Peak' })).toBeVisible();
  await openScreen(page, 'Training Program');
}

/** Compiles the source on the compiler site, and enters the result in the app. */
async function compile(page: Page): Promise<void> {
  await fill(page, /^Paste the result here/, await compileOnSite(page));
}

test('a workout is planned, compiled, copied to intervals.icu, and guides the user on the watch', async ({
  page,
  request,
  standIns,
}) => {
  const events = `${standIns.address}/intervals/api/v1/athlete/i1/events`;
  const headers = { Authorization: `Basic ${btoa('API_KEY:key')}` };
  const planned = async () => (await request.get(events, { headers })).json();
  await page.goto('/');
  await connectIntervals(page);
  // This loads the page again, so the connection made just before has to outlast a reload.
  await openCalendar(page);

  await press(page, 'New workout');
  await page.getByRole('radio', { name: 'Running', exact: true }).click();
  await fill(page, 'Name', 'Hill reps');
  const interval = page.getByRole('group', { name: 'Step 3' });
  await interval.getByRole('button', { name: 'Target: No target' }).click();
  await interval.getByRole('textbox', { name: 'Lower limit' }).fill('150');
  await interval.getByRole('textbox', { name: 'Upper limit' }).fill('165');
  await interval.getByRole('checkbox', { name: 'Light On for HR limits' }).click();
  await press(page, 'Copy and open compiler site');
  await compile(page);
  await press(page, 'Add to program');
  await press(page, 'OK');
  await expect.poll(planned).toContainEqual(expect.objectContaining({ name: 'Hill reps', type: 'Run' }));

  await press(page, 'Import planned workouts');
  // Hill reps is in that calendar too, but the import counts only the two workouts that didn't
  // come from this app.
  await expect(page.getByText(/^2 workouts imported\./)).toBeVisible();
  await press(page, 'OK');
  await press(page, 'Actions for Tempo run');
  await page.getByRole('menuitem', { name: 'Copy and open compiler site' }).click();
  await compile(page);
  await press(page, 'OK');
  await press(page, 'Sync to watch');
  // 5 × 4 minutes was imported but not compiled, so the sync names it and still sends the other
  // two.
  await expect(page.getByText(/^Still to be compiled: .* 5 × 4 minutes$/)).toBeVisible();
  expect(await heldBy(page, 'Ambit3 Peak')).toEqual(
    expect.arrayContaining([
      expect.stringMatching(/^\w{3} \d\d\/\d\d Hill reps: Guided workout, 8 steps$/),
      expect.stringMatching(/ Tempo run: Guided workout, 3 steps$/),
    ]),
  );

  await press(page, 'Actions for Hill reps');
  await page.getByRole('menuitem', { name: 'Remove workout' }).click();
  await press(page, 'Remove');
  // Removing the workout in the app also removes its copy at intervals.icu, which leaves the two
  // imported ones.
  await expect.poll(planned).toHaveLength(2);
  const [ride] = await planned();
  // Changes the ride outside the app. The next import must replace the old steps: "1h" appears in
  // the editor as a length of 60 minutes.
  await request.put(`${events}/${ride.id}`, { headers, data: { description: '- Hard 1h' } });
  await press(page, 'Import planned workouts');
  await press(page, 'OK');
  await press(page, /^\d.*5 × 4 minutes/);
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  const editor = page.getByRole('dialog', { name: 'Change this workout' });
  await expect(editor.locator(':focus')).toContainText('Change this workout');
  await expect(editor.getByRole('textbox', { name: 'Length' })).toHaveValue('60');
  // Going back must close only the editor, because the sync button of the same screen is needed
  // next.
  await page.goBack();
  await expect(editor).toBeHidden();
  await press(page, 'Sync to watch');
  // The watch still held Hill reps until now; its removal reaches the watch with this sync.
  await expect(page.getByText(/^1 workout removed: .* Hill reps$/)).toBeVisible();
});

test('planned rides are sent to both bike computers, one at a time and all together', async ({ page }) => {
  await pairMagene(page);
  await onDesk(page, 'Aero 60', 'plug');
  await expect(page.getByRole('heading', { name: 'Bryton Aero 60' })).toBeVisible();
  await openScreen(page, 'Training Program');

  await press(page, 'New workout');
  // A locator is looked up at each use, so this one also serves the second editor, opened further
  // down.
  const interval = page.getByRole('group', { name: 'Step 3' });
  await page.getByRole('radio', { name: 'Bryton' }).click();
  await fill(page, 'Name', 'On the cable');
  const length = interval.getByRole('textbox', { name: 'Length' });
  // 75 can't be the minutes after an hour, so this length must block saving. The 1h30 below is 90
  // minutes, which the device holds as 5400 s.
  await length.fill('1h75');
  await expect(page.getByText(/^Step 3: its length can’t be read/)).toBeVisible();
  await expect(page.getByRole('button', { name: 'Save & send to Bryton' })).toBeDisabled();
  await length.fill('1h30');
  await press(page, 'Save & send to Bryton');
  await expect(page.getByText('Sent “On the cable” to Bryton ✓')).toBeVisible();
  const steps = (await contentsOf(page, 'Aero 60')).flatMap((held) => ('steps' in held ? held.steps : []));
  expect(steps).toContainEqual(expect.stringMatching(/^work: 5400 s/));

  await press(page, 'New workout');
  // Each click moves to the next unit and so renames the button: min, s, then km. Here km carries
  // the warning, and one more click leaves it for a unit that the Magene accepts.
  await interval.getByRole('button', { name: 'Until: min' }).click();
  await interval.getByRole('button', { name: 'Until: s' }).click();
  await page.getByRole('radio', { name: 'Magene C406' }).click();
  await expect(page.getByText(/^Steps marked ⚠ can’t go to the Magene C406/)).toBeVisible();
  await expect(page.getByRole('button', { name: 'Add to program' })).toBeDisabled();
  await interval.getByRole('button', { name: 'Until: km ⚠' }).click();
  await fill(page, 'Name', 'By radio');
  // The second click of a double-click mustn't add the workout again.
  await page.getByRole('button', { name: 'Add to program' }).dblclick();
  await expect(page.getByRole('button', { name: 'Actions for By radio' })).toHaveCount(1);
  await press(page, 'Send upcoming to Magene');
  await expect(page.getByText('1 workout sent to Magene C406.')).toBeVisible();
  // Compares the whole list, so the ride planned for the Bryton mustn't turn up here.
  expect(await heldBy(page, 'Magene C406')).toEqual([expect.stringMatching(/^By radio/)]);

  await press(page, 'Send upcoming to Bryton');
  await expect(page.getByText('1 workout sent to Bryton.')).toBeVisible();
  expect(await heldBy(page, 'Aero 60')).toContain('On the cable');
});
