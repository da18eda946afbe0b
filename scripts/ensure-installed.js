import './node.js';
import { ensureInstalled } from './install.js';

// Runs before the npm commands that call a tool directly.
await ensureInstalled();
