/*
 * Keeps a log for each token. A POST merges the entries, fasts and deleted ids it carries into
 * that log, and other methods read one day back. A deletion only records the uid: the item stays
 * in its day and is filtered out when the day is read.
 */
import { jsonOf, notFound } from './requests.ts';
import type { StandIn } from './types.ts';

interface Item {
  uid: string;
}

interface Day {
  entries: Map<string, Item>;
  fasts: Map<string, Item>;
}

/** Each token has its own log, which several devices can share. */
interface Log {
  days: Map<string, Day>;
  deleted: Set<string>;
}

export default {
  name: 'glimra',
  about: 'The user’s own Glimra store. Any token but "wrong"; devices with the same token share their log.',
  services: {},
  begin: () => new Map(),
  handle(request, logs) {
    const token = String(request.headers['x-glimra-token'] ?? '');
    if (token === 'wrong') return { status: 401, text: 'Unauthorized' };
    const log = logs.get(token) ?? { days: new Map(), deleted: new Set() };
    logs.set(token, log);

    if (request.method === 'POST') {
      const { date, entries = [], fasts = [], deleted = [] } = jsonOf(request);
      const day = log.days.get(date) ?? { entries: new Map(), fasts: new Map() };
      log.days.set(date, day);
      // Keyed by uid, so an entry that is sent again replaces the earlier one instead of appearing
      // twice.
      for (const entry of entries) day.entries.set(entry.uid, entry);
      for (const fast of fasts) day.fasts.set(fast.uid, fast);
      // Deleted uids belong to the whole log, not to a day. Such an item stays hidden on every
      // date, even if it is sent again later.
      for (const uid of deleted) log.deleted.add(uid);
      return { json: { ok: true } };
    }
    const date = request.query.get('date') ?? '';
    const day = log.days.get(date);
    if (!day) return notFound();
    const kept = (items: Map<string, Item>) => [...items.values()].filter(({ uid }) => !log.deleted.has(uid));
    return { json: { date, entries: kept(day.entries), fasts: kept(day.fasts), deleted: [...log.deleted] } };
  },
} satisfies StandIn<Map<string, Log>>;
