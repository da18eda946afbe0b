import { siblingOf } from '../../library/files/activityFiles.ts';
import { isFit } from '../../library/formats/fitRecords.ts';
import { decodeXml } from '../../library/formats/xmlText.ts';
import type { ActivityRow } from '../../library/store/activityStore.ts';
import { phone } from '../../phone/phone.ts';
import { preference, textList } from '../../phone/preferences.ts';
import { goingOn, noteEnd } from './brokenOff.ts';
import { type BlobFormat, fetchBlob, pushBlob } from './talvorProtocol.ts';
import type { TalvorSyncCfg } from './talvorServer.ts';

/** The files that lie beside the activities, on their way between phones. */

export type SharedFiles = Awaited<ReturnType<typeof openSharedFiles>>;

/** Both kinds, as this phone and its server have them. */
export async function openSharedFiles(config: TalvorSyncCfg) {
  const tracks = await openKind(config, {
    format: 'gpx',
    onBothSides: preference('talvor.sync.blobsPushed', textList, []),
    pathOf: ({ gpx_path }) => gpx_path,
    isOne: (bytes) => /<(?:[\w.-]+:)?gpx[\s>]/.test(decodeXml(bytes.subarray(0, 5000))),
  });
  // What devices gave: it alone tells power and much else.
  const fits = await openKind(config, {
    format: 'fit',
    onBothSides: preference('talvor.sync.fitsPushed', textList, []),
    pathOf: ({ gpx_path }) => gpx_path && siblingOf(gpx_path, '.fit'),
    isOne: isFit,
  });
  return { tracks, fits };
}

interface Kind {
  format: BlobFormat;
  /** The names of which the server has the file, while all that it tells is here. What isn't among them is fetched, or sent. */
  onBothSides: ReturnType<typeof preference<string[]>>;
  /** "" while there is no place for one. */
  pathOf(row: ActivityRow): string;
  /** The sign-in page of a network answers to everything. */
  isOne(bytes: Uint8Array): boolean;
}

/** "silent": no answer came. "missing": the server says that it has no such file. */
type Asked = Uint8Array | 'silent' | 'missing' | 'failed';

/** By these, a server says that it takes nothing of that kind. */
const REFUSALS = [400, 403, 404, 405, 406, 415, 422, 501];
const TOO_LARGE = { status: 413, ok: false };

const KEPT_AFTER = 25;

async function openKind(config: TalvorSyncCfg, { format, onBothSides, pathOf, isOne }: Kind) {
  const names = new Set(await onBothSides.get());
  const keep = () => onBothSides.set([...names]);

  /** A server that knows only another kind would give one of that, and would take the file in its place. */
  const mayTake = async (uid: string): Promise<boolean> => {
    const answer = await fetchBlob(config, uid, format);
    return !answer?.ok || isOne(await answer.bytes());
  };

  /** A long exchange that is broken off goes on from here next time. */
  const add = async (uid: string): Promise<void> => {
    if (names.has(uid)) return;
    names.add(uid);
    if (names.size % KEPT_AFTER === 0) await keep();
  };

  return {
    pathOf,
    has: (uid: string): boolean => names.has(uid),
    names: (): string[] => [...names],
    keep,
    add,
    async forget(uid: string): Promise<void> {
      names.delete(uid);
      await keep();
    },

    async ask(uid: string): Promise<Asked> {
      const answer = await fetchBlob(config, uid, format);
      if (!answer) return 'silent';
      if (answer.status === 404) return 'missing';
      const bytes = answer.ok ? await answer.bytes().catch(() => null) : null;
      return bytes && isOne(bytes) ? bytes : 'failed';
    },

    /** Sends the files of these that the server lacks, until it falls silent. */
    async send(rows: readonly (ActivityRow & { uid: string })[]) {
      const waiting = await goingOn(
        format,
        rows.filter(({ uid }) => !names.has(uid)),
      );
      const sent = { uids: new Set<string>(), tooLarge: 0, isUnfinished: false, isRefused: false };
      if (format !== 'gpx' && waiting[0]) sent.isRefused = !(await mayTake(waiting[0].uid));
      let limit = Number.POSITIVE_INFINITY;
      let silentAt: string | undefined;
      for (const row of waiting) {
        if (sent.isRefused || silentAt) break;
        const { uid } = row;
        const bytes = await phone()
          .files.readBytes(pathOf(row))
          .catch(() => null);
        if (!bytes?.length) continue;
        const answer = bytes.length < limit ? await pushBlob(config, uid, format, bytes) : TOO_LARGE;
        if (!answer) silentAt = uid;
        else if (answer.ok) {
          sent.uids.add(uid);
          await add(uid);
        } else if (answer.status === TOO_LARGE.status) {
          limit = Math.min(limit, bytes.length);
          sent.tooLarge++;
        } else if (format !== 'gpx' && REFUSALS.includes(answer.status)) sent.isRefused = true;
        // As a server without room answers.
        else sent.isUnfinished = true;
      }
      await keep();
      await noteEnd(format, silentAt);
      return {
        ...sent,
        isSilent: silentAt !== undefined,
        isUnfinished: sent.isUnfinished || silentAt !== undefined,
      };
    },
  };
}
