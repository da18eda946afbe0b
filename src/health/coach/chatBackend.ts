import { oneOf, preference } from '../../phone/preferences.ts';
import { keepSecret, readSecret } from '../../phone/secrets.ts';

/** Who answers in the chat: the language model, with the user's own key, or a few prepared answers. */
export type ChatBackend = 'claude' | 'canned';

const KEY_SERVICE = 'talvor.coach.anthropic';

const chosen = preference<ChatBackend | null>(
  'corvell:coach:chatBackend',
  oneOf<ChatBackend>('claude', 'canned'),
  null,
);

/** Until the user chooses, a stored key decides. Never fails. */
export const getChatBackend = async (): Promise<ChatBackend> =>
  (await chosen.get()) ?? ((await hasAnthropicKey()) ? 'claude' : 'canned');

export const setChatBackend = (backend: ChatBackend): Promise<void> => chosen.set(backend);

/** "" when there is none. */
export const getAnthropicKey = (): Promise<string> => readSecret(KEY_SERVICE);

export const hasAnthropicKey = async (): Promise<boolean> => (await getAnthropicKey()) !== '';

export const setAnthropicKey = (key: string): Promise<void> =>
  keepSecret(KEY_SERVICE, 'anthropic', key.trim());

export const clearAnthropicKey = (): Promise<void> => keepSecret(KEY_SERVICE, 'anthropic', '');
