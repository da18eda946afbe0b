import { type Answer, asRecord, isPage } from '../../phone/answers.ts';
import type { HttpResponse } from '../../phone/http.ts';
import { httpWithin } from '../../phone/httpWithin.ts';
import { SILENCE_MS, type TalvorSyncCfg } from './talvorServer.ts';

/**
 * Phones share a library through a server that understands nothing of it. For each token, it keeps records by collection
 * and uid, and files by uid:
 *
 *     GET  ?c=activities&since=1714546800000   { records, deleted, now }: what changed since then, by the server's clock
 *     POST ?c=activities                       { records, deleted }: stores the records, and forgets those deleted
 *     GET, POST ?blob=1&uid=…&fmt=gpx          a file; the one named "server" is gone if the server was set up again
 *
 * A phone first pulls what changed, and then sends all records that it has, so a server that lost some has them again.
 * It also asks for a few files each time and sends lost ones again (`lostFiles.ts`). A phone that lacks a file reports
 * it, and asks for it again each time (`missingTracks.ts`). A file counts as lost only while "server" is there, because
 * a failing server may claim to have no files at all. A phone asks for later changes only once it has everything that
 * was reported, so it needs no notes on what is still to come. `deleted` names what must not come back, and each phone
 * repeats it forever.
 *
 *     activities     recordings. A name belongs to one track forever (`trackNames.ts`). Files: "gpx", and "fit" as devices
 *                    deliver it; `has_track` and `has_fit` say which of them are there. Everything enters the library through
 *                    `addRecording`, as from a device, and each phone decides for itself what its list shows.
 *                    Deletions also give the time that the outing covered (`outingText`), so that phones which have it
 *                    from another device recognise it.
 *                    Recordings that aren't in the list, or whose usual name is taken, have `other_start_time` instead of
 *                    `start_time`, so that older versions of the app skip them.
 *     gear           by its id, like gear_reminder. `changed_at` says when each field was changed (`fieldTimes.ts`).
 *     gear_use       by gear: the activities that it is credited with. For each, the later `assigned_at` wins.
 *     gear_default   by sport: the gear that is credited with new activities.
 *
 * If two phones changed the same thing, the later `updated_at` wins.
 *
 * Older versions of the app use the same server. They skip collections, fields and names that they don't know.
 */

export interface TalvorSyncResult {
  /** Records written from the server. */
  pulled: number;
  /** Records sent. */
  pushed: number;
  /** True after a complete pull and push. */
  ok: boolean;
  /** Set when the server stores only tracks, so that power and zones stay on this phone. */
  isWithoutFits?: boolean;
  /** How many files were too large for the server. */
  tooLarge?: number;
  /** How many activities in the list still lack their track, because the server doesn't have it either. */
  withoutTrack?: number;
  /**
   * Set when some files didn't get through, because the server stopped answering or
   * has no room. They follow next time.
   */
  isUnfinished?: boolean;
}

export const nothingSynced = (pulled = 0): TalvorSyncResult => ({ pulled, pushed: 0, ok: false });

/** The speed of a slow connection. It sets the time limit, because nothing shows how much has arrived. */
const SLOWEST_BYTES_PER_MS = 50;

const addressOf = (url: string, query: Record<string, string>): string =>
  `${url}?${new URLSearchParams(query)}`;

/**
 * Exchanges records: pulls without a body, pushes with one. Null if the server can't be reached, refuses, or answers
 * with nonsense. If it doesn't know the collection, a pull returns an empty answer and a push returns null.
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
  // Other sites may answer with JSON too.
  return isPush || !Object.keys(answer).length || Array.isArray(answer.records) ? answer : null;
}

export type BlobFormat = 'gpx' | 'fit';

/** Fetches an activity's file from the server. Null if no answer came. */
export const fetchBlob = (config: TalvorSyncCfg, uid: string, format: BlobFormat, headers = {}) =>
  exchangeBlob(config, uid, format, undefined, headers);

/** Headers that ask only for a file's start, which is enough to recognise it. */
export const ONLY_START = { Range: 'bytes=0-4999' };

/** Sends an activity's file to the server. Null if no answer came. */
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
    // Something that answers with a page has stored nothing.
    return body && response.ok && isPage(await response.text()) ? null : response;
  } catch {
    return null;
  }
}
