import { test as base } from '@playwright/test';
import { outFolder } from '../scripts/build.js';
import { startServer } from '../server/server.js';
import { readSettings } from '../server/settings.js';
import { startStandIns } from '../stand-ins/standIns.ts';
import { putOnDesk } from './desk.ts';

export { expect } from '@playwright/test';

interface Services {
  address: string;
  standIns: Awaited<ReturnType<typeof startStandIns>>;
}

/**
 * Each worker serves the built app itself, connected to its own stand-ins. `standIns` makes them fail and returns
 * their requests. Each test starts with an empty phone and fresh stand-ins.
 */
export const test = base.extend<
  { isOnDesk: boolean; standIns: Services['standIns'] },
  { services: Services }
>({
  services: [
    // biome-ignore lint/correctness/noEmptyPattern: the test tool reads the names out of the pattern
    async ({}, use) => {
      const standIns = await startStandIns();
      const settings = readSettings(standIns.environment);
      const server = await startServer({ folder: outFolder, port: 0, settings });
      await use({ address: server.address, standIns });
      await Promise.all([server.close(), standIns.close()]);
    },
    { scope: 'worker' },
  ],
  /** Off for tests of the app alone, without virtual devices. */
  isOnDesk: [true, { option: true }],
  context: async ({ context, isOnDesk }, use) => {
    if (isOnDesk) await putOnDesk(context);
    await use(context);
  },
  baseURL: ({ services }, use) => use(services.address),
  standIns: [
    async ({ services: { standIns } }, use) => {
      standIns.reset();
      await use(standIns);
    },
    { auto: true },
  ],
});
