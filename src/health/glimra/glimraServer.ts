import { type Answer, asRecord, firstText, isRecord } from '../../phone/answers.ts';
import { httpWithin } from '../../phone/httpWithin.ts';
import { phone } from '../../phone/phone.ts';
import { json, preference } from '../../phone/preferences.ts';

/** The user's own store of the log, which several devices share: its address, and the token that opens it. */
export interface GlimraSyncCfg {
  url: string;
  token: string;
}

const TOKEN_SERVICE = 'glimra.sync.token';
const TIMEOUT_MS = 6000;

const address = preference<{ url?: unknown }>('glimra.sync.cfg', json(isRecord), {});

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

export async function setGlimraSyncCfg(config: GlimraSyncCfg | null): Promise<void> {
  const { secrets } = phone();
  if (!config?.url) {
    await address.clear();
    await secrets.remove(TOKEN_SERVICE);
    return;
  }
  await address.set({ url: config.url });
  if (config.token) await secrets.set(TOKEN_SERVICE, 'glimra', config.token);
  else await secrets.remove(TOKEN_SERVICE);
}

/** The store's document of a day, empty when it has none yet; null when it can't be had. */
export function readDay(config: GlimraSyncCfg, date: string): Promise<Answer | null> {
  const mark = config.url.includes('?') ? '&' : '?';
  return ask(config, `${config.url}${mark}date=${date}`);
}

export const writeDay = (config: GlimraSyncCfg, document: object): Promise<Answer | null> =>
  ask(config, config.url, JSON.stringify(document));

async function ask({ token }: GlimraSyncCfg, url: string, body?: string): Promise<Answer | null> {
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
    if (response.status === 404) return {};
    if (!response.ok) return null;
    const text = await response.text();
    return text.trim() ? asRecord(JSON.parse(text)) : {};
  } catch {
    return null;
  }
}
