/*
 * Installs missing packages, builds the app, and reports failure as exit code 1.
 */
import './node.js';
import { build } from './build.js';
import { ensureInstalled } from './install.js';

await ensureInstalled();
const { ok } = await build();
process.exit(ok ? 0 : 1);
