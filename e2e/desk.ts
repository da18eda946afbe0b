import type { BrowserContext, Page } from '@playwright/test';
import { ON_DESK } from '../src/virtual/desk.ts';
import type { DeskContent } from '../src/virtual/deskContents.ts';

/** The app in these pages finds the virtual devices, as it does in the desk's frame. */
export const putOnDesk = (context: BrowserContext) => context.addInitScript(`window.name = '${ON_DESK}'`);

/**
 * Presses a button of a device on the virtual desk: `onDesk(page, 'Ambit3 Peak', 'plug')`. With `during`, it does so
 * as soon as that text is on the page: `expect` may look only once a second, and miss what stands there for less.
 */
export const onDesk = (page: Page, device: string, action: string, during = ''): Promise<void> =>
  page.evaluate(
    async ([device, action, during]) => {
      const { virtualDesk } = window;
      const found = () => virtualDesk?.devices().find(({ name }) => name === device);
      // The devices come only when someone asks for them.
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

/** What the desk tells of a device, once a reload would find it too. */
export const deskStatus = (page: Page, device: string): Promise<string[] | undefined> =>
  page.evaluate(async (name) => {
    const device = window.virtualDesk?.devices().find((one) => one.name === name);
    const status = device?.status();
    await window.virtualDesk?.allKept();
    return status;
  }, device);

/** What the app has put on a device, as the device itself reads it, once a reload would find it too. */
export const contentsOf = (page: Page, device: string): Promise<DeskContent[]> =>
  page.evaluate(async (name) => {
    const device = window.virtualDesk?.devices().find((one) => one.name === name);
    const contents = device?.contents?.() ?? [];
    await window.virtualDesk?.allKept();
    return contents;
  }, device);
