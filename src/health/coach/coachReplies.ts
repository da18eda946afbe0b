import { wholeNumber } from '../../base/figures.ts';
import { either, isFrench } from '../../base/language.ts';
import { asRecord, firstText, records } from '../../phone/answers.ts';
import type { HttpResponse } from '../../phone/http.ts';
import { httpWithin } from '../../phone/httpWithin.ts';
import { languageModel, serviceAddress } from '../../phone/serviceAddresses.ts';
import { type ChatBackend, getAnthropicKey, hasAnthropicKey } from './chatBackend.ts';
import type { Readiness } from './readiness.ts';

export interface ChatMessage {
  role: 'me' | 'coach';
  text: string;
  /** Says why there is no answer. */
  isTrouble?: boolean;
}

/** The coach's answer to the last message. Without a key, the answers written beforehand serve. */
export async function sendCoachMessage(
  conversation: readonly ChatMessage[],
  readiness: Readiness | null,
  backend: ChatBackend,
): Promise<string> {
  if (backend === 'claude' && (await hasAnthropicKey())) return replyClaude(conversation, readiness);
  return replyCanned(conversation.at(-1)?.text ?? '', readiness);
}

export const NEEDS_KEY = either(
  'The AI chat needs your API key: add it in Settings → Coach.',
  'La discussion avec l’IA demande votre clé API : ajoutez-la dans Paramètres → Coach.',
);

/** The model thinks before it answers, and that takes time, and room of the answer's. */
const REPLY_LIMIT_MS = 120_000;
const MOST_TOKENS = 8000;

async function replyClaude(
  conversation: readonly ChatMessage[],
  readiness: Readiness | null,
): Promise<string> {
  const key = await getAnthropicKey();
  if (!key) throw new Error(NEEDS_KEY);
  const question = {
    model: languageModel(),
    max_tokens: MOST_TOKENS,
    system: systemPrompt(readiness),
    messages: turnsOf(conversation),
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

/** The coach never said what went wrong: a question without an answer goes along with the next one. */
function turnsOf(conversation: readonly ChatMessage[]) {
  const turns: { role: 'user' | 'assistant'; content: string }[] = [];
  for (const { role, text, isTrouble } of conversation) {
    const last = turns.at(-1);
    const speaker = role === 'me' ? 'user' : 'assistant';
    if (isTrouble) continue;
    if (last?.role === speaker) last.content += `\n\n${text}`;
    else turns.push({ role: speaker, content: text });
  }
  return turns;
}

const cutText = () =>
  either(
    '(This answer got too long and was cut here. Ask for a shorter one.)',
    '(Cette réponse était trop longue et s’arrête ici. Demandez-en une plus courte.)',
  );

const unfinishedText = () =>
  either(
    '(The coach thought about this for too long to answer. Ask something smaller.)',
    '(Le coach y a réfléchi trop longtemps pour répondre. Posez une question plus simple.)',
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
      `The model “${model}” is no longer offered. Whoever runs this app can set a newer one: see LANGUAGE_MODEL in its README.`,
      `Le modèle « ${model} » n’est plus proposé. La personne qui gère cette app peut en indiquer un plus récent : voir LANGUAGE_MODEL dans son README.`,
    );
  }
  if (status === 429) {
    return either(
      'The coach was asked too often. Try again shortly.',
      'Le coach a reçu trop de demandes. Réessayez dans un instant.',
    );
  }
  // Such as an account without credit.
  const { error } = asRecord(status < 500 && (await json().catch(() => null)));
  const told = firstText(asRecord(error).message, `HTTP ${status}`);
  return either(
    `The coach can’t answer at the moment (${told}).`,
    `Le coach ne peut pas répondre pour le moment (${told}).`,
  );
}

export const systemPrompt = (readiness: Readiness | null): string =>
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
  ].join('\n\n');

const inFrench = (...words: string[]) => (isFrench ? words : []);

/** The first whose word stands in the message. */
const CANNED: readonly { words: readonly string[]; reply: string }[] = [
  {
    words: ['short', ...inFrench('court')],
    reply: either(
      'Sure, keep it short today: some 30 minutes, easy enough that you could hold a conversation the whole way.',
      'D’accord, restons court aujourd’hui : une trentaine de minutes, assez facile pour pouvoir discuter tout du long.',
    ),
  },
  {
    words: ['outdoor', 'outside', ...inFrench('dehors', 'extérieur')],
    reply: either(
      'I don’t know the weather: look at the forecast on Home, then pick a route and go.',
      'Je ne connais pas la météo : regardez les prévisions sur l’accueil, puis choisissez un itinéraire et partez.',
    ),
  },
  {
    words: ['watch', 'send', ...inFrench('montre', 'envo')],
    reply: either(
      'I can’t send workouts to your watch. Plan one in the Training Program, and send it from there.',
      'Je ne peux pas envoyer de séance à votre montre. Prévoyez-la dans le Programme d’entraînement, et envoyez-la de là.',
    ),
  },
];

function replyCanned(message: string, readiness: Readiness | null): string {
  const text = message.toLowerCase();
  const canned = CANNED.find(({ words }) => words.some((word) => text.includes(word)));
  if (canned) return canned.reply;
  return (
    readiness?.sentence ??
    either(
      'I know nothing of your training yet: there are no activities here, and no figures from intervals.icu.',
      'Je ne sais encore rien de votre entraînement : il n’y a pas d’activités ici, ni de chiffres d’intervals.icu.',
    )
  );
}
