import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative, sep } from 'node:path';
import { inRoot } from './processes.js';

// Keeps the order of the folders in src/: each folder imports only from those before it in this list.

/** From the bottom up. Folders in the same line may use each other. */
const FLOORS = [
  'assets',
  'base',
  'phone',
  'virtual',
  'services',
  'app',
  'maps',
  'weather',
  'library/files library/sports library/workouts',
  'library/formats',
  'library/store',
  'library/outings library/totals library/calendar',
  'library/gear',
  'library/import',
  'library/gearScreen library/list',
  'devices/watch devices/garmin devices/bike',
  'watchconfig',
  'navigation',
  'devices/sync',
  'activity/streams activity/figures',
  'activity/charts',
  'activity',
  'workouts',
  'health',
  'raceplan',
  'connections',
  'home',
  'desk sheet',
].map((line) => line.split(' '));

/** These folders may use less than their position in the list would allow. */
const USES_ONLY = { 'raceplan/engine': ['base', 'raceplan/engine'] };
/** Only these may use the virtual devices, because they show the app next to them. */
const KNOW_VIRTUAL = ['virtual', 'desk', 'sheet'];
/** Loads each screen while the app runs. */
const FREE = ['app/screens.ts'];

const src = inRoot('src');
const isIn = (/** @type {string} */ file, /** @type {string} */ folder) => file.startsWith(`${folder}/`);
const floorOf = (/** @type {string} */ file) =>
  FLOORS.findIndex((folders) => folders.some((folder) => isIn(file, folder)));

/** @param {string} file @param {string} used */
function isAllowed(file, used) {
  const from = floorOf(file);
  // Files outside the folders start the app, and may use everything.
  if (from < 0) return true;
  for (const [folder, allowed] of Object.entries(USES_ONLY)) {
    if (isIn(file, folder)) return allowed.some((one) => isIn(used, one));
  }
  if (isIn(used, 'virtual')) return KNOW_VIRTUAL.some((folder) => isIn(file, folder));
  return floorOf(used) <= from && floorOf(used) >= 0;
}

const IMPORT = /(?:\bfrom\s*|\bimport\s*\(?\s*)'(\.[^'?]*)/g;

/** @returns {string[]} a line for each import that isn't allowed */
function findFaults() {
  const isTest = /\.test\.tsx?$|(^|\/)test\//;
  return readdirSync(src, { recursive: true, encoding: 'utf8' })
    .map((name) => name.replaceAll(sep, '/'))
    .filter((name) => /\.tsx?$/.test(name) && !isTest.test(name) && !FREE.includes(name))
    .flatMap((file) =>
      [...readFileSync(join(src, file), 'utf8').matchAll(IMPORT)]
        .map(([, path = '']) => relative(src, join(src, dirname(file), path)).replaceAll(sep, '/'))
        .filter((used) => !isAllowed(file, used))
        .map(
          (used) => `src/${file} may not use src/${used}, which comes after it in the order of the folders.`,
        ),
    );
}

const faults = findFaults();
if (faults.length) {
  console.error(`${faults.join('\n')}\nThe order is defined in scripts/floors.js.`);
  process.exit(1);
}
