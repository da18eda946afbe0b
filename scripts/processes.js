import { spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));
export const inRoot = (/** @type {string} */ path) => fileURLToPath(new URL(`../${path}`, import.meta.url));

/** @type {Set<import('node:child_process').ChildProcess>} */
const running = new Set();

for (const signal of /** @type {const} */ (['SIGINT', 'SIGTERM', 'SIGHUP'])) {
  process.on(signal, () => {
    for (const child of running) child.kill('SIGTERM');
    process.exit(signal === 'SIGINT' ? 130 : 143);
  });
}

/**
 * Runs a program and waits for its end. If this process is stopped, so is the program.
 * @param {string} program
 * @param {string[]} args
 * @param {{env?: Record<string, string | undefined>, quiet?: boolean}} [options] `quiet` returns the output without
 * printing it
 * @returns {Promise<{ok: boolean, output: string}>}
 */
export function run(program, args, { env, quiet = false } = {}) {
  return new Promise((resolve) => {
    const child = spawn(program, args, {
      cwd: root,
      env: { ...process.env, ...env },
      stdio: quiet ? ['ignore', 'pipe', 'pipe'] : 'inherit',
      // On Windows, npm can only be started through its command file.
      shell: process.platform === 'win32' && program === 'npm',
    });
    running.add(child);
    /** @type {Buffer[]} */
    const chunks = [];
    child.stdout?.on('data', (chunk) => chunks.push(chunk));
    child.stderr?.on('data', (chunk) => chunks.push(chunk));
    const end = (/** @type {boolean} */ ok, note = '') => {
      running.delete(child);
      resolve({ ok, output: Buffer.concat(chunks).toString('utf8') + note });
    };
    child.once('error', (error) => end(false, `${program}: ${error.message}\n`));
    child.once('close', (code) => end(code === 0));
  });
}

/**
 * Runs a tool from node_modules.
 * @param {string} script
 * @param {string[]} args
 * @param {Parameters<typeof run>[2]} [options]
 */
export const runTool = (script, args, options) =>
  run(process.execPath, [inRoot(`node_modules/${script}`), ...args], options);

/** @param {string} text @returns {never} */
export function giveUp(text) {
  console.error(`\n${text}`);
  process.exit(1);
}
