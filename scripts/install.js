import { existsSync, readFileSync } from 'node:fs';
import { giveUp, inRoot, run } from './processes.js';

/** @param {string} path @returns {Record<string, {version?: string, optional?: boolean, peer?: boolean}>} */
const packagesIn = (path) => JSON.parse(readFileSync(inRoot(path), 'utf8')).packages;

/** Whether node_modules has all packages of the lock file in the right versions. */
function isComplete() {
  const installed = 'node_modules/.package-lock.json';
  if (!existsSync(inRoot(installed))) return false;
  const have = packagesIn(installed);
  return Object.entries(packagesIn('package-lock.json')).every(
    ([path, { version, optional }]) => path === '' || optional || have[path]?.version === version,
  );
}

export async function ensureInstalled() {
  if (isComplete()) return;
  console.log('Installing the packages …');
  const isFresh = !existsSync(inRoot('node_modules'));
  const { ok } = await run('npm', [isFresh ? 'ci' : 'install', '--no-audit', '--no-fund', '--include=dev']);
  if (!ok) {
    giveUp(
      'The packages could not be installed. npm gives the reason above. Usually there is no network,\n' +
        'or the folder belongs to another user. Fix that, and run the same command again.',
    );
  }
}
