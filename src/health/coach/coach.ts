import { messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { createNewest } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import type { ChatBackend } from './chatBackend.ts';
import { type CoachData, loadCoachData, NO_COACH_DATA } from './coachData.ts';
import { type ChatMessage, sendCoachMessage } from './coachReplies.ts';

interface CoachState {
  data: CoachData;
  refreshing: boolean;
  /** Why the last load failed. */
  error: string;
  /** The conversation, which ends with the screen. */
  messages: readonly ChatMessage[];
  isReplying: boolean;
}

/** What the coach screen shows, and all that it can do. */
export function createCoach() {
  const store = createStore<CoachState>({
    data: NO_COACH_DATA,
    refreshing: true,
    error: '',
    messages: [],
    isReplying: false,
  });
  const newest = createNewest();
  const say = (role: ChatMessage['role'], text: string) => {
    const messages = [...store.get().messages, { role, text }];
    store.set({ messages, isReplying: role === 'me' });
    return messages;
  };
  return {
    ...store,
    async load() {
      const isNewest = newest.begin();
      store.set({ refreshing: true, error: '' });
      const result = await loadCoachData().then(
        (data) => ({ data }),
        (error) => ({ error: messageOf(error) || t.unknownError }),
      );
      if (isNewest()) store.set({ ...result, refreshing: false });
    },
    /** False when there is nothing to send, or the last message still waits for its reply. */
    send(typed: string, backend: ChatBackend): boolean {
      const text = typed.trim();
      if (!text || store.get().isReplying) return false;
      sendCoachMessage(say('me', text), store.get().data.readiness, backend).then(
        (reply) => say('coach', reply),
        (error) => say('coach', messageOf(error)),
      );
      return true;
    },
  };
}

export type Coach = ReturnType<typeof createCoach>;
