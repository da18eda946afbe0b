import { messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { createNewest } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import { getIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import type { ChatBackend } from './chatBackend.ts';
import { type CoachData, loadCoachData, NO_COACH_DATA } from './coachData.ts';
import { type ChatMessage, sendCoachMessage } from './coachReplies.ts';
import { isDayOff, setDayOff } from './dayOff.ts';
import { refreshFitness } from './reportedFitness.ts';
import { mentionsSymptoms } from './symptoms.ts';

interface CoachState {
  data: CoachData;
  refreshing: boolean;
  /** Why the figures are missing, or those of intervals.icu are. */
  error: string;
  /** Set when the user has mentioned symptoms today. */
  isDayOff: boolean;
  /** The conversation. It is gone once the screen is left. */
  messages: readonly ChatMessage[];
  isReplying: boolean;
}

/** The state of the coach screen, and everything that it can do. */
export function createCoach() {
  const store = createStore<CoachState>({
    data: NO_COACH_DATA,
    refreshing: true,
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
  return {
    ...store,
    async load() {
      const isNewest = newest.begin();
      const show = (changes: Partial<CoachState>) => isNewest() && store.set(changes);
      show({ refreshing: true });
      try {
        const account = await getIntervalsIcuCredentials();
        // Show first what the phone already knows: that needs no network.
        show({ data: await loadCoachData(), isDayOff: await isDayOff() });
        show(account ? await askIntervals() : { error: '' });
      } catch (error) {
        show({ error: messageOf(error) || t.unknownError });
      }
      show({ refreshing: false });
    },
    /** Returns false when there is nothing to send, or the last message is still waiting for its reply. */
    send(typed: string, backend: ChatBackend): boolean {
      const text = typed.trim();
      if (!text || store.get().isReplying) return false;
      if (mentionsSymptoms(text)) takeDayOff(true);
      const { data, isDayOff } = store.get();
      sendCoachMessage(say({ role: 'me', text }), { ...data, isDayOff }, backend).then(
        (text) => say({ role: 'coach', text }),
        (error) => say({ role: 'coach', text: messageOf(error), isTrouble: true }),
      );
      return true;
    },
    /** For when the coach has misunderstood. */
    endDayOff: () => takeDayOff(false),
  };
}

async function askIntervals(): Promise<Pick<CoachState, 'data' | 'error'>> {
  const trouble = await refreshFitness();
  const data = await loadCoachData();
  const isReported = data.readiness?.basis === 'intervals';
  return { data, error: trouble || (isReported ? '' : noFitnessText()) };
}

const noFitnessText = () =>
  either(
    'intervals.icu doesn’t know your fitness yet.',
    'intervals.icu ne connaît pas encore votre condition physique.',
  );

export type Coach = ReturnType<typeof createCoach>;
