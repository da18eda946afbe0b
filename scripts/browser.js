/*
 * Finds a Chromium-based browser for the tests and benchmarks, and installs one if there is none.
 * The search goes from CHROMIUM to the PATH, then to usual places, and last to Playwright's own
 * download. Failure is returned as advice to print, so the caller decides whether to stop.
 */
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
/**
 * Where a variable isn't set, its path starts with "undefined" and is passed over as missing.
 */
const ELSEWHERE = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  `${process.env.PROGRAMFILES}\\Google\\Chrome\\Application\\chrome.exe`,
  `${process.env['PROGRAMFILES(X86)']}\\Microsoft\\Edge\\Application\\msedge.exe`,
];

/** A Chromium-based browser on this computer: the one named by CHROMIUM, or else the first one found. */
export function findBrowser() {
  // A wrong CHROMIUM gives null instead of another browser, so that the user's choice is never
  // silently replaced.
  if (process.env.CHROMIUM) return existsSync(process.env.CHROMIUM) ? process.env.CHROMIUM : null;
  // Drops empty entries, which would otherwise make the names relative to the current folder.
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  const onPath = folders.flatMap((folder) => NAMES.map((name) => join(folder, name)));
  return [...onPath, ...ELSEWHERE].find((path) => existsSync(path)) ?? null;
}

/**
 * Finds a browser for the tests, or installs one.
 * @returns {Promise<{program: string} | {program: null, advice: string}>}
 */
export async function ensureBrowser() {
  const found = findBrowser() ?? (process.env.CHROMIUM ? null : await downloadedBrowser());
  if (found) return { program: found };
  if (process.env.CHROMIUM) {
    return { program: null, advice: `CHROMIUM names ${process.env.CHROMIUM}, but there is no such file.` };
  }
  console.log('Installing a Chromium for the browser tests. This may take some minutes …');
  // Only root can use apt-get. `getuid` doesn't exist on Windows, hence the `?.`.
  const output = isDebian() && process.getuid?.() === 0 ? await installPackages() : await download();
  // Searches again whatever the installer reported: only a file that exists counts.
  const installed = findBrowser() ?? (await downloadedBrowser());
  if (installed) return { program: installed };
  const command = isDebian()
    ? '  sudo apt-get update && sudo apt-get install chromium'
    : "  install Chromium or Chrome with your system's packages";
  const advice = [
    output.trim().split('\n').slice(-6).join('\n'),
    'The browser tests need a Chromium. None was found, and none could be installed. Install one yourself:',
    command,
    'or say where it is:',
    '  CHROMIUM=/path/to/chromium npm test',
  ];
  return { program: null, advice: advice.join('\n') };
}

async function installPackages() {
  const options = { env: { DEBIAN_FRONTEND: 'noninteractive' }, quiet: true };
  const packages = ['chromium', 'fonts-liberation'];
  const updated = await run('apt-get', ['update', '-q'], options);
  const installed = await run('apt-get', ['install', '-qy', '--no-install-recommends', ...packages], options);
  return updated.output + installed.output;
}

const download = async () =>
  (await runTool('@playwright/test/cli.js', ['install', 'chromium'], { quiet: true })).output;

/** The browser that Playwright keeps for itself. */
async function downloadedBrowser() {
  const tool = inRoot('node_modules/@playwright/test/index.mjs');
  if (!existsSync(tool)) return null;
  // Imported only here, so that this module also loads before the packages are installed.
  const { chromium } = await import(tool);
  // Playwright names this path even if nothing was downloaded there, so the file is checked too.
  const path = chromium.executablePath();
  return existsSync(path) ? path : null;
}

function isDebian() {
  if (!existsSync('/etc/os-release')) return false;
  // Matches ID=debian, but not a derivative that has only ID_LIKE=debian.
  return /^ID="?debian"?$/m.test(readFileSync('/etc/os-release', 'utf8'));
}
