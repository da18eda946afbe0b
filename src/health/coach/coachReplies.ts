import { wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { asRecord, firstText, records } from '../../phone/answers.ts';
import type { HttpResponse } from '../../phone/http.ts';
import { httpWithin } from '../../phone/httpWithin.ts';
import { languageModel, serviceAddress } from '../../phone/serviceAddresses.ts';
import { type ChatBackend, getAnthropicKey } from './chatBackend.ts';
import type { Readiness } from './readiness.ts';
import { mentionsSymptoms } from './symptoms.ts';
import type { WorkoutPick } from './workoutPicks.ts';
import { isGreeting, writtenAnswerTo } from './writtenAnswers.ts';

export interface ChatMessage {
  role: 'me' | 'coach';
  text: string;
  /** Whether the text says why there is no answer. */
  isTrouble?: boolean;
}

/** What the coach knows about the day, as shown on the screen. */
export interface CoachDay {
  readiness: Readiness | null;
  picks: readonly WorkoutPick[];
  /** Whether the user has mentioned symptoms today. */
  isDayOff: boolean;
}

/**
 * Returns the coach's answer to the last message. Symptoms are always referred to a doctor, whichever backend is
 * chosen. Without a key, the prepared answers are used.
 */
export async function sendCoachMessage(
  conversation: readonly ChatMessage[],
  day: CoachDay,
  backend: ChatBackend,
): Promise<string> {
  const message = conversation.at(-1)?.text ?? '';
  if (mentionsSymptoms(message)) return forDoctorText();
  const key = backend === 'claude' && (await getAnthropicKey());
  return key ? replyClaude(conversation, day, key) : replyCanned(conversation, day);
}

const forDoctorText = () =>
  either(
    'I can’t judge this, but a doctor can. No workout today. If your chest hurts, breathing is hard, you have fainted or your life is in danger, call emergency services now.',
    'Je ne peux pas en juger, mais un médecin le peut. Pas de séance aujourd’hui. Si vous avez mal à la poitrine ou du mal à respirer, si vous avez perdu connaissance ou si votre vie est en danger, appelez les secours tout de suite.',
  );

/** The model thinks before it answers. That takes time, and uses up part of the room for the answer. */
const REPLY_LIMIT_MS = 120_000;
const MOST_TOKENS = 8000;

async function replyClaude(
  conversation: readonly ChatMessage[],
  day: CoachDay,
  key: string,
): Promise<string> {
  const messages = turnsOf(conversation);
  const isIncomplete = messages.length < conversation.length;
  const question = {
    model: languageModel(),
    max_tokens: MOST_TOKENS,
    system: isIncomplete ? `${systemPrompt(day)}\n\n${MISSING_MESSAGE}` : systemPrompt(day),
    messages,
  };
  const response = await httpWithin(
    REPLY_LIMIT_MS,
    {
      url: `${serviceAddress('languageModel')}/v1/messages`,
      method: 'POST',
      headers: { 'content-type': 'application/json', 'x-api-key': key, 'anthropic-version': '2023-06-01' },
      body: JSON.stringify(question),
    },
    either('The coach', 'Le coach'),
  );
  if (!response.ok) throw new Error(await reasonOf(response));
  const { content, stop_reason } = asRecord(await response.json());
  const text = records(content)
    .filter(({ type }) => type === 'text')
    .map((block) => block.text)
    .join('')
    .trim();
  if (!text) {
    throw new Error(
      stop_reason === 'max_tokens' ? unfinishedText() : either('(no reply)', '(pas de réponse)'),
    );
  }
  return stop_reason === 'max_tokens' ? `${text} …\n\n${cutText()}` : text;
}

/**
 * Leaves out questions that got no answer: if the service refuses one, it would also refuse every later conversation
 * that contains it.
 */
const turnsOf = (conversation: readonly ChatMessage[]) =>
  conversation
    .filter(({ isTrouble }, i) => !isTrouble && !conversation[i + 1]?.isTrouble)
    .map(({ role, text }) => ({ role: role === 'me' ? 'user' : 'assistant', content: text }));

const MISSING_MESSAGE =
  'Something that the user wrote earlier in this chat never reached you. It may have been about their health: ask ' +
  'about it before you suggest any workout.';

const cutText = () =>
  either(
    '(This answer got too long and was cut off here. Ask for a shorter one.)',
    '(Cette réponse était trop longue et s’arrête ici. Demandez-en une plus courte.)',
  );

const unfinishedText = () =>
  either(
    '(The coach thought about this for too long and couldn’t answer. Ask something simpler.)',
    '(Le coach a réfléchi trop longtemps et n’a pas pu répondre. Posez une question plus simple.)',
  );

async function reasonOf({ status, json }: HttpResponse): Promise<string> {
  if (status === 401) {
    const { host } = new URL(serviceAddress('languageModelConsole'));
    return either(
      `Your API key was refused. Check it at ${host}.`,
      `Votre clé API a été refusée. Vérifiez-la sur ${host}.`,
    );
  }
  if (status === 404) {
    const model = languageModel();
    return either(
      `The model “${model}” is no longer offered. The person who runs this app can set a newer one: see LANGUAGE_MODEL in its README.`,
      `Le modèle « ${model} » n’est plus proposé. La personne qui gère cette app peut en indiquer un plus récent : voir LANGUAGE_MODEL dans son README.`,
    );
  }
  if (status === 429) {
    return either(
      'The coach has had too many requests. Try again shortly.',
      'Le coach a reçu trop de demandes. Réessayez dans un instant.',
    );
  }
  // For example, the account may have no credit.
  const { error } = asRecord(status < 500 && (await json().catch(() => null)));
  const reason = firstText(asRecord(error).message, `HTTP ${status}`);
  return either(
    `The coach can’t answer at the moment (${reason}).`,
    `Le coach ne peut pas répondre pour le moment (${reason}).`,
  );
}

export const systemPrompt = ({ readiness, picks, isDayOff }: CoachDay): string =>
  [
    "You are dravik's training coach for the user of a sports watch or bike computer. Be concise and warm, like a " +
      'knowledgeable training partner, not like a corporate assistant. Never use jargon: keep words such as "TSS", ' +
      '"CTL" and "TSB" out of your reply, and say what they mean in plain language. The chat shows plain text only.',
    readiness
      ? `Today's readiness: ${readiness.light} (${readiness.sentence}). Fitness ${wholeNumber(readiness.fitness)}, ` +
        `Fatigue ${wholeNumber(readiness.fatigue)}, Freshness ${wholeNumber(readiness.freshness)}.`
      : "Today's readiness: not available (intervals.icu not connected or no training load yet).",
    'The app has not collected a rider profile yet: it has no onboarding screen for one. Do not assume specifics ' +
      "about the rider's sport or goals beyond what the user says in this chat.",
    isDayOff
      ? 'The user has mentioned something today that you cannot judge but a doctor can. Suggest no workout today.'
      : `Above this chat, the app suggests one of these workouts for today: ${picks.map(pickText).join('; ') || 'none'}.`,
    'You cannot judge symptoms, illness, injuries, pregnancy, medicines or trouble with eating. If the user ' +
      'mentions any, even indirectly, say so, say that a doctor can, and suggest no workout for that day.',
  ].join('\n\n');

const pickText = ({ name, durationSec, intensity }: WorkoutPick) =>
  `"${name}" (${wholeNumber(durationSec / 60)} minutes, ${intensity})`;

function replyCanned(conversation: readonly ChatMessage[], { readiness, isDayOff }: CoachDay): string {
  const mine = conversation.filter(({ role }) => role === 'me').map(({ text }) => text);
  if (isGreeting(mine.at(-1) ?? '')) return either('Always happy to help!', 'Toujours là pour vous aider !');
  const answers = mine.filter((text) => !isGreeting(text)).map((text) => writtenAnswerTo(text, readiness));
  const answer = answers.at(-1);
  if (!answer) return noAnswerText();
  if (isDayOff) {
    return either(
      'No workout today: what you told me is for a doctor to judge.',
      'Pas de séance aujourd’hui : ce que vous m’avez dit, c’est à un médecin d’en juger.',
    );
  }
  return answers.every(Boolean) ? answer : `${doctorFirstText()}\n\n${answer}`;
}

/** Answers everything that we haven't foreseen. It may well be about somebody's health. */
const noAnswerText = () =>
  `${either(
    'Without the AI chat, I can only answer questions like those below. If anyone is in danger, call emergency services.',
    'Sans la discussion avec l’IA, je ne réponds qu’à des questions comme celles ci-dessous. Si quelqu’un est en danger, appelez les secours.',
  )} ${doctorFirstText()}`;

const doctorFirstText = () =>
  either(
    'If anything you wrote is about your health, ask a doctor first.',
    'Si l’un de vos messages concerne votre santé, demandez d’abord l’avis d’un médecin.',
  );
