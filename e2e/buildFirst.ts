import { ensureBuilt } from '../scripts/build.js';

export default ensureBuilt;
