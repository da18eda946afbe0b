import type { BrowserContext, Page } from '@playwright/test';
import { ON_DESK } from '../src/virtual/desk.ts';
import type { DeskContent } from '../src/virtual/deskContents.ts';

/** Lets the app in these pages find the virtual devices, as it does in the desk's frame. */
export const putOnDesk = (context: BrowserContext) => context.addInitScript(`window.name = '${ON_DESK}'`);

/**
 * Presses a button of a device on the virtual desk: `onDesk(page, 'Ambit3 Peak', 'plug')`. With `during`, it waits
 * until that text is on the page and presses at once. `expect` may look only once a second, and could miss a text
 * that disappears sooner.
 */
export const onDesk = (page: Page, device: string, action: string, during = ''): Promise<void> =>
  page.evaluate(
    async ([device, action, during]) => {
      const { virtualDesk } = window;
      const found = () => virtualDesk?.devices().find(({ name }) => name === device);
      // The devices are created only when something asks for them.
      while (!found() || !document.body.textContent.includes(during)) {
        await new Promise((resolve) => setTimeout(resolve, 20));
      }
      const button = found()!
        .actions()
        .find(({ id }) => id === action);
      if (!button) throw new Error(`${device} has no action "${action}"`);
      await button.run();
    },
    [device, action, during] as const,
  );

/** Returns what the desk says about a device, once it is saved and would survive a reload. */
export const deskStatus = (page: Page, device: string): Promise<string[] | undefined> =>
  page.evaluate(async (name) => {
    const device = window.virtualDesk?.devices().find((one) => one.name === name);
    const status = device?.status();
    await window.virtualDesk?.allKept();
    return status;
  }, device);

/**
 * Returns what the app has put on a device, as the device itself reads it, once it is saved and would survive a
 * reload.
 */
export const contentsOf = (page: Page, device: string): Promise<DeskContent[]> =>
  page.evaluate(async (name) => {
    const device = window.virtualDesk?.devices().find((one) => one.name === name);
    const contents = device?.contents?.() ?? [];
    await window.virtualDesk?.allKept();
    return contents;
  }, device);
