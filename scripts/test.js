import './node.js';
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { ensureBrowser } from './browser.js';
import { build } from './build.js';
import { ensureInstalled } from './install.js';
import { inRoot, run, runTool } from './processes.js';

/** @typedef {{passed: number, failed: number, unsteady?: string[]}} Count unsteady: passed only on the second try */

const reports = inRoot('.cache/tests');
const total = { passed: 0, failed: 0 };
let isGreen = true;

/**
 * Runs one step, reports its start and result, and adds up its tests. Its output is shown only when it failed.
 * @param {string} name
 * @param {() => Promise<{ok: boolean, output: string, count?: Count}>} work
 */
async function step(name, work) {
  const start = performance.now();
  console.log(`… ${name}`);
  const { ok, output, count } = await work();
  const seconds = ((performance.now() - start) / 1000).toFixed(1);
  const tests = count ? `${count.passed} passed, ${count.failed} failed` : '';
  if (!ok) console.log(`\n${output.trim()}\n`);
  console.log(`${ok ? '✓' : '✗'} ${name.padEnd(28)} ${seconds.padStart(6)} s  ${tests}`.trimEnd());
  for (const name of count?.unsteady ?? []) console.log(`  only on the second try: ${name}`);
  total.passed += count?.passed ?? 0;
  // A step that failed without a failed test counts as one failure.
  total.failed += ok ? 0 : Math.max(1, count?.failed ?? 0);
  isGreen &&= ok;
  return ok;
}

/**
 * Runs a test tool that writes a report.
 * @param {string} script
 * @param {string[]} args
 * @param {string} report
 * @param {Record<string, string>} env
 * @param {(report: any) => Count} read
 */
async function tests(script, args, report, env, read) {
  const { ok, output } = await runTool(script, args, {
    env: { ...env, NO_COLOR: '1', FORCE_COLOR: undefined },
    quiet: true,
  });
  try {
    const count = read(JSON.parse(readFileSync(report, 'utf8')));
    return { ok: ok && count.failed === 0 && count.passed > 0, output, count };
  } catch {
    return { ok: false, output: `${output}\nThe tests ended without writing a report.` };
  }
}

/** @param {string} zone @param {string[]} files all if empty */
function unitTests(zone, files = []) {
  const report = join(reports, `unit-${zone.replace('/', '-')}.json`);
  const args = ['run', ...files, '--reporter=default', '--reporter=json', `--outputFile.json=${report}`];
  return tests('vitest/vitest.mjs', args, report, { TZ: zone }, ({ numPassedTests, testResults }) => ({
    passed: numPassedTests,
    failed: testResults
      .filter((/** @type {any} */ file) => file.status === 'failed')
      .reduce(
        (/** @type {number} */ sum, /** @type {any} */ { assertionResults }) =>
          sum +
          Math.max(1, assertionResults.filter((/** @type {any} */ test) => test.status === 'failed').length),
        0,
      ),
  }));
}

/** These tests have run before, so a repeat adds only its failures. @param {string} zone @param {string[]} files */
async function unitTestsAgain(zone, files) {
  const { count, ...result } = await unitTests(zone, files);
  return result.ok || !count ? result : { ...result, count: { passed: 0, failed: count.failed } };
}

/**
 * The test files that deal with days or times. They run again in zones far east and far west, where clocks change in
 * other months.
 */
function datedTests() {
  const names = readdirSync(inRoot('src'), { recursive: true, encoding: 'utf8' });
  return names
    .filter((name) => /\.test\.tsx?$/.test(name))
    .map((name) => join('src', name))
    .filter((path) => /\bDate\b|\d{4}-\d{2}-\d{2}/.test(readFileSync(inRoot(path), 'utf8')));
}

/** @param {string} browser */
function browserTests(browser) {
  const report = join(reports, 'browser.json');
  const env = { CHROMIUM: browser, PLAYWRIGHT_JSON_OUTPUT_FILE: report };
  const args = ['test', '--reporter=line,json', '--workers=100%'];
  return tests('@playwright/test/cli.js', args, report, env, ({ stats, errors, suites }) => ({
    passed: stats.expected + stats.flaky,
    failed: stats.unexpected + errors.length,
    unsteady: unsteadyIn(suites),
  }));
}

/** @param {any[]} suites @returns {string[]} */
const unsteadyIn = (suites) =>
  suites.flatMap(({ suites = [], specs = [] }) => [
    ...specs
      .filter((/** @type {any} */ { tests }) =>
        tests.some((/** @type {any} */ { status }) => status === 'flaky'),
      )
      .map((/** @type {any} */ { title }) => title),
    ...unsteadyIn(suites),
  ]);

await ensureInstalled();
rmSync(reports, { recursive: true, force: true });
mkdirSync(reports, { recursive: true });
const browser = ensureBrowser();

const [isBuilt] = await Promise.all([
  step('build', () => build({ quiet: true })),
  step('format and lint', () =>
    runTool('@biomejs/biome/bin/biome', ['check', '--error-on-warnings', '.'], { quiet: true }),
  ),
  step('order of the folders', () => run(process.execPath, [inRoot('scripts/floors.js')], { quiet: true })),
  step('no unused code', () => run(process.execPath, [inRoot('scripts/callers.js')], { quiet: true })),
  step('types', () => runTool('typescript/bin/tsc', ['--noEmit'], { quiet: true })),
  step('types of the offline worker', () =>
    runTool('typescript/bin/tsc', ['--noEmit', '-p', 'src/phone/browser/serviceWorker.tsconfig.json'], {
      quiet: true,
    }),
  ),
  step('unit tests', () => unitTests('UTC')),
]);
const dated = datedTests();
if (dated.length) {
  for (const zone of ['Pacific/Auckland', 'America/Los_Angeles']) {
    await step(`dates, in ${zone}`, () => unitTestsAgain(zone, dated));
  }
}
const found = await browser;
await step('browser tests', async () => {
  if (!isBuilt)
    return { ok: false, output: 'The app wasn’t built, so there is nothing to test in a browser.' };
  return found.program === null ? { ok: false, output: found.advice } : browserTests(found.program);
});
if (isBuilt && found.program !== null) {
  await step('benchmarks, once each', () =>
    run(process.execPath, [inRoot('scripts/bench.js'), '--trial'], { quiet: true }),
  );
}

const summary = `${total.passed} passed, ${total.failed} failed`;
writeFileSync(join(reports, 'summary.txt'), `${summary}\n`);
console.log(`\nAltogether ${summary}`);
process.exit(isGreen ? 0 : 1);
