import { existsSync, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { inRoot, run, runTool } from './processes.js';

const NAMES = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'chrome',
  'microsoft-edge',
];
const ELSEWHERE = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  `${process.env.PROGRAMFILES}\\Google\\Chrome\\Application\\chrome.exe`,
  `${process.env['PROGRAMFILES(X86)']}\\Microsoft\\Edge\\Application\\msedge.exe`,
];

/** The Chromium or one of its kin on this computer: the one that CHROMIUM names, else what is found. */
export function findBrowser() {
  if (process.env.CHROMIUM) return existsSync(process.env.CHROMIUM) ? process.env.CHROMIUM : null;
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  const onPath = folders.flatMap((folder) => NAMES.map((name) => join(folder, name)));
  return [...onPath, ...ELSEWHERE].find((path) => existsSync(path)) ?? null;
}

/** Finds a browser for the tests, or gets one. None, with the reason printed, when that fails. */
export async function ensureBrowser() {
  const found = findBrowser() ?? (await downloadedBrowser());
  if (found) return found;
  if (process.env.CHROMIUM) {
    console.error(`CHROMIUM names ${process.env.CHROMIUM}, but there is no such file.`);
    return null;
  }
  console.log('Installing a Chromium for the browser tests …');
  if (isDebian() && process.getuid?.() === 0) {
    const env = { DEBIAN_FRONTEND: 'noninteractive' };
    await run('apt-get', ['update', '-q'], { env, quiet: true });
    const { output } = await run('apt-get', ['install', '-qy', '--no-install-recommends', 'chromium'], {
      env,
      quiet: true,
    });
    const installed = findBrowser();
    if (installed) return installed;
    console.error(output.trim().split('\n').slice(-8).join('\n'));
  } else {
    await runTool('@playwright/test/cli.js', ['install', 'chromium']);
    const installed = await downloadedBrowser();
    if (installed) return installed;
  }
  console.error(
    [
      'No Chromium was found, and none could be installed. The browser tests need one:',
      isDebian()
        ? '  sudo apt-get update && sudo apt-get install chromium'
        : "  install Chromium or Chrome with your system's packages",
      'or name the program:',
      '  CHROMIUM=/path/to/chromium npm test',
    ].join('\n'),
  );
  return null;
}

/** The one that the test tool keeps for itself. */
async function downloadedBrowser() {
  const tool = inRoot('node_modules/@playwright/test/index.mjs');
  if (!existsSync(tool)) return null;
  const { chromium } = await import(tool);
  const path = chromium.executablePath();
  return existsSync(path) ? path : null;
}

function isDebian() {
  if (!existsSync('/etc/os-release')) return false;
  return /^ID="?debian"?$/m.test(readFileSync('/etc/os-release', 'utf8'));
}
