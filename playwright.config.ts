import { defineConfig } from '@playwright/test';
import { findBrowser } from './scripts/browser.js';

export default defineConfig({
  testDir: 'e2e',
  globalSetup: './e2e/buildFirst.ts',
  fullyParallel: true,
  // Far more than a test needs, for a machine that is busy with others.
  timeout: 150_000,
  expect: { timeout: 40_000 },
  // `npm test` names those that needed it.
  retries: 1,
  reporter: 'list',
  use: {
    viewport: { width: 412, height: 915 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    locale: 'en-GB',
    timezoneId: 'Europe/Paris',
    actionTimeout: 40_000,
    // Pictures of each step would take an eighth of the processor; `--trace on` takes them.
    trace: { mode: 'retain-on-failure', screenshots: false },
    // Only a test of the installed app needs it; the others start faster without.
    serviceWorkers: 'block',
    launchOptions: {
      executablePath: findBrowser() ?? undefined,
      // Nothing but this computer can be reached: whatever a page needs comes from the stand-ins.
      args: ['--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE localhost, EXCLUDE 127.0.0.1'],
    },
  },
});
