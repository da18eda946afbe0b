/*
 * Puts apps on a simulated watch in three ways: from an imported catalogue, from a compiled
 * interval timer, and as a planned workout. Each time, the app's own message is checked first, and
 * then the description that the desk reads from the watch's memory. `installInto` does the part
 * that the first two ways share, from choosing the sport mode to closing the success message.
 */
import { writeFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { catalogueText } from '../src/virtual/catalog/makeCatalogue.ts';
import { expect, test } from './app.ts';
import { contentsOf, onDesk } from './desk.ts';
import { compileOnSite, openScreen, pickFile } from './steps.ts';

const WATCH = 'Ambit3 Sport';
/**
 * Takes the last match, because buttons behind an open dialog can have the same name.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).last().click();

async function openApps(page: Page): Promise<void> {
  await page.goto('/');
  await onDesk(page, WATCH, 'plug');
  await expect(page.getByRole('heading', { name: `Suunto ${WATCH}` })).toBeVisible();
  await openScreen(page, 'Apps');
}

/** The description of an app as the watch reads it from its own memory. */
const aboutOnWatch = async (page: Page, title: string) =>
  (await contentsOf(page, WATCH)).flatMap((held) =>
    held.kind === 'app' && held.title === title ? held.about : [],
  );

/**
 * Expects the question for the sport mode to be open. The app replaces the named field on the
 * mode's first screen, for example Distance in Cycling.
 */
async function installInto(page: Page, mode: string, field: RegExp): Promise<void> {
  await press(page, mode);
  await press(page, /^Screen 1 /);
  await press(page, field);
  await expect(page.getByText('The app is on your watch.')).toBeVisible();
  await press(page, 'OK');
}

test('an app of the user’s own catalogue can be put on a data screen', async ({ page }, testInfo) => {
  await openApps(page);
  await press(page, 'Browse Suunto Apps');
  // The wait has to start before the press, or the file dialog could open unnoticed.
  const choice = page.waitForEvent('filechooser');
  await press(page, 'Import apps');
  const file = testInfo.outputPath('index.json');
  await writeFile(file, catalogueText());
  await (await choice).setFiles(file);
  await expect(page.getByText(/^[\d,]+ apps imported$/)).toBeVisible();
  await press(page, 'OK');

  await page.getByRole('textbox', { name: 'Search apps' }).fill('moon phase deluxe');
  await page
    .getByRole('button', { name: /^Moon phase deluxe/ })
    .first()
    .click();
  await installInto(page, 'Cycling', /^Distance Install/);
  // The whole list is compared, so a second copy of the app on the watch would fail the test too.
  expect(await aboutOnWatch(page, 'Moon phase deluxe')).toEqual(['App in Cycling']);
});

test('a compiled interval timer is imported from a file, and a workout is planned for today', async ({
  page,
}) => {
  await openApps(page);
  await press(page, 'Open interval timer');
  await page.getByRole('textbox', { name: 'Repeats' }).fill('3');
  // This leaves the message open from which `compileOnSite` continues.
  await press(page, 'Copy and open compiler site');
  const compiled = await compileOnSite(page);

  // The wrong file comes first, to show that the same button still works after a refusal.
  for (const [content, reply] of [
    ['a photo', /^This file isn’t a compiled app/],
    [compiled, 'In which sport mode?'],
  ] as const) {
    await pickFile(
      page,
      page.getByRole('button', { name: 'Choose the result as a file' }),
      'app.json',
      content,
    );
    await expect(page.getByText(reply)).toBeVisible();
    // Only the refusal is closed here. The question for the sport mode must stay open for
    // `installInto`.
    if (content !== compiled) await press(page, 'OK');
  }
  await installInto(page, 'Hiking', /^Altitude Install/);
  expect(await aboutOnWatch(page, 'Intervals')).toEqual(['App in Hiking']);

  const duration = page.getByRole('textbox', { name: 'Duration (min)' });
  // A duration that is too long blocks sending, and a valid one allows it again.
  await duration.fill('70000');
  await expect(page.getByRole('button', { name: 'Send to watch' })).toBeDisabled();
  await duration.fill('90');
  await press(page, 'Send to watch');
  await expect(page.getByText('The workout is on your watch.')).toBeVisible();
  // The workout is on the watch as an app too. Its description ends with a date that changes, so
  // only the beginning is compared.
  expect(await aboutOnWatch(page, 'Long run')).toEqual([expect.stringMatching(/^Planned: 90 min on /)]);
});
