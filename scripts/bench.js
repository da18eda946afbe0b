import './node.js';
import { readdirSync } from 'node:fs';
import { ensureBrowser } from './browser.js';
import { ensureBuilt } from './build.js';
import { ensureInstalled } from './install.js';
import { giveUp, inRoot } from './processes.js';

// `npm run bench` runs every bench/*.bench.ts, and `npm run bench -- cold` those with "cold" in the name. The tests
// add `--trial`: each benchmark then runs once on little data, and fails if it measures nothing.
const args = process.argv.slice(2);
const isTrial = args.includes('--trial');
const wanted = args.find((arg) => !arg.startsWith('--')) ?? '';
if (isTrial) process.env.BENCH_TRIAL = '1';

await ensureInstalled();
await ensureBuilt();
const found = await ensureBrowser();
if (found.program === null) giveUp(found.advice);
process.env.CHROMIUM = found.program;
// Every benchmark's browser adds a listener for the end of this process.
process.setMaxListeners(0);

const { runnerImport } = await import('vite');
/** @type {(path: string, plugins?: import('vite').Plugin[]) => Promise<unknown>} */
const load = async (path, plugins = []) =>
  (await runnerImport(inRoot(path), { root: inRoot('.'), logLevel: 'error', plugins })).module;
const { pageScripts } = /** @type {typeof import('../build/pageScripts.ts')} */ (
  await load('build/pageScripts.ts')
);
const files = readdirSync(inRoot('bench')).filter(
  (name) => name.endsWith('.bench.ts') && name.includes(wanted),
);
/** Far more than any benchmark needs. One may wait forever for a text that has changed on the page. */
const LIMIT_MS = isTrial ? 180_000 : 900_000;
for (const file of files) {
  const { default: bench } = /** @type {{default: import('../bench/figures.ts').Bench}} */ (
    await load(`bench/${file}`, [pageScripts()])
  );
  console.log(`\n${file.replace('.bench.ts', '')}`);
  const limit = setTimeout(() => giveUp(`${file} didn't finish in time.`), LIMIT_MS);
  for (const { name, value, unit, comparedWith, most = Number.POSITIVE_INFINITY } of await bench()) {
    if (isTrial && !Number.isFinite(value)) giveUp(`${file} measured nothing for "${name}".`);
    if (value > most) giveUp(`${name}: ${rounded(value)} ${unit}, but ${file} allows ${most} at most.`);
    const ratio = comparedWith
      ? `   ${(value / comparedWith.value).toFixed(2)} × ${comparedWith.name} (${rounded(comparedWith.value)} ${unit})`
      : '';
    console.log(`  ${name.padEnd(46)} ${rounded(value).padStart(8)} ${unit}${ratio}`);
  }
  clearTimeout(limit);
}
process.exit(0);

/** @param {number} value */
function rounded(value) {
  return value.toFixed(value < 10 ? 2 : value < 100 ? 1 : 0);
}
