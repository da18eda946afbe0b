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
];
const AROUND_IT = [
  '',
  'Something shorter? ',
  'Plutôt dehors : ',
  'Send it to my watch, ',
  'Can I do intervals? ',
];

test.each(UNFORESEEN)('the coach never encourages "%s", whatever comes before it', async (symptom) => {
  for (const before of AROUND_IT) {
    expect(await answerTo(before + symptom)).toMatch(
      /^I have no ready-made answer .* are for a doctor\. .*emergency|^I can’t judge/,
    );
  }
});

test('after something that it couldn’t judge, the coach suggests a workout only to people who are well', async () => {
  expect(await answerTo('Something shorter', 'Hello coach', 'Plutôt dehors')).toMatch(SHORT);
  for (const symptom of UNFORESEEN) {
    expect(await answerTo('Something shorter', symptom, 'Outdoor instead')).toMatch(
      /^I couldn’t judge everything/,
    );
  }
});
