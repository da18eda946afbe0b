import type { Page } from '@playwright/test';

/** Presses a button of a device on the virtual desk: `onDesk(page, 'Ambit3 Peak', 'plug')`. */
export const onDesk = (page: Page, device: string, action: string): Promise<void> =>
  page.evaluate(
    async ([device, action]) => {
      const { virtualDesk } = window;
      const found = () => virtualDesk?.devices().find(({ name }) => name === device);
      // The devices come only when someone asks for them.
      while (!found()) await new Promise((resolve) => setTimeout(resolve, 20));
      const button = found()!
        .actions()
        .find(({ id }) => id === action);
      if (!button) throw new Error(`${device} has no action "${action}"`);
      await button.run();
    },
    [device, action] as const,
  );

/** What the desk tells of a device. */
export const deskStatus = (page: Page, device: string): Promise<string[] | undefined> =>
  page.evaluate(
    (name) =>
      window.virtualDesk
        ?.devices()
        .find((one) => one.name === name)
        ?.status(),
    device,
  );
