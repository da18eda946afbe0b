import { type BrowserContext, chromium } from '@playwright/test';
import { putOnDesk } from '../e2e/desk.ts';
import { findBrowser } from '../scripts/browser.js';
import { outFolder } from '../scripts/build.js';
import { startServer } from '../server/server.js';
import { readSettings } from '../server/settings.js';
import { startStandIns } from '../stand-ins/standIns.ts';
import { amount } from './figures.ts';

/** A slow machine needs minutes to prepare some benchmarks. */
const PATIENCE_MS = amount(600_000, 120_000);

export interface ServedApp {
  standIns: Awaited<ReturnType<typeof startStandIns>>;
  /** A phone with nothing on it. */
  newPhone(): Promise<BrowserContext>;
}

/** Serves the built app with stand-ins of the outside services while `work` runs. */
export async function withServedApp<T>(work: (app: ServedApp) => Promise<T>): Promise<T> {
  const standIns = await startStandIns();
  const settings = readSettings(standIns.environment);
  // Port 0 lets the system pick a free port, so the address is only known once the server runs.
  const server = await startServer({ folder: outFolder, port: 0, settings });
  const browser = await chromium.launch({ executablePath: findBrowser() ?? undefined });
  const newPhone = async () => {
    // With service workers blocked, no page can be answered from a worker's cache instead of the
    // server.
    const phone = await browser.newContext({
      viewport: { width: 412, height: 915 },
      deviceScaleFactor: 2,
      isMobile: true,
      hasTouch: true,
      serviceWorkers: 'block',
      baseURL: server.address,
    });
    phone.setDefaultTimeout(PATIENCE_MS);
    await putOnDesk(phone);
    return phone;
  };
  try {
    return await work({ standIns, newPhone });
  } finally {
    await Promise.all([browser.close(), server.close(), standIns.close()]);
  }
}
