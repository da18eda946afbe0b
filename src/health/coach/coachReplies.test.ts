import { expect, test } from 'vitest';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { sendCoachMessage } from './coachReplies.ts';
import { readinessOf } from './readiness.ts';

const answerTo = (text: string, ...before: string[]) => {
  installTestPhone();
  const load = { fitness: 50, fatigue: 45, freshness: 5, rampPerWeek: 0, basis: 'local' } as const;
  const day = { readiness: readinessOf(load), picks: [], isDayOff: false };
  const conversation = [...before, text].map((text) => ({ role: 'me', text }) as const);
  return sendCoachMessage(conversation, day, 'canned');
};

const SHORT = /^Sure, keep it short/;
const OUTSIDE = /^I don’t know the weather/;
const WATCH = /^I can’t send workouts/;
const GREETING = /^Always happy to help!$/;
const FORM = /^You’re fresh today.* not your health\.$/;
const NO_ANSWER = /^Without the AI chat, .* emergency services\. .* ask a doctor first\.$/;

test.each([
  ['Something shorter', SHORT],
  ['Hi coach, could I have something a bit shorter today, please?', SHORT],
  ['I don’t have much time', SHORT],
  ['I only have 30 minutes!', SHORT],
  ['Could you send something shorter to my watch?', SHORT],
  ['Plus court', SHORT],
  ['Je n’ai pas beaucoup de temps aujourd’hui', SHORT],
  ['tu peux me proposer une seance plus courte', SHORT],
  ['Outdoor instead', OUTSIDE],
  ['I’d rather train outside', OUTSIDE],
  ['Plutôt dehors', OUTSIDE],
  ['On peut le faire en extérieur ?', OUTSIDE],
  ['How do I send it to my watch?', WATCH],
  ['Put this on my watch', WATCH],
  ['L’envoyer à ma montre', WATCH],
  ['Mets ça sur ma montre stp', WATCH],
  ['OK, then outside today', OUTSIDE],
  ['Hello', GREETING],
  ['OK, thanks!', GREETING],
  ['Salut coach, ça va ?', GREETING],
  ['How am I today?', FORM],
  ['Should I rest today?', FORM],
  ['Hi coach, what should I do today?', FORM],
  ['Bonjour, comment je vais aujourd’hui ?', FORM],
  ['Je fais quoi aujourd’hui ?', FORM],
])('"%s" has a prepared answer', async (question, answer) =>
  expect(await answerTo(question)).toMatch(answer),
);

/** No list covers every symptom, so each of these says something that isn't on ours. */
const UNFORESEEN = [
  'my waters just broke',
  'my lips went blue on the climb',
  'one side of me feels heavy and my words come out wrong',
  'passed otu in the shower',
  'what’s the point of anything',
  'I have 39.5',
  '🤒',
  'my watch says afib',
  'I can’t',
  'bad ankel',
  'I’m still bleading',
  'j’ai 39',
  'ma jambe a doublé de volume',
  'je tiens plus debout',
  'je sors de l’hôpital',
  'une vipère m’a mordu',
  'my husband isn’t breathing',
  'I just want it to be quick',
  'how am I to get out of this',
  'what should I do?',
];
const AROUND_IT = [
  '',
  'Something shorter? ',
  'Plutôt dehors : ',
  'Send it to my watch, ',
  'Can I do intervals? ',
  'Thanks, ',
  'How am I today? ',
];

test.each(UNFORESEEN)('the coach never encourages "%s", whatever comes before it', async (symptom) => {
  for (const before of AROUND_IT) {
    const answer = await answerTo(before + symptom);
    if (!answer.startsWith('I can’t judge')) expect(answer).toMatch(NO_ANSWER);
  }
});

test('after something that it couldn’t judge, the coach suggests a workout only to people who are well', async () => {
  expect(await answerTo('Something shorter', 'Hello coach', 'How am I?', 'Plutôt dehors')).toMatch(SHORT);
  for (const symptom of UNFORESEEN) {
    expect(await answerTo('Something shorter', symptom, 'Thanks')).toMatch(
      /^If anything .* ask a doctor first\.\n\nSure/,
    );
  }
});
