import { type Answer, asRecord, firstText, isPage, isRecord } from '../../phone/answers.ts';
import { httpWithin } from '../../phone/httpWithin.ts';
import { phone } from '../../phone/phone.ts';
import { json, preference } from '../../phone/preferences.ts';
import { keepSecret } from '../../phone/secrets.ts';

/** The user's own store of the log, which several devices share: its address, and the token that opens it. */
export interface GlimraSyncCfg {
  url: string;
  token: string;
}

const TOKEN_SERVICE = 'glimra.sync.token';
const TIMEOUT_MS = 6000;

/** With the first day that the store may lack; none while nothing has been exchanged. */
const address = preference<{ url?: unknown; since?: unknown }>('glimra.sync.cfg', json(isRecord), {});

/** Null: the log stays on this phone. Never fails. */
export async function getGlimraSyncCfg(): Promise<GlimraSyncCfg | null> {
  const url = firstText((await address.get()).url);
  if (!url) return null;
  try {
    return { url, token: (await phone().secrets.get(TOKEN_SERVICE))?.password ?? '' };
  } catch {
    return null;
  }
}

/** The first day that the store may lack; "" while nothing has been exchanged. */
export const sharedSince = async (): Promise<string> => firstText((await address.get()).since);

/** Unless another store has taken its place meanwhile. */
export const setSharedSince = ({ url }: GlimraSyncCfg, since: string) =>
  address.change((stored) => (stored.url === url && stored.since !== since ? { ...stored, since } : stored));

export async function setGlimraSyncCfg(config: GlimraSyncCfg | null): Promise<void> {
  const { url, token } = config?.url ? config : { url: '', token: '' };
  await (url ? address.set({ url }) : address.clear());
  await keepSecret(TOKEN_SERVICE, 'glimra', token);
}

/** Why the store doesn't serve: it gives no answer, or one that no store of this log gives. */
export type StoreTrouble = 'lost' | 'refused';

/** The store's document of a day, empty when it has none yet. */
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

/** None when the store took it. A sign-in page may call everything a success. */
export async function writeDay(config: GlimraSyncCfg, document: object): Promise<StoreTrouble | undefined> {
  const answer = await ask(config, config.url, JSON.stringify(document));
  if (!answer) return 'lost';
  return answer.ok && !isPage(answer.text) ? undefined : 'refused';
}

/** Null without an answer. */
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
    // One that is out of order has said nothing about the log.
    if (response.status >= 500) return null;
    return { status: response.status, ok: response.ok, text: await response.text() };
  } catch {
    return null;
  }
}
