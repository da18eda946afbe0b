import { siblingOf } from '../../library/files/activityFiles.ts';
import { isFit } from '../../library/formats/fitRecords.ts';
import { decodeXml } from '../../library/formats/xmlText.ts';
import type { ActivityRow } from '../../library/store/activityStore.ts';
import { isPage } from '../../phone/answers.ts';
import type { HttpResponse } from '../../phone/http.ts';
import { phone } from '../../phone/phone.ts';
import { type Preference, preference, textList } from '../../phone/preferences.ts';
import { openFileNotes } from './fileNotes.ts';
import { noteStop, resumeOrder } from './resumeOrder.ts';
import { isServerWorking } from './talvorAccount.ts';
import { type BlobFormat, fetchBlob, ONLY_START, pushBlob } from './talvorProtocol.ts';
import type { TalvorSyncCfg } from './talvorServer.ts';

/** Exchanges the activities' files between phones. */

export type SharedFiles = Awaited<ReturnType<typeof openSharedFiles>>;

/** Opens both kinds of files for the exchange with a server. */
export async function openSharedFiles(config: TalvorSyncCfg) {
  const tracks = await openKind(config, {
    format: 'gpx',
    onBothSides: preference('talvor.sync.blobsPushed', textList, []),
    pathOf: ({ gpx_path }) => gpx_path,
    isOne: (bytes) => /<(?:[\w.-]+:)?gpx[\s>]/.test(decodeXml(bytes.subarray(0, 5000))),
  });
  // The original files from devices. Only they contain power and many other values.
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
  onBothSides: Preference<string[]>;
  /** "" while the activity has no track, and so no place for a file. */
  pathOf(row: ActivityRow): string;
  /** Whether the content is such a file. A network's sign-in page may answer any request. */
  isOne(bytes: Uint8Array): boolean;
}

/** "silent": no answer came. "missing": the server says that it has no such file. */
type Asked = Uint8Array | 'silent' | 'missing' | 'failed';

/**
 * "unmeasured": the server has the file, but doesn't say how much of it. "unstored": it accepts the file but doesn't have
 * it afterwards. "refused": it takes no files of this kind.
 */
type Sent = 'stored' | 'unmeasured' | 'unstored' | 'tooLarge' | 'refused' | 'silent' | 'failed';

/** With one of these, a server says that it doesn't accept this kind of file. */
const REFUSALS = [400, 403, 404, 405, 406, 415, 422, 501];
const TOO_LARGE = 413;
/** 416 stands for an empty file, which has no first byte. */
const NONE_THERE = [404, 410, 416];
const PART = 206;

/** How much of a file the server has, according to an answer with the file's start. NaN if the answer doesn't say. */
const sizeThere = ({ status, headers }: HttpResponse): number =>
  Number(status === PART ? headers['content-range']?.split('/')[1] : headers['content-length']);

export type SharedKind = Awaited<ReturnType<typeof openKind>>;

async function openKind(config: TalvorSyncCfg, { format, onBothSides, pathOf, isOne }: Kind) {
  const notes = await openFileNotes(onBothSides);

  const read = async (answer: HttpResponse | null): Promise<Asked> => {
    if (!answer) return 'silent';
    const bytes = await answer.bytes();
    if (answer.ok && isOne(bytes)) return bytes;
    // Some servers answer with a message that there is no such file.
    const isNone = answer.ok ? !isPage(decodeXml(bytes)) : NONE_THERE.includes(answer.status);
    if (!isNone) return 'failed';
    return (await isServerWorking(config)) ? 'missing' : 'silent';
  };

  const ask = async (uid: string, headers = {}): Promise<Asked> =>
    read(await fetchBlob(config, uid, format, headers));

  /** A server that knows only tracks would answer with one, and would overwrite it with a file of another kind. */
  const acceptsKind = async (uid: string): Promise<boolean> => {
    const answer = await fetchBlob(config, uid, format, ONLY_START);
    const bytes = answer?.ok && (await answer.bytes());
    return !bytes || bytes.length === 0 || isOne(bytes);
  };

  /**
   * Some servers accept a file but can't store it, for example because a name can't contain "|" there. If the disk is
   * full, only the first part may be there.
   */
  const confirm = async (uid: string, size: number): Promise<Sent> => {
    const answer = await fetchBlob(config, uid, format, ONLY_START);
    const there = await read(answer);
    if (there === 'missing') return 'unstored';
    // Nobody knows whether it arrived, so it is sent again.
    if (!answer || typeof there === 'string') return 'silent';
    const stored = sizeThere(answer);
    if (Number.isNaN(stored)) return 'unmeasured';
    return stored < size ? 'unstored' : 'stored';
  };

  const sendFile = async (uid: string, bytes: Uint8Array): Promise<Sent> => {
    const answer = await pushBlob(config, uid, format, bytes);
    if (!answer) return 'silent';
    if (answer.ok) return confirm(uid, bytes.length);
    if (answer.status === TOO_LARGE) return 'tooLarge';
    // A server without room fails too.
    return format !== 'gpx' && REFUSALS.includes(answer.status) ? 'refused' : 'failed';
  };

  return {
    ...notes,
    pathOf,
    async forget(uid: string): Promise<void> {
      await notes.drop(uid);
      await notes.keep();
    },

    ask,
    /** Asks whether the server still has a file. The file counts as lost only if the server says so. */
    async check(uid: string): Promise<Asked> {
      const answer = await ask(uid, ONLY_START);
      // This moves the file to the end of the queue.
      await (answer === 'missing' ? notes.drop(uid) : notes.add(uid));
      return answer;
    },

    /** Sends those files that the server lacks, until it stops answering or turns out not to store them. */
    async send(rows: readonly (ActivityRow & { uid: string })[]) {
      const waiting = await resumeOrder(
        format,
        rows.filter(({ uid }) => !notes.has(uid)),
      );
      const sent = {
        uids: new Set<string>(),
        tooLarge: 0,
        isRefused: false,
        isUnfinished: false,
        isSilent: false,
      };
      if (format !== 'gpx' && waiting[0]) sent.isRefused = !(await acceptsKind(waiting[0].uid));
      let limit = Number.POSITIVE_INFINITY;
      let endedAt: string | undefined;
      let unmeasured: { uid: string; size: number } | undefined;
      for (const row of waiting) {
        if (sent.isRefused || endedAt) break;
        const { uid } = row;
        const bytes = await phone()
          .files.readBytes(pathOf(row))
          .catch(() => null);
        if (!bytes?.length) continue;
        const outcome = bytes.length < limit ? await sendFile(uid, bytes) : 'tooLarge';
        if (outcome === 'stored' || outcome === 'unmeasured') {
          if (outcome === 'unmeasured') unmeasured = { uid, size: bytes.length };
          sent.uids.add(uid);
          await notes.add(uid);
        } else if (outcome === 'tooLarge') {
          limit = Math.min(limit, bytes.length);
          sent.tooLarge++;
        } else if (outcome === 'refused') sent.isRefused = true;
        else {
          sent.isUnfinished = true;
          sent.isSilent = outcome === 'silent';
          if (outcome !== 'failed') endedAt = uid;
        }
      }
      // A full disk takes nothing more after a file that it cut off, so only the last one may be incomplete.
      if (unmeasured) {
        const { uid, size } = unmeasured;
        const there = await ask(uid);
        if (typeof there === 'string' || there.length < size) {
          sent.uids.delete(uid);
          await notes.drop(uid);
          sent.isUnfinished = true;
        }
      }
      await notes.keep();
      await noteStop(format, endedAt);
      return sent;
    },
  };
}
