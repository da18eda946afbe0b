import { either } from '../../base/language.ts';
import { unaccented } from '../../base/letters.ts';
import type { Readiness } from './readiness.ts';

/**
 * The questions that the coach can answer without a model. People may ask in either language, whatever the language of
 * the app.
 */

interface WrittenAnswer {
  /** The question as the screen suggests it. */
  suggestion: string;
  /** The words that people use for it, in lower case and without accents or punctuation. */
  asked: RegExp;
  reply: string;
}

const phrases = (...some: string[]) => new RegExp(` (${some.join('|')})(?= )`, 'g');

/** If a message contains several of these questions, the first one in this list counts. */
const ANSWERS: readonly WrittenAnswer[] = [
  {
    suggestion: either('Something shorter', 'Plus court'),
    asked: phrases(
      '((a )?(bit|little) )?(shorter|short (of|on) time)|(be )?short|less (long|time)|half an hour|30 min(ute)?s?',
      '(haven t (got )?|don t have )(much|a lot of|enough) time|(that|this|it) (is|s) too long|not so long',
      '((un peu )?plus )?courte?|moins long(ue)?|(c|ca) est trop long|trop long(ue)?|une demi heure',
      'peu de temps|n ai pas (beaucoup de|trop de|trop le|le) temps',
    ),
    reply: either(
      'Sure, keep it short today: about 30 minutes, easy enough to hold a conversation the whole time.',
      'D’accord, faisons court aujourd’hui : une trentaine de minutes, assez facile pour pouvoir discuter tout du long.',
    ),
  },
  {
    suggestion: either('Outdoor instead', 'Plutôt dehors'),
    asked: phrases('(go )?(outdoors?|outside)|dehors|en plein air|(en|a l|l) exterieur'),
    reply: either(
      'I don’t know the weather: look at the forecast on Home, then pick a route and go.',
      'Je ne connais pas la météo : regardez les prévisions sur l’accueil, puis choisissez un itinéraire et partez.',
    ),
  },
  {
    suggestion: either('Send it to my watch', 'L’envoyer à ma montre'),
    asked: phrases(
      '(send|sent|sync|transfer|upload|put|copy)( (it|this|that|them|the|workout|session|something))* (to|on|onto)( (my|the))? watch',
      '(envo\\w+|transfer\\w+|mettre|mets|copier?)( (le|la|ca|cette|seance))* (a|sur|vers)( (ma|la))? montre',
    ),
    reply: either(
      'I can’t send workouts to your watch. Plan one in the Training Program and send it from there.',
      'Je ne peux pas envoyer de séance à votre montre. Prévoyez-la dans le Programme d’entraînement, puis envoyez-la depuis cet écran.',
    ),
  },
];

export const SUGGESTIONS = ANSWERS.map(({ suggestion }) => suggestion);

/**
 * Words that may surround a question. In any order, they say nothing about the person's health. Words that could, such
 * as "not", "still", "after" or "with", don't belong here.
 */
const FILLER_WORDS = new Set(
  (
    'coach please pls thanks thank you i we me my us a an the it this that one today now instead rather ' +
    'just only but or and so then can could would will should how do have get got give make let want like need prefer ' +
    'd s ll ve m is there for to something anything than workout session train bike ride run ' +
    'merci s il te vous plait stp svp je j tu on nous moi l le la les un une de du ce c ca cette est ' +
    'aujourd hui maintenant plutot seulement juste mais ou et alors comment peux peut pouvez puis que qu voudrais veux ' +
    'aimerais prefere prefererais faire ai as avez donne donner propose proposer quelque chose truc seance entrainer m courir rouler'
  ).split(' '),
);

/** Removes only these marks: an emoji or a number may be about a fever. */
const wordsOf = (message: string) =>
  ` ${unaccented(message.toLowerCase())
    .replace(/[\s.,;:!?…'’"“”«»()–—-]+/g, ' ')
    .trim()} `;

/** In any order, they say nothing that needs an answer. */
const GREETINGS =
  '( (hi|hello|hey|coach|good (morning|afternoon|evening)|how are you( doing)?|today|ok(ay)?|thanks|thank you( (so|very) much)?' +
  '|bonjour|bonsoir|salut|(comment )?ca va|aujourd hui|merci( beaucoup)?))';

const ONLY_GREETINGS = new RegExp(`^${GREETINGS}+ $`);
const FIRST_GREETINGS = new RegExp(`^${GREETINGS}+(?= )`);

/** Other words could turn it into a question about health, so none may surround it. */
const FORM_QUESTION = new RegExp(
  '^ (how am i( doing)?|how (is|s) my (form|fitness)|am i (fit|fresh|ready)|should i (rest|train)|what should i do today' +
    '|comment (vais je|je vais)|(est ce que )?je suis en forme|suis je en forme|(est ce que )?je dois me reposer' +
    `|dois je (me reposer|m entrainer)|(je fais|on fait) quoi aujourd hui)${GREETINGS}* $`,
);

/** Whether the message contains only greetings and thanks. */
export const isGreeting = (message: string): boolean => ONLY_GREETINGS.test(wordsOf(message));

/** Returns "" unless the message clearly asks one of these questions, and nothing else. */
export function writtenAnswerTo(message: string, readiness: Readiness | null): string {
  const words = wordsOf(message).replace(FIRST_GREETINGS, '');
  if (FORM_QUESTION.test(words)) return formText(readiness);
  const others = ANSWERS.reduce((left, { asked }) => left.replace(asked, ''), words).split(' ');
  const isPlain = others.every((word) => !word || FILLER_WORDS.has(word));
  return (isPlain && ANSWERS.find(({ asked }) => words.search(asked) >= 0)?.reply) || '';
}

const formText = (readiness: Readiness | null) =>
  readiness
    ? `${readiness.sentence} ${either(
        'I only know your training, not your health.',
        'Je ne connais que votre entraînement, pas votre santé.',
      )}`
    : either(
        'I can’t tell yet, because I don’t know any of your activities.',
        'Je ne peux pas encore le dire : je ne connais aucune de vos activités.',
      );
