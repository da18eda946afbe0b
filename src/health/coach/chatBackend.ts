import { phone } from '../../phone/phone.ts';
import { oneOf, preference } from '../../phone/preferences.ts';

/** Who answers in the chat: the language model under the user's own key, or a few answers written beforehand. */
export type ChatBackend = 'claude' | 'canned';

const KEY_SERVICE = 'talvor.coach.anthropic';

const chosen = preference<ChatBackend | null>(
  'corvell:coach:chatBackend',
  oneOf<ChatBackend>('claude', 'canned'),
  null,
);

/** Until somebody chooses, a stored key decides. Never fails. */
export const getChatBackend = async (): Promise<ChatBackend> =>
  (await chosen.get()) ?? ((await hasAnthropicKey()) ? 'claude' : 'canned');

export const setChatBackend = (backend: ChatBackend): Promise<void> => chosen.set(backend);

/** None also when the store can't be read. */
export async function getAnthropicKey(): Promise<string | null> {
  const entry = await phone()
    .secrets.get(KEY_SERVICE)
    .catch(() => null);
  return entry?.password ?? null;
}

export const hasAnthropicKey = async (): Promise<boolean> => !!(await getAnthropicKey());

export const setAnthropicKey = (key: string): Promise<void> =>
  phone().secrets.set(KEY_SERVICE, 'anthropic', key.trim());

export const clearAnthropicKey = (): Promise<void> => phone().secrets.remove(KEY_SERVICE);
