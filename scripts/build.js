/*
 * Builds the app with Vite, and skips that when the sources haven't changed. A hash of the sources
 * is stored in the output folder after each successful build; `isBuilt` compares it with a fresh
 * one. Start and benchmark scripts go through `ensureBuilt`, while `build` always builds.
 */
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { giveUp, inRoot, root, runTool } from './processes.js';

/** The folder of the built app. */
export const outFolder = resolve(root, process.env.DIST ?? 'dist');

const SOURCES = [
  'src',
  'public',
  'build',
  'index.html',
  'desk.html',
  'sheet.html',
  'vite.config.ts',
  'package-lock.json',
];
const STAMP = join(outFolder, '.sources');

/** A hash that changes whenever a source file does. */
function stampOfSources() {
  // Takes path, size and modification time instead of contents, which is quick. Touching a file
  // therefore causes a build, but changing a test doesn't.
  const hash = createHash('sha1');
  /** @param {string} path */
  const add = (path) => {
    const found = statSync(path, { throwIfNoEntry: false });
    if (!found) return;
    // Sorted, so that the hash doesn't depend on the order in which the system lists files.
    if (found.isDirectory()) for (const name of readdirSync(path).sort()) add(join(path, name));
    else if (!/\.test\.tsx?$/.test(path)) hash.update(`${path}\0${found.size}\0${found.mtimeMs}\n`);
  };
  for (const source of SOURCES) add(inRoot(source));
  return hash.digest('hex');
}

export const isBuilt = () => existsSync(STAMP) && readFileSync(STAMP, 'utf8') === stampOfSources();

/** @param {{quiet?: boolean}} [options] */
export async function build({ quiet = false } = {}) {
  // Taken before the build: if a source changes meanwhile, the stamp no longer matches and the
  // next start builds again.
  const stamp = stampOfSources();
  const { ok, output } = await runTool(
    'vite/bin/vite.js',
    ['build', '--outDir', outFolder, '--emptyOutDir', '--logLevel', quiet ? 'warn' : 'info'],
    { quiet },
  );
  if (ok) {
    await packFiles();
    // Written last, so that a build whose packing failed doesn't count as complete.
    writeFileSync(STAMP, stamp);
  }
  return { ok, output };
}

/**
 * Writes a compressed copy next to each file that compression makes smaller, so that
 * the server needn't compress anything.
 */
async function packFiles() {
  const files = readdirSync(outFolder, { recursive: true, encoding: 'utf8' });
  await Promise.all(
    files
      .filter((name) => /\.(js|css|wasm|svg|json|webmanifest)$/.test(name))
      .map((name) => join(outFolder, name))
      .filter((path) => statSync(path).size > 1024)
      .map(async (path) => {
        const bytes = await readFile(path);
        const params = {
          [constants.BROTLI_PARAM_QUALITY]: 9,
          [constants.BROTLI_PARAM_SIZE_HINT]: bytes.length,
        };
        await writeFile(`${path}.br`, await promisify(brotliCompress)(bytes, { params }));
        await writeFile(`${path}.gz`, await promisify(gzip)(bytes));
      }),
  );
}

/**
 * Vite's output is held back, and printed only if the build fails.
 */
export async function ensureBuilt() {
  if (isBuilt()) return;
  console.log('Building the app …');
  const { ok, output } = await build({ quiet: true });
  if (!ok) giveUp(`${output}\nThe app could not be built.`);
}
