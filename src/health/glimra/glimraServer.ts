import { type Answer, asRecord, firstText, isPage, isRecord } from '../../phone/answers.ts';
import { httpWithin } from '../../phone/httpWithin.ts';
import { phone } from '../../phone/phone.ts';
import { json, preference } from '../../phone/preferences.ts';
import { keepSecret } from '../../phone/secrets.ts';

/** The user's own store, through which several devices share the log: its address, and the token that opens it. */
export interface GlimraSyncCfg {
  url: string;
  token: string;
}

const TOKEN_SERVICE = 'glimra.sync.token';
const TIMEOUT_MS = 6000;

/** Stored with the first day that the store may lack, which is missing until something has been exchanged. */
const address = preference<{ url?: unknown; since?: unknown }>('glimra.sync.cfg', json(isRecord), {});

/** Returns null when the log stays on this phone. Never fails. */
export async function getGlimraSyncCfg(): Promise<GlimraSyncCfg | null> {
  const url = firstText((await address.get()).url);
  if (!url) return null;
  try {
    return { url, token: (await phone().secrets.get(TOKEN_SERVICE))?.password ?? '' };
  } catch {
    return null;
  }
}

/** Returns the first day that the store may lack, or "" before anything has been exchanged. */
export const sharedSince = async (): Promise<string> => firstText((await address.get()).since);

/** Does nothing if another store has replaced this one in the meantime. */
export const setSharedSince = ({ url }: GlimraSyncCfg, since: string) =>
  address.change((stored) => (stored.url === url && stored.since !== since ? { ...stored, since } : stored));

export async function setGlimraSyncCfg(config: GlimraSyncCfg | null): Promise<void> {
  const { url, token } = config?.url ? config : { url: '', token: '' };
  await (url ? address.set({ url }) : address.clear());
  await keepSecret(TOKEN_SERVICE, 'glimra', token);
}

/** Why the store can't be used: it doesn't answer ("lost"), or its answer isn't one of a Glimra store ("refused"). */
export type StoreTrouble = 'lost' | 'refused';

/** Returns the store's document for a day, which is empty when it has none yet. */
export async function readDay(config: GlimraSyncCfg, date: string): Promise<Answer | StoreTrouble> {
  const mark = config.url.includes('?') ? '&' : '?';
  const answer = await ask(config, `${config.url}${mark}date=${date}`);
  if (!answer) return 'lost';
  if (answer.status === 404) return {};
  if (!answer.ok) return 'refused';
  try {
    return answer.text.trim() ? asRecord(JSON.parse(answer.text)) : {};
  } catch {
    return 'refused';
  }
}

/** Returns undefined when the store accepted it. A sign-in page may report success for everything. */
export async function writeDay(config: GlimraSyncCfg, document: object): Promise<StoreTrouble | undefined> {
  const answer = await ask(config, config.url, JSON.stringify(document));
  if (!answer) return 'lost';
  return answer.ok && !isPage(answer.text) ? undefined : 'refused';
}

/** Returns null when there is no answer. */
async function ask({ token }: GlimraSyncCfg, url: string, body?: string) {
  try {
    const response = await httpWithin(TIMEOUT_MS, {
      url,
      method: body === undefined ? 'GET' : 'POST',
      headers: {
        ...(token && { 'X-Glimra-Token': token }),
        ...(body !== undefined && { 'Content-Type': 'application/json' }),
      },
      body,
    });
    // An error of the server says nothing about the log.
    if (response.status >= 500) return null;
    return { status: response.status, ok: response.ok, text: await response.text() };
  } catch {
    return null;
  }
}
