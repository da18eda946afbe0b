import { expect, type Page } from '@playwright/test';

/** Opens a screen from the menu of the start screen. */
export async function openScreen(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: 'Toggle menu' }).click();
  await page.getByRole('link', { name, exact: true }).click();
}

/** Picks a file in the settings and waits until it is in the library. */
export async function importFile(page: Page, name: string, content: string | Uint8Array): Promise<void> {
  await openScreen(page, 'Settings');
  const choice = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: /^Importer un fichier/ }).click();
  await (await choice).setFiles({ name, mimeType: '', buffer: Buffer.from(content) });
  await expect(page.getByText(/^Activité ajoutée/)).toBeVisible();
}
