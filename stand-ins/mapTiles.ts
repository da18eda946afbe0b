import type { TileService } from '../src/phone/serviceAddresses.ts';
import { drawTile, type LookName } from './drawTile.ts';
import { limit } from './limits.ts';
import { notFound } from './requests.ts';
import type { StandIn } from './types.ts';

/** By their looks; each begins an address of the stand-in. */
const SERVICES = {
  tilesIgn: '/ign',
  tilesOsm: '/osm',
  tilesCyclosm: '/cyclosm',
} satisfies Record<TileService, `/${LookName}`>;

/** A tile looks the same for ever, so those drawn once outlive a new beginning. */
const drawn = new Map<string, Buffer>();
const MOST_KEPT = 2000;

/** Each provider has its own way to ask for a tile; IGN is told it in the query, and the grid too. */
const WMTS = ['TILEMATRIX', 'TILECOL', 'TILEROW'];
const WMTS_GRID = 'PM_0_19';
const PATHS: Record<LookName, RegExp> = {
  ign: /^\/wmts$/,
  osm: /^\/(\d+)\/(\d+)\/(\d+)\.png$/,
  cyclosm: /^\/cyclosm\/(\d+)\/(\d+)\/(\d+)\.png$/,
};

function tileOf(path: string, query: URLSearchParams) {
  const [, name = '', place = ''] = /^\/(\w+)(\/.*)$/.exec(path) ?? [];
  if (!Object.hasOwn(PATHS, name)) return null;
  const look = name as LookName;
  const found = PATHS[look].exec(place);
  if (!found) return null;
  const numbers = (look === 'ign' ? WMTS.map((part) => query.get(part) ?? Number.NaN) : found.slice(1)).map(
    Number,
  );
  const [zoom = -1, column = -1, row = -1] = numbers;
  const isTile = zoom >= 0 && zoom <= 19 && [column, row].every((at) => at >= 0 && at < 2 ** zoom);
  return isTile ? { look, zoom, column, row } : null;
}

interface State {
  /** Whether one more tile may be fetched without a page that shows it. */
  mayFetch(): boolean;
  /** The app has downloaded areas: its maps stay empty from now on, for everybody. */
  isShutOut: boolean;
}

export default {
  name: 'tiles',
  about:
    'Drawn map tiles, in a look for each provider. Whoever downloads areas is shut out, but for IGN. No key.',
  services: SERVICES,
  begin: () => ({ mayFetch: limit(50, 60_000), isShutOut: false }),
  handle({ path, query, headers }, state) {
    const tile = tileOf(path, query);
    if (!tile) return notFound();
    const { look, zoom, column, row } = tile;
    if (look === 'ign') {
      if (query.get('TILEMATRIXSET') !== WMTS_GRID) return { status: 400, text: 'TILEMATRIXSET is unknown' };
    } else {
      if (!headers.referer && !state.mayFetch()) state.isShutOut = true;
      if (state.isShutOut) return { status: 403, text: 'Access blocked: see the usage policy' };
    }
    const key = `${look}/${zoom}/${column}/${row}`;
    const bytes = drawn.get(key) ?? drawTile(look, zoom, column, row);
    drawn.set(key, bytes);
    if (drawn.size > MOST_KEPT) drawn.delete(drawn.keys().next().value ?? '');
    return { bytes, type: 'image/png', headers: { 'Cache-Control': 'max-age=86400' } };
  },
} satisfies StandIn<State>;
