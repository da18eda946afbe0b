import { defineConfig } from '@playwright/test';
import { findBrowser } from './scripts/browser.js';

export default defineConfig({
  testDir: 'e2e',
  globalSetup: './e2e/buildFirst.ts',
  fullyParallel: true,
  // Far more than a test needs, because the machine may be busy.
  timeout: 150_000,
  expect: { timeout: 40_000 },
  // `npm test` lists the tests that needed a second try.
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
    // Screenshots of each step would take an eighth of the processor's time. `--trace on` includes them.
    trace: { mode: 'retain-on-failure', screenshots: false },
    // Only tests of the installed app need one. The others start faster without it.
    serviceWorkers: 'block',
    launchOptions: {
      executablePath: findBrowser() ?? undefined,
      // Pages can reach only this computer. The stand-ins provide everything else that they need.
      args: ['--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE localhost, EXCLUDE 127.0.0.1'],
    },
  },
});
