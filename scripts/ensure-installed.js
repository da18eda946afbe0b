import './node.js';
import { ensureInstalled } from './install.js';

// Before the commands that call a tool of their own.
await ensureInstalled();
