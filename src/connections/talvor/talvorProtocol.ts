import { type Answer, asRecord, isPage } from '../../phone/answers.ts';
import type { HttpResponse } from '../../phone/http.ts';
import { httpWithin } from '../../phone/httpWithin.ts';
import { SILENCE_MS, type TalvorSyncCfg } from './talvorServer.ts';

/**
 * Phones share a library through a server that understands nothing of it. For each token it keeps records by collection
 * and uid, and files by uid:
 *
 *     GET  ?c=activities&since=1714546800000   { records, deleted, now }: what changed since, by its own clock
 *     POST ?c=activities                       { records, deleted }: takes the records, and forgets those deleted
 *     GET, POST ?blob=1&uid=…&fmt=gpx          a file; that of "server" tells it from one that was set up anew
 *
 * A phone takes what changed, and then sends all records that it has: so a server that lost some is full again. Of files, it
 * asks for a few each time, and sends again what is lost (`lostFiles.ts`); who misses one tells so. Only while "server" is there
 * does another file count as lost: out of order, a server may say of everything that it hasn't got it. Only once all
 * that was told is here does it ask for later changes alone; so nothing has to be noted of what is still to come. `deleted`
 * names what must not come back; each phone repeats it for ever.
 *
 *     activities     recordings. A name stands for one track, for ever (`trackNames.ts`). Files: "gpx", and "fit" as devices
 *                    give it; `has_track` and `has_fit` tell which of them are there. Whatever comes enters the library by
 *                    its door, like what a device tells, and each phone finds for itself what stands in its list.
 *                    Deletions also tell the time that the outing covered (`outingText`), by which phones know it that
 *                    have it from another device.
 *                    Those beside the list, and those whose usual name is taken, have `other_start_time` in place of
 *                    `start_time`, without which older versions of the app pass over them.
 *     gear           by its id, and so is gear_reminder. `changed_at` tells of each field when it was changed
 *                    (`fieldTimes.ts`).
 *     gear_use       by gear, the activities that it is credited with; of each, the later `assigned_at` wins.
 *     gear_default   by sport, the gear that new activities wear.
 *
 * Where two phones changed the same thing, the later `updated_at` wins.
 *
 * Older versions of the app use the same server. They pass over collections, fields and names that they don't know.
 */

export interface TalvorSyncResult {
  /** Records written from the server. */
  pulled: number;
  /** Records sent. */
  pushed: number;
  /** True after a complete pull and push. */
  ok: boolean;
  /** Set when the server keeps no files but tracks: power and zones stay on this phone. */
  isWithoutFits?: boolean;
  /** How many files it refused for their size. */
  tooLarge?: number;
  /** Set when some files didn't get through, as where the server fell silent or has no room: they follow next time. */
  isUnfinished?: boolean;
}

export const nothingSynced = (pulled = 0): TalvorSyncResult => ({ pulled, pushed: 0, ok: false });

/** What a slow line sends in a millisecond: nothing tells how much of it has arrived. */
const SLOWEST_BYTES_PER_MS = 50;

const addressOf = (url: string, query: Record<string, string>): string =>
  `${url}?${new URLSearchParams(query)}`;

/**
 * One exchange of records: a pull without a body, a push with one. None when the server can't be
 * reached, refuses or answers nonsense. A server without the collection has nothing to give, but it
 * has taken nothing either.
 */
export async function talvorHttp(
  { url, token }: TalvorSyncCfg,
  query: Record<string, string>,
  body?: { records: readonly unknown[]; deleted: readonly string[] },
  options: { alwaysSendToken?: boolean } = {},
): Promise<Answer | null> {
  const headers: Record<string, string> = {};
  if (token || options.alwaysSendToken) headers['X-Talvor-Token'] = token;
  if (body) headers['Content-Type'] = 'application/json';
  const text = body && JSON.stringify(body);
  try {
    const response = await httpWithin(limitFor(text), {
      url: addressOf(url, query),
      method: body ? 'POST' : 'GET',
      headers,
      body: text,
    });
    return await answerOf(response, body !== undefined);
  } catch {
    return null;
  }
}

const limitFor = (body: string | Uint8Array = ''): number =>
  SILENCE_MS + Math.ceil(body.length / SLOWEST_BYTES_PER_MS / 1000) * 1000;

async function answerOf(response: HttpResponse, isPush: boolean): Promise<Answer | null> {
  if (response.status === 404) return isPush ? null : {};
  if (!response.ok) return null;
  const text = await response.text();
  const answer = text.trim() ? asRecord(JSON.parse(text)) : {};
  if (answer.error || answer.ok === false) return null;
  // Other pages answer with JSON as well.
  return isPush || !Object.keys(answer).length || Array.isArray(answer.records) ? answer : null;
}

export type BlobFormat = 'gpx' | 'fit';

/** The file that the server holds of an activity. None when no answer came. */
export const fetchBlob = (config: TalvorSyncCfg, uid: string, format: BlobFormat, headers = {}) =>
  exchangeBlob(config, uid, format, undefined, headers);

/** For whoever only wants to know whether there is one. Simple servers give all of it nevertheless. */
export const FIRST_BYTE = { Range: 'bytes=0-0' };

/** Gives the server the file of an activity. None when no answer came. */
export const pushBlob = (config: TalvorSyncCfg, uid: string, format: BlobFormat, file: Uint8Array) =>
  exchangeBlob(config, uid, format, file);

async function exchangeBlob(
  { url, token }: TalvorSyncCfg,
  uid: string,
  format: BlobFormat,
  body?: Uint8Array,
  headers = {},
): Promise<HttpResponse | null> {
  try {
    const response = await httpWithin(limitFor(body), {
      url: addressOf(url, { blob: '1', uid, fmt: format }),
      method: body ? 'POST' : 'GET',
      headers: {
        'X-Talvor-Token': token,
        ...(body && { 'Content-Type': 'application/octet-stream' }),
        ...headers,
      },
      body,
    });
    // Who answers so keeps nothing.
    return body && response.ok && isPage(await response.text()) ? null : response;
  } catch {
    return null;
  }
}
