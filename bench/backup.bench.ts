import type { Page } from '@playwright/test';
import { openScreen, putStrayTracks } from '../e2e/steps.ts';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toPlainGpx } from '../src/virtual/generator/encodeGpx.ts';
import { amount, type Figure } from './figures.ts';
import { withServedApp } from './servedApp.ts';

const FILES = amount(2000, 20);

const openBackup = async (page: Page) => {
  // Playwright can't answer the dialog that asks where to save. Without that dialog, the file goes to Downloads.
  await page.addInitScript(() => {
    Reflect.deleteProperty(window, 'showSaveFilePicker');
    // Without this, the app may ask for another tap when the file is ready.
    Reflect.deleteProperty(Navigator.prototype, 'userActivation');
  });
  await page.goto('/');
  await openScreen(page, 'Settings');
  await page.getByRole('button', { name: 'Open backup & restore…' }).click();
};

/** Saves everything to one file and restores it on an empty phone. This mostly measures the browser's storage. */
export default (): Promise<Figure[]> =>
  withServedApp(async ({ newPhone }) => {
    const startMs = Date.UTC(2026, 5, 1, 8);
    const ride = toPlainGpx(generateActivity('ride', 1, { startMs, minutes: 60 }));
    const old = await (await newPhone()).newPage();
    await openBackup(old);
    await putStrayTracks(old, [ride], { count: FILES });
    const saving = Date.now();
    const download = old.waitForEvent('download');
    await old.getByRole('button', { name: 'Save everything to a file' }).click();
    const path = await (await download).path();
    const saved = Date.now();

    const next = await (await newPhone()).newPage();
    await openBackup(next);
    const choice = next.waitForEvent('filechooser');
    await next.getByRole('button', { name: 'Restore from a file' }).click();
    await (await choice).setFiles(path);
    const confirm = next.getByRole('alertdialog').getByRole('button', { name: 'Restore' });
    await confirm.waitFor();
    const restoring = Date.now();
    await confirm.click();
    await next.getByText(/^Restored /).waitFor();
    const each = (ms: number) => ({ value: ms / FILES, unit: 'ms' });
    return [
      { name: `Saving, for each of ${FILES} files`, ...each(saved - saving) },
      { name: `Restoring, for each of ${FILES} files`, ...each(Date.now() - restoring) },
    ];
  });
