/*
 * Keeps collections of records and binary blobs for each token, so that devices with the same
 * token can sync through it. A device posts its records and deletions, and asks for what has
 * changed since the `now` of an earlier answer. This works because each answer about a collection
 * gets its own, later time, which is also stored with the changes it brought.
 */
import { jsonOf, notFound } from './requests.ts';
import type { StandIn } from './types.ts';

/** Without a record, the item was deleted. */
interface Change {
  /**
   * A deleted item keeps its entry, because the other devices still have to be told about it.
   */
  record: Record<string, unknown> | null;
  changedAt: number;
}

/** Each token has its own account, which several devices can share. */
export interface Account {
  /** By collection, then by uid. */
  collections: Map<string, Map<string, Change>>;
  blobs: Map<string, Buffer>;
}

export default {
  name: 'talvor',
  about: 'A sync server. Any token but "wrong"; devices with the same token share their data.',
  services: {},
  begin: () => ({ accounts: new Map(), lastAnswer: 0 }),
  handle(request, state) {
    const { method, query, headers } = request;
    const token = String(headers['x-talvor-token'] ?? '');
    if (!token || token === 'wrong') return { status: 401, text: 'Unauthorized' };
    // An account comes into being at the first request with its token.
    let account = state.accounts.get(token);
    if (!account) {
      account = { collections: new Map(), blobs: new Map() };
      state.accounts.set(token, account);
    }

    if (query.get('blob')) {
      const name = `${query.get('uid')}.${query.get('fmt')}`;
      if (method === 'POST') {
        account.blobs.set(name, request.body);
        return { json: {} };
      }
      const blob = account.blobs.get(name);
      if (!blob) return notFound();
      // `bytes=0-99` gives `from` 0 and `to` 99. The end is inclusive, hence the + 1 below. Any
      // other form, such as `bytes=100-`, gets the whole blob.
      const [, from, to] = /^bytes=(\d+)-(\d+)$/.exec(headers.range ?? '') ?? [];
      const part = from && to && blob.subarray(Number(from), Number(to) + 1);
      return {
        status: part ? 206 : 200,
        bytes: part || blob,
        type: 'application/octet-stream',
        ...(part && { headers: { 'Content-Range': `bytes ${from}-${to}/${blob.length}` } }),
      };
    }

    const name = query.get('c') ?? '';
    if (!name) return { status: 400, text: 'no collection' };
    const collection = account.collections.get(name) ?? new Map();
    account.collections.set(name, collection);
    // Every answer has a different time, so that a device that asks for newer changes misses none.
    const now = Math.max(Date.now(), state.lastAnswer + 1);
    // Shared by all accounts and moved on by reads too. If a read is answered with 1000 and a
    // change follows in the same millisecond, the change gets 1001 and passes the strict `>`
    // below.
    state.lastAnswer = now;
    if (method === 'POST') {
      const { records = [], deleted = [] } = jsonOf(request);
      for (const record of records) collection.set(String(record.uid), { record, changedAt: now });
      // Runs after the records, so a uid in both lists ends up deleted.
      for (const uid of deleted) collection.set(String(uid), { record: null, changedAt: now });
      return { json: { ok: true, now } };
    }
    const since = Number(query.get('since') ?? 0);
    const changed = [...collection].filter(([, { changedAt }]) => changedAt > since);
    return {
      json: {
        records: changed.flatMap(([, { record }]) => record ?? []),
        deleted: changed.flatMap(([uid, { record }]) => (record ? [] : uid)),
        now,
      },
    };
  },
} satisfies StandIn<{ accounts: Map<string, Account>; lastAnswer: number }>;
