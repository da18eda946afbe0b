import { severalAtOnce } from '../../base/runs.ts';
import { activityFileSizes } from '../../library/files/activityFiles.ts';
import { type ActivityRow, getAllRecordings } from '../../library/store/activityStore.ts';
import { phone } from '../../phone/phone.ts';
import type { Preference } from '../../phone/preferences.ts';
import { goingOn, noteEnd } from './brokenOff.ts';
import type { SharedActivity } from './sharedNames.ts';
import { type BlobFormat, fetchBlob, pushBlob } from './talvorProtocol.ts';
import type { TalvorSyncCfg } from './talvorServer.ts';

type Shared = readonly SharedActivity[];
type FilesHere = ReadonlyMap<string, number>;

interface Kind {
  format: BlobFormat;
  /** Uids of activities whose files the server has. */
  onServer: Preference<string[]>;
  /** Uids, by the ids of their activities here, whose files the server has told of but not given yet. */
  missing: Preference<Record<string, string>>;
  /** Those of them, by id, that the server didn't have when it was asked. */
  notThere: Preference<string[]>;
  /** Set while the server takes none of this kind. Without it, each file is tried. */
  isRefused?: Preference<boolean>;
  /** "" while there is no place for one. */
  pathOf(row: ActivityRow): string;
  /** The sign-in page of a network answers to everything. */
  isOne(bytes: Uint8Array): boolean;
  /** False where it has to come again. */
  keep(row: ActivityRow, bytes: Uint8Array): Promise<boolean>;
}

/** By these, a server says that it takes nothing of that kind. */
const REFUSALS = [400, 403, 404, 405, 406, 415, 422, 501];
const TOO_LARGE = { status: 413, ok: false };

const FETCHED_AT_ONCE = 100;

/** One kind of files that lie beside the activities, on its way between phones. */
export function sharedFiles(kind: Kind) {
  const { format, onServer, missing, notThere, isRefused, pathOf, isOne, keep } = kind;

  /** "silent" when no answer came, null when the server has no such file. */
  const ask = async (config: TalvorSyncCfg, uid: string): Promise<Uint8Array | null | 'silent'> => {
    const answer = await fetchBlob(config, uid, format);
    if (!answer) return 'silent';
    const bytes = answer.ok ? await answer.bytes().catch(() => null) : null;
    return bytes && isOne(bytes) ? bytes : null;
  };

  /** A server that knows only another kind would give one of that, and would take the file in its place. */
  const mayTake = async (config: TalvorSyncCfg, uid: string): Promise<boolean> => {
    const answer = await fetchBlob(config, uid, format);
    return !answer?.ok || isOne(await answer.bytes());
  };

  return {
    onServer,
    notThere,
    ask,

    /** Tells which activities have such a file here, or are about to get it. `here`: all files of activities. */
    async reader(here: FilesHere): Promise<(row: ActivityRow) => boolean> {
      const [coming, lost] = [await missing.get(), new Set(await notThere.get())];
      return (row) => here.has(pathOf(row)) || (row.id in coming && !lost.has(row.id));
    },

    /** `told`: uids by the ids of their activities; "" where the server has no file. */
    expect: (told: Readonly<Record<string, string>>) =>
      missing.change((before) =>
        Object.fromEntries(Object.entries({ ...before, ...told }).filter(([, uid]) => uid)),
      ),

    /** The ids of the activities that got their file. It ends where the server falls silent. */
    async fetch(config: TalvorSyncCfg): Promise<{ ids: string[]; isSilent: boolean }> {
      const told = Object.entries(await missing.get());
      const ids: string[] = [];
      let isSilent = false;
      if (!told.length) return { ids, isSilent };
      const here = await activityFileSizes();
      const rows = new Map((await getAllRecordings()).map((row) => [row.id, row]));
      const wanted = told.filter(([id]) => rows.has(id) && !here.has(pathOf(rows.get(id)!)));
      if (!wanted.length) await missing.clear();
      // What failed comes last: what a server can't give mustn't keep the others away.
      const failed: typeof wanted = [];
      const lost: string[] = [];
      for (let at = 0; at < wanted.length && !isSilent; at += FETCHED_AT_ONCE) {
        const uids: string[] = [];
        await severalAtOnce(wanted.slice(at, at + FETCHED_AT_ONCE), async ([id, uid]) => {
          const bytes = isSilent ? 'silent' : await ask(config, uid);
          isSilent ||= bytes === 'silent';
          if (bytes === null) lost.push(id);
          if (bytes === null || bytes === 'silent' || !(await keep(rows.get(id)!, bytes)))
            failed.push([id, uid]);
          else {
            ids.push(id);
            uids.push(uid);
          }
        });
        // A long first exchange that is broken off goes on from here next time.
        await onServer.change((before) => [...before, ...uids]);
        await missing.set(Object.fromEntries([...wanted.slice(at + FETCHED_AT_ONCE), ...failed]));
      }
      if (lost.length || (await notThere.get()).length) await notThere.set(lost);
      return { ids, isSilent };
    },

    /** Those whose files are on this phone. */
    ownOf: (shared: Shared, here: FilesHere): Shared => shared.filter(({ row }) => here.has(pathOf(row))),

    /** The uids of those that the server has or is about to get. A phone that lacks a file mustn't deny it. */
    async known(own: Shared): Promise<Set<string>> {
      const coming = (await isRefused?.get()) ? [] : own;
      const told = Object.values(await missing.get());
      return new Set([...(await onServer.get()), ...told, ...coming.map(({ uid }) => uid)]);
    },

    /** Whether the server has lost that file of those that it had taken. */
    async hasLost(config: TalvorSyncCfg, uid: string): Promise<boolean> {
      return (await fetchBlob(config, uid, format))?.status === 404;
    },

    /** Sends the files that the server lacks, until it falls silent, and tells how many were too large for it. */
    async push(config: TalvorSyncCfg, own: Shared): Promise<{ tooLarge: number; isSilent: boolean }> {
      const sent = new Set(await onServer.get());
      const waiting = await goingOn(
        format,
        own.filter(({ uid }) => !sent.has(uid)),
      );
      let isTaken = !isRefused || !waiting[0] || (await mayTake(config, waiting[0].uid));
      let [limit, tooLarge] = [Number.POSITIVE_INFINITY, 0];
      let silentAt: string | undefined;
      for (const { row, uid } of waiting) {
        if (!isTaken) break;
        const bytes = await phone()
          .files.readBytes(pathOf(row))
          .catch(() => null);
        if (!bytes?.length) continue;
        const answer = bytes.length < limit ? await pushBlob(config, uid, format, bytes) : TOO_LARGE;
        if (!answer) {
          silentAt = uid;
          break;
        }
        if (answer.status === TOO_LARGE.status) {
          limit = Math.min(limit, bytes.length);
          tooLarge++;
        }
        if (isRefused && REFUSALS.includes(answer.status)) isTaken = false;
        if (!answer.ok) continue;
        sent.add(uid);
        if (sent.size % 25 === 0) await onServer.set([...sent]);
      }
      await onServer.set([...sent]);
      await noteEnd(format, silentAt);
      if (waiting.length && !silentAt) await isRefused?.set(!isTaken);
      return { tooLarge, isSilent: silentAt !== undefined };
    },
  };
}
