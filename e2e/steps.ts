import { readFile } from 'node:fs/promises';
import { expect, type Locator, type Page } from '@playwright/test';
import { onDesk } from './desk.ts';

/** Opens a screen from the menu of the start screen. */
export async function openScreen(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.getByRole('link', { name, exact: true }).click();
}

/** Connects the training log, and returns to the start screen. */
export async function connectIntervals(page: Page): Promise<void> {
  await openScreen(page, 'Settings');
  await enterIntervalsKey(page);
  await page.goto('/');
}

/** Like `connectIntervals`, but from the open settings or their connections, which stay open. */
export async function enterIntervalsKey(page: Page): Promise<void> {
  await page.getByRole('button', { name: /intervals\.icu$/ }).click();
  await page.getByRole('textbox', { name: 'Athlete ID' }).fill('i1');
  await page.getByRole('textbox', { name: 'API key' }).fill('key');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await page.getByRole('button', { name: 'Close', exact: true }).click();
}

/**
 * Returns a text that may be visible only for a moment. `expect` could miss it, because it sometimes looks only once
 * a second. Call this before the press that makes the text appear.
 */
export async function glimpse(page: Page, text: RegExp): Promise<string> {
  const seen = await page.waitForFunction((text) => text.exec(document.body.textContent)?.[0], text);
  return (await seen.jsonValue())!;
}

/** Shows the bike computer in the settings, and pairs it from the start screen. */
export async function pairMagene(page: Page): Promise<void> {
  await page.goto('/');
  await openScreen(page, 'Settings');
  await page.getByRole('switch', { name: 'Magene C406' }).click();
  await page.goto('/');
  await onDesk(page, 'Magene C406', 'offer');
  await page.getByRole('button', { name: 'Pair via Bluetooth' }).click();
  await page.getByRole('menuitem', { name: 'Magene C406' }).click();
  await expect(page.getByText('Battery 76% · Firmware 1.42')).toBeVisible();
}

/** Opens Health with the morning measurement of a heart-rate strap switched on. */
export async function openMorningHrv(page: Page): Promise<void> {
  await page.goto('/');
  await openScreen(page, 'Settings');
  await page.getByRole('button', { name: 'Health' }).click();
  await page.getByRole('switch', { name: 'Morning HRV with a heart-rate strap' }).click();
  await page.getByRole('link', { name: 'Go back' }).click();
  await openScreen(page, 'Health');
}

/** Starts at the message that the source was copied. Compiles it on the compiler site, and returns the result. */
export async function compileOnSite(page: Page): Promise<string> {
  const opened = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'OK', exact: true }).last().click();
  const site = await opened;
  const source = await page.getByRole('textbox', { name: /^Your workout for the site/ }).inputValue();
  await site.getByRole('textbox', { name: 'Source' }).fill(source);
  await site.getByRole('button', { name: 'Compile' }).click();
  const result = site.getByRole('textbox', { name: 'Result' });
  await expect(result).not.toHaveValue('');
  const compiled = await result.inputValue();
  await site.close();
  return compiled;
}

/** Imports a file in the settings, and waits until it is in the library. */
export async function importFile(page: Page, name: string, content: string | Uint8Array): Promise<void> {
  await openScreen(page, 'Settings');
  await pickFile(page, page.getByRole('button', { name: 'Import a file' }), name, content);
  await page.getByText(/^Activity added/).waitFor();
}

/**
 * The days of many stray tracks. The first and the last track have the latest days. In whichever order the app reads
 * the files, it has read them all once both tracks are at the top of its list.
 */
export const strayDays = (count: number): string[] =>
  Array.from({ length: count }, (_, at) =>
    new Date(Date.UTC(2020, 0, 1 + (at || count))).toISOString().slice(0, 10),
  );

/**
 * Puts track files into the folder where imports are stored, or into that of the route library. The page needn't be
 * one of the app. With a `count`, the texts are repeated, each time on another day.
 */
export const putStrayTracks = (
  page: Page,
  texts: readonly string[],
  { count = 0, folder = 'activities' } = {},
): Promise<void> =>
  page.evaluate(
    async ({ texts, days, folder }) => {
      const root = await navigator.storage.getDirectory();
      const documents = await root.getDirectoryHandle('Documents', { create: true });
      const parent = await documents.getDirectoryHandle(folder, { create: true });
      for (let at = 0; at < Math.max(texts.length, days.length); at++) {
        const text = texts[at % texts.length]!;
        const day = days[at];
        const file = await parent.getFileHandle(`stray_${at}.gpx`, { create: true });
        const stream = await file.createWritable();
        await stream.write(day ? text.replaceAll(/\d{4}-\d\d-\d\d(?=T)/g, day) : text);
        await stream.close();
      }
    },
    { texts, days: strayDays(count), folder },
  );

/** Holds a finger on something. Unlike a mouse press, it ends with a click on whatever has appeared meanwhile. */
export async function longPress(page: Page, place: Locator): Promise<void> {
  await place.click({ trial: true });
  const box = await place.boundingBox();
  if (!box) throw new Error('There is nothing to press');
  const touchPoints = [{ x: box.x + box.width / 2, y: box.y + box.height / 2 }];
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
  await page.waitForTimeout(900);
  await devTools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

/** Presses a button that asks for a file, and selects one. */
export async function pickFile(
  page: Page,
  button: Locator,
  name: string,
  content: string | Uint8Array,
): Promise<void> {
  const choice = page.waitForEvent('filechooser');
  await button.click();
  await (await choice).setFiles({ name, mimeType: '', buffer: Buffer.from(content) });
}

/** Presses a button, and returns the file that it saves to the phone's Downloads. */
export async function downloaded(page: Page, button: Locator): Promise<{ name: string; text: string }> {
  const download = page.waitForEvent('download');
  await button.click();
  const file = await download;
  return { name: file.suggestedFilename(), text: await readFile(await file.path(), 'utf8') };
}
