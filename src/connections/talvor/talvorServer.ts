import { either } from '../../base/language.ts';
import { type Answer, asRecord, firstText, isRecord } from '../../phone/answers.ts';
import type { HttpResponse } from '../../phone/http.ts';
import { phone } from '../../phone/phone.ts';
import type { Preference } from '../../phone/preferences.ts';

/** The user's own sync server: its endpoint and the token that opens it. */
export interface TalvorSyncCfg {
  url: string;
  token: string;
}

export interface TalvorSyncResult {
  /** Records written from the server. */
  pulled: number;
  /** Records sent. */
  pushed: number;
  /** True after a complete pull and push. */
  ok: boolean;
  /** Set when the server keeps no files but tracks: power and zones stay on this phone. */
  isWithoutFits?: boolean;
}

export interface TalvorTestResult {
  ok: boolean;
  message: string;
}

const CONFIG_KEY = 'talvor.sync.cfg';
const TOKEN_SERVICE = 'talvor.sync.token';
const TIMEOUT_MS = 15_000;

export const nothingSynced = (pulled = 0): TalvorSyncResult => ({ pulled, pushed: 0, ok: false });

export async function getTalvorSyncCfg(): Promise<TalvorSyncCfg | null> {
  try {
    const stored: unknown = JSON.parse((await phone().preferences.getItem(CONFIG_KEY)) ?? 'null');
    if (!isRecord(stored) || !firstText(stored.url)) return null;
    const url = firstText(stored.url);
    const entry = await phone().secrets.get(TOKEN_SERVICE);
    const oldToken = firstText(stored.token);
    if (entry || !oldToken) return { url, token: entry?.password ?? '' };
    // Earlier versions kept the token beside the address.
    await storeToken(oldToken);
    await phone().preferences.setItem(CONFIG_KEY, JSON.stringify({ url }));
    return { url, token: oldToken };
  } catch {
    return null;
  }
}

/** Turns the sync on with a configuration, off with none. */
export async function setTalvorSyncCfg(config: TalvorSyncCfg | null): Promise<void> {
  const url = config?.url.trim();
  if (!config || !url) {
    await phone().preferences.removeItem(CONFIG_KEY);
    await phone().secrets.remove(TOKEN_SERVICE);
    return;
  }
  await storeToken(config.token.trim());
  await phone().preferences.setItem(CONFIG_KEY, JSON.stringify({ url }));
}

const storeToken = (token: string): Promise<void> =>
  token ? phone().secrets.set(TOKEN_SERVICE, 'talvor-sync', token) : phone().secrets.remove(TOKEN_SERVICE);

/**
 * What was exchanged so far holds for one server: a new one has nothing of it yet. `seen` keeps the address that it
 * holds for.
 */
export async function beginWith(
  { url }: TalvorSyncCfg,
  seen: Preference<string>,
  exchanged: readonly Pick<Preference<unknown>, 'clear'>[],
): Promise<void> {
  const before = await seen.get();
  if (before === url) return;
  if (before) for (const state of exchanged) await state.clear();
  await seen.set(url);
}

/** Tries an address and a token as typed; never rejects. */
export async function testTalvorSync(address: string, token: string): Promise<TalvorTestResult> {
  if (!address.trim() || !token.trim()) {
    return {
      ok: false,
      message: either(
        'Enter both the server address and the token.',
        'Saisissez l’adresse du serveur et le jeton.',
      ),
    };
  }
  try {
    const response = await phone().http({
      url: `${address.trim()}?c=activities&since=0`,
      headers: { 'X-Talvor-Token': token.trim() },
    });
    if (response.ok) {
      // Any page answers to an address that is wrong by a letter.
      const answer = asRecord(await response.json().catch(() => null));
      return Array.isArray(answer.records)
        ? { ok: true, message: either('Connected.', 'Connecté.') }
        : {
            ok: false,
            message: either(
              'This address is no sync server.',
              'Cette adresse n’est pas un serveur de synchro.',
            ),
          };
    }
    if (response.status === 401)
      return { ok: false, message: either('The token was rejected.', 'Le jeton a été refusé.') };
    return {
      ok: false,
      message: either(
        `Couldn't reach the server (HTTP ${response.status}).`,
        `Serveur injoignable (HTTP ${response.status}).`,
      ),
    };
  } catch (error) {
    return {
      ok: false,
      message: (error instanceof Error && error.message) || either('Network error.', 'Erreur réseau.'),
    };
  }
}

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
  const abort = new AbortController();
  const stopWaiting = phone().clock.after(TIMEOUT_MS, () => abort.abort());
  try {
    const response = await phone().http({
      url: addressOf(url, query),
      method: body ? 'POST' : 'GET',
      headers,
      body: body && JSON.stringify(body),
      signal: abort.signal,
    });
    return await answerOf(response, body !== undefined);
  } catch {
    return null;
  } finally {
    stopWaiting();
  }
}

async function answerOf(response: HttpResponse, isPush: boolean): Promise<Answer | null> {
  if (response.status === 404) return isPush ? null : {};
  if (!response.ok) return null;
  const text = await response.text();
  return text.trim() ? asRecord(JSON.parse(text)) : {};
}

type BlobFormat = 'gpx' | 'fit';

/** Asks for a file that the server holds of an activity, or gives it one. None when no answer came. */
export async function exchangeBlob(
  { url, token }: TalvorSyncCfg,
  uid: string,
  format: BlobFormat,
  body?: string | Uint8Array,
): Promise<HttpResponse | null> {
  try {
    return await phone().http({
      url: addressOf(url, { blob: '1', uid, fmt: format }),
      method: body ? 'POST' : 'GET',
      headers: { 'X-Talvor-Token': token, ...(body && { 'Content-Type': 'application/octet-stream' }) },
      body,
    });
  } catch {
    return null;
  }
}

/** The GPX that the server holds of an activity, or none. */
export async function fetchBlob(config: TalvorSyncCfg, uid: string): Promise<string | null> {
  const response = await exchangeBlob(config, uid, 'gpx');
  const gpx = response?.ok ? await response.text().catch(() => '') : '';
  // The sign-in page of a network answers to everything.
  return /<(?:[\w.-]+:)?gpx[\s>]/.test(gpx.slice(0, 5000)) ? gpx : null;
}

/** True when the server took the GPX. */
export const pushBlob = async (config: TalvorSyncCfg, uid: string, gpx: string): Promise<boolean> =>
  (await exchangeBlob(config, uid, 'gpx', gpx))?.ok ?? false;
