import { messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { createNewest } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import type { ChatBackend } from './chatBackend.ts';
import { type CoachAnswer, type CoachData, loadCoachData, NO_COACH_DATA } from './coachData.ts';
import { type ChatMessage, sendCoachMessage } from './coachReplies.ts';
import { isDayOff, setDayOff } from './dayOff.ts';
import { tellsOfSymptoms } from './symptoms.ts';

interface CoachState {
  data: CoachData;
  refreshing: boolean;
  /** Whether an account at intervals.icu is connected. */
  isConnected: boolean;
  /** Why the figures, or those of intervals.icu, couldn't be had. */
  error: string;
  /** Because of the symptoms that the user told today. */
  isDayOff: boolean;
  /** The conversation, which ends with the screen. */
  messages: readonly ChatMessage[];
  isReplying: boolean;
}

/** What the coach screen shows, and all that it can do. */
export function createCoach() {
  const store = createStore<CoachState>({
    data: NO_COACH_DATA,
    refreshing: true,
    isConnected: false,
    error: '',
    isDayOff: false,
    messages: [],
    isReplying: false,
  });
  const newest = createNewest();
  const say = (message: ChatMessage) => {
    const messages = [...store.get().messages, message];
    store.set({ messages, isReplying: message.role === 'me' });
    return messages;
  };
  const takeDayOff = (isOff: boolean) => {
    store.set({ isDayOff: isOff });
    setDayOff(isOff);
  };
  let shownDay = '';
  const coach = {
    ...store,
    /** Each time the screen comes up, and at midnight. Whoever has just connected intervals.icu finds its figures. */
    show(day: string) {
      const { data, error } = store.get();
      const isDone = day === shownDay && data.readiness?.basis === 'intervals' && !error;
      shownDay = day;
      if (!isDone) coach.load();
    },
    async load() {
      const isNewest = newest.begin();
      store.set({ refreshing: true });
      store.set({ isDayOff: await isDayOff() });
      const show = ({ data, isConnected, trouble }: CoachAnswer) => {
        if (isNewest()) store.set({ data, isConnected, error: trouble });
      };
      try {
        show(await loadCoachData(90, show));
      } catch (error) {
        if (isNewest()) store.set({ error: messageOf(error) || t.unknownError });
      }
      if (isNewest()) store.set({ refreshing: false });
    },
    /** False when there is nothing to send, or the last message still waits for its reply. */
    send(typed: string, backend: ChatBackend): boolean {
      const text = typed.trim();
      if (!text || store.get().isReplying) return false;
      if (tellsOfSymptoms(text)) takeDayOff(true);
      const { data, isDayOff } = store.get();
      sendCoachMessage(say({ role: 'me', text }), { ...data, isDayOff }, backend).then(
        (text) => say({ role: 'coach', text }),
        (error) => say({ role: 'coach', text: messageOf(error), isTrouble: true }),
      );
      return true;
    },
    /** The coach has misunderstood. */
    endDayOff: () => takeDayOff(false),
  };
  return coach;
}

export type Coach = ReturnType<typeof createCoach>;
