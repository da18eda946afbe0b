import { either } from '../../base/language.ts';
import { asRecord, firstText, isRecord } from '../../phone/answers.ts';
import { httpWithin } from '../../phone/httpWithin.ts';
import { phone } from '../../phone/phone.ts';
import { keepSecret } from '../../phone/secrets.ts';

/** The user's own sync server: its endpoint, and the token that gives access. */
export interface TalvorSyncCfg {
  url: string;
  token: string;
}

export interface TalvorTestResult {
  ok: boolean;
  message: string;
}

export const CONFIG_KEY = 'talvor.sync.cfg';
/** The app stops waiting for a server that is silent for longer. */
export const SILENCE_MS = 15_000;

const TOKEN_SERVICE = 'talvor.sync.token';

export async function getTalvorSyncCfg(): Promise<TalvorSyncCfg | null> {
  try {
    const stored: unknown = JSON.parse((await phone().preferences.getItem(CONFIG_KEY)) ?? 'null');
    if (!isRecord(stored) || !firstText(stored.url)) return null;
    const url = firstText(stored.url);
    const entry = await phone().secrets.get(TOKEN_SERVICE);
    const oldToken = firstText(stored.token);
    if (entry || !oldToken) return { url, token: entry?.password ?? '' };
    // Earlier versions stored the token with the address.
    await storeToken(oldToken);
    await phone().preferences.setItem(CONFIG_KEY, JSON.stringify({ url }));
    return { url, token: oldToken };
  } catch {
    return null;
  }
}

/** Turns syncing on with a configuration, or off with null. */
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

const storeToken = (token: string): Promise<void> => keepSecret(TOKEN_SERVICE, 'talvor-sync', token);

/** Tries an address and a token as typed; never rejects. */
export async function testTalvorSync(
  address: string,
  token: string,
  limitMs = SILENCE_MS,
): Promise<TalvorTestResult> {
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
    const response = await httpWithin(limitMs, {
      url: `${address.trim()}?c=activities&since=0`,
      headers: { 'X-Talvor-Token': token.trim() },
    });
    if (response.ok) {
      // If the address is wrong by a letter, any page may answer.
      const answer = asRecord(await response.json().catch(() => null));
      return Array.isArray(answer.records)
        ? { ok: true, message: either('Connected.', 'Connecté.') }
        : {
            ok: false,
            message: either(
              'This address isn’t a sync server.',
              'Cette adresse n’est pas un serveur de synchro.',
            ),
          };
    }
    if (response.status === 401)
      return { ok: false, message: either('The server refuses the token.', 'Le serveur refuse le jeton.') };
    return {
      ok: false,
      message: either(
        `The server answers with an error (HTTP ${response.status}). Is the address right?`,
        `Le serveur répond par une erreur (HTTP ${response.status}). L’adresse est-elle juste ?`,
      ),
    };
  } catch (error) {
    return {
      ok: false,
      message: (error instanceof Error && error.message) || either('Network error.', 'Erreur réseau.'),
    };
  }
}
