/*
 * Serves drawn map tiles for three forms of address and keeps the finished ones. tileOf turns a
 * path and query into a look and checked numbers, or null, which becomes a 404. handle takes the
 * picture from the kept map or draws it, under a key of look, zoom, column and row.
 */
import { drawTile } from './drawTile.js';
import { notFound } from './requests.js';

const MOST_KEPT = 2000;

const PATHS = /** @type {Record<string, RegExp>} */ ({
  osm: /^\/(\d+)\/(\d+)\/(\d+)\.png$/,
  cyclosm: /^\/cyclosm\/(\d+)\/(\d+)\/(\d+)\.png$/,
});

/** Each provider has its own way to ask for a tile. @param {string} path @param {URLSearchParams} query */
function tileOf(path, query) {
  const [, look = '', place = ''] = /^\/(\w+)(\/.*)$/.exec(path) ?? [];
  const numbers =
    look === 'ign' && place === '/wmts'
      ? ['TILEMATRIX', 'TILECOL', 'TILEROW'].map((name) => Number(query.get(name) ?? Number.NaN))
      : PATHS[look]?.exec(place)?.slice(1).map(Number);
  const [zoom = -1, column = -1, row = -1] = numbers ?? [];
  // At zoom 3, columns and rows run from 0 to 7. NaN fails these comparisons, so a missing query
  // value gives null too.
  const isTile = zoom >= 0 && zoom <= 19 && [column, row].every((at) => at >= 0 && at < 2 ** zoom);
  return isTile ? { look, zoom, column, row } : null;
}

/** @type {import('./types.js').StandIn<Map<string, Buffer>>} */
export default {
  name: 'tiles',
  about: 'Drawn map tiles in three looks. No key.',
  services: { tilesIgn: '/ign', tilesOsm: '/osm', tilesCyclosm: '/cyclosm' },
  begin: () => new Map(),
  handle({ path, query }, kept) {
    const tile = tileOf(path, query);
    if (!tile) return notFound();
    const { look, zoom, column, row } = tile;
    const key = `${look}/${zoom}/${column}/${row}`;
    const bytes = kept.get(key) ?? drawTile(look, zoom, column, row);
    kept.set(key, bytes);
    // A Map keeps the order of first insertion, so the tile drawn longest ago goes, even if it was
    // just requested.
    if (kept.size > MOST_KEPT) kept.delete(kept.keys().next().value ?? '');
    return { bytes, type: 'image/png', headers: { 'Cache-Control': 'max-age=86400' } };
  },
};
