import { severalAtOnce } from '../../base/runs.ts';
import { type ActivityRow, getAllActivities } from '../../library/store/activityStore.ts';
import { phone } from '../../phone/phone.ts';
import type { Preference } from '../../phone/preferences.ts';
import { type BlobFormat, fetchBlob, pushBlob } from './talvorProtocol.ts';
import type { TalvorSyncCfg } from './talvorServer.ts';

/** Activities with the uids by which the server knows them. */
export type Shared = readonly { row: ActivityRow; uid: string }[];

interface Kind {
  format: BlobFormat;
  /** Uids of activities whose files the server has. */
  onServer: Preference<string[]>;
  /** Uids, by the ids of their activities here, whose files the server has told of but not given yet. */
  missing: Preference<Record<string, string>>;
  /** Set while the server takes none of this kind. Without it, each file is tried. */
  isRefused?: Preference<boolean>;
  /** "" while there is no place for one. */
  pathOf(row: ActivityRow): string;
  /** Paths of those that are here. */
  list(): Promise<readonly string[]>;
  /** The sign-in page of a network answers to everything. */
  isOne(bytes: Uint8Array): boolean;
  /** False where it has to come again. */
  keep(row: ActivityRow, bytes: Uint8Array): Promise<boolean>;
}

/** By these, a server says that it takes nothing of that kind. */
const REFUSALS = [400, 403, 404, 405, 406, 415, 422, 501];
const TOO_LARGE = 413;

/** One kind of files that lie beside the activities, on its way between phones. */
export function sharedFiles(kind: Kind) {
  const { format, onServer, missing, isRefused, pathOf, list, isOne, keep } = kind;

  const ask = async (config: TalvorSyncCfg, uid: string): Promise<Uint8Array | null> => {
    const answer = await fetchBlob(config, uid, format);
    return answer?.ok ? answer.bytes().catch(() => null) : null;
  };

  return {
    onServer,

    /** What holds for one server only. */
    states: [onServer, missing, ...(isRefused ? [isRefused] : [])],

    /** `told`: uids by the ids of their activities; "" where the server has no file. */
    expect: (told: Readonly<Record<string, string>>) =>
      missing.change((before) =>
        Object.fromEntries(Object.entries({ ...before, ...told }).filter(([, uid]) => uid)),
      ),

    /** The ids of the activities that got their file. */
    async fetch(config: TalvorSyncCfg): Promise<string[]> {
      const wanted = await missing.get();
      if (!Object.keys(wanted).length) return [];
      const here = new Set(await list());
      const still: Record<string, string> = {};
      const fetched: Record<string, string> = {};
      await severalAtOnce(await getAllActivities(), async (row) => {
        const uid = wanted[row.id];
        if (!uid || here.has(pathOf(row))) return;
        const bytes = await ask(config, uid);
        const isKept = bytes !== null && isOne(bytes) && (await keep(row, bytes));
        (isKept ? fetched : still)[row.id] = uid;
      });
      await missing.set(still);
      await onServer.change((uids) => [...uids, ...Object.values(fetched)]);
      return Object.keys(fetched);
    },

    /** Those whose files are on this phone. */
    async ownOf(shared: Shared): Promise<Shared> {
      const here = new Set(await list());
      return shared.filter(({ row }) => here.has(pathOf(row)));
    },

    /** The uids of those that the server has or is about to get. A phone that lacks a file mustn't deny it. */
    async known(own: Shared): Promise<Set<string>> {
      const coming = (await isRefused?.get()) ? [] : own;
      const told = Object.values(await missing.get());
      return new Set([...(await onServer.get()), ...told, ...coming.map(({ uid }) => uid)]);
    },

    /** Whether the server has lost what it had taken, going by one file. */
    async areLost(config: TalvorSyncCfg, shared: Shared): Promise<boolean> {
      const sent = new Set(await onServer.get());
      const one = shared.find(({ uid }) => sent.has(uid));
      return one !== undefined && (await fetchBlob(config, one.uid, format))?.status === 404;
    },

    /** Sends the files that the server lacks, and tells how many were too large for it. */
    async push(config: TalvorSyncCfg, own: Shared): Promise<number> {
      const sent = new Set(await onServer.get());
      const waiting = own.filter(({ uid }) => !sent.has(uid));
      // A server that knows only another kind would give one of that, and would take the file in its place.
      const other = isRefused && waiting[0] ? await ask(config, waiting[0].uid) : null;
      let isTaken = !other || isOne(other);
      let [limit, tooLarge] = [Number.POSITIVE_INFINITY, 0];
      for (const { row, uid } of waiting) {
        if (!isTaken) break;
        const bytes = await phone()
          .files.readBytes(pathOf(row))
          .catch(() => null);
        if (!bytes?.length) continue;
        const answer = bytes.length < limit ? await pushBlob(config, uid, format, bytes) : null;
        if (answer?.status === TOO_LARGE) limit = bytes.length;
        if (bytes.length >= limit) tooLarge++;
        if (isRefused && answer && REFUSALS.includes(answer.status)) isTaken = false;
        if (!answer?.ok) continue;
        sent.add(uid);
        // A long first exchange that is broken off goes on from here next time.
        if (sent.size % 25 === 0) await onServer.set([...sent]);
      }
      await onServer.set([...sent]);
      if (waiting.length) await isRefused?.set(!isTaken);
      return tooLarge;
    },
  };
}
