import type { TileService } from '../src/phone/serviceAddresses.ts';
import { drawTile, type LookName } from './drawTile.ts';
import { limit } from './limits.ts';
import { notFound } from './requests.ts';
import type { StandIn } from './types.ts';

/** The services by the look of their tiles, and the start of each one's path. */
const SERVICES = {
  tilesIgn: '/ign',
  tilesOsm: '/osm',
  tilesCyclosm: '/cyclosm',
} satisfies Record<TileService, `/${LookName}`>;

/** A tile never changes, so finished tiles are kept even when the stand-in is reset. */
const drawn = new Map<string, Buffer>();
const MOST_KEPT = 2000;

/** Each provider has its own form of address. IGN takes the tile and the grid in the query. */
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
  /** Set once the app has downloaded an area. From then on, its maps stay empty for everybody. */
  isShutOut: boolean;
}

export default {
  name: 'tiles',
  about:
    'Drawn map tiles in the style of each provider. All except IGN block an app that downloads areas. No key.',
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
