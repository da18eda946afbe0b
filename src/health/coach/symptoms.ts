import { unaccented } from '../../base/letters.ts';

/**
 * Detects what people tell the coach but should tell a doctor, in English and French alike. When in doubt, it counts as
 * a symptom. Tired and sore legs don't count, because people mention them every day.
 */

/** Conditions that make training a question for a doctor, even without a symptom. */
const CONDITIONS = [
  'pregnan|pregger|(first|second|third|last) trimester|expecting (a baby|twins)|gave birth|c section|breast ?feed|miscarr|(?<!une |l |mon )enceinte',
  'grossesse|attends un (bebe|enfant)|accouche|cesarienne|j allaite|fausse couche|diabet|insulin|hypogly|glycemi',
  'epilep|pacemaker|stent\\b|cancer|tumou?r|tumeur|chemo\\b|chemothe|chimio|medicines?\\b(?! ball)|medicat|medicament',
  'beta ?blo[ck]|beta ?bloqu|antibio|anti ?coag|warfarin|anti ?depress|anti ?inflam|anti ?douleur|pain ?killer|steroid',
  'ibuprofen|paracetamol|doliprane|cortiso|statins?\\b|inhaler|anorexi|boulimi|bulimi|eating disorder|laxati',
  'trouble\\w* (alimentaire|with eating)|stopped eating|(barely|hardly) eat anything|starving myself|(ma[kd]e) myself (sick|vomit)',
  'mange(r)? plus rien',
].join('|');

/** These words always count as symptoms: of the heart, breath and head, of illness, injury and despair. */
const SYMPTOMS = [
  'my chest|ma poitrine|chest ?pain|palp[ia]tat|arr?h?ythmi|tachycard|angina|infarct|heart attack|crise cardiaque',
  'oppression|(short(ness)?|out) of breath|breathless|wheez|asthm|essouff?l|souffle (court|coupe)|manque d air',
  'numb(ness)?\\b|engourdi|faint(ed|ing|s)?\\b|(pass(ed|ing)?|black(ed|ing)?) ?out|collapsed|unconscious|syncope',
  'evanoui|malaise|dans les pommes|(los[et]|losing|perdu?|perte)( of| de)? con(sciousness|naissance|science)|dizz',
  'light ?headed|vertig|etourdi|tete (me |qui )?tourne|head(ache| injur)|migraine|concuss|commotion|seizure|convuls',
  'paraly|slurr|blurr|(see|vois) (double|flou)|avc\\b|(have|having|had) a stroke(?! of)|(heat|sun) ?stroke|insolation',
  'coup de chaleur|fevr|fever|fievr|febril|flu\\b|grippe|covid|infect|pneumon|bronchit|angine|gastro|vomi',
  '(throw|threw|throwing) up|naus|diarr?h|food poisoning|intoxication|stomach bug|cough|toux|tousse|enrhum|rhume',
  'knocked out|(remember|souviens|rappelle) (nothing|anything|((de|plus de) )?rien)|amnesi',
  'blood\\b(?! (lactate|flow|oxygen))|(?<!bon |pur )sang\\b(?! froid)',
  'la creve\\b|(?<!de )malade\\b|allergic',
  '(have|having|got|caught|with|bad|a) (nasty |slight |high )?(cold|temperature)\\b(?! (shower|bath|drink|beer|day|wind))',
  '(im|am|was|been|feel|feeling|felt|got|fell|bit|really) (so |very )?(sick(?! of)|ill|unwell)\\b',
  '(not|dont) feel(ing)? well|me sens (pas bien|(tres )?mal|faible)|my temperature|ai de la temperature|thrombo',
  'phlebit|emboli|bleeding|saigne|fractur|dislocat|luxation|entorse|foulure|sprain',
  '(torn?e?|pulled) (a |my )?(muscle|calf|hamstring)|ligament|menis[cq]|claquage|dechir|tend[io]nit|periostite',
  'shin splints|broken (leg|arm|hand|foot)|(jambe|cote) cassee|back ?(pain|ache)|lumbago|lombaire|sciati|surgery|operation on|operee?\\b',
  '(had|eu) (an|un) accident|hit by a|percute|(have|got|my) (an? )?injury|injury (on|to) my',
  '(im|am|got|was|been|badly) injured|blessure a|(suis|ai ete) blesse|mal partout|suicid|kill myself',
  'end(ing)? my life|want to (die|live)|me tuer|(veux|envie de) mourir|(veux|envie d) en finir|plus (envie de )?vivre|better off without me|(went|tout) (black|noir)',
].join('|');

/** Parts of the body, without the legs. Words that also mean something else need "my" before them. */
const PLACES = [
  'chest|ribs?|lungs?|jaw|shoulders?|neck|spine|eyes?|ears?|throat|stomach|belly|groin|hips?|knee(s|cap)?|ankles?',
  'heels?|toes?|wrists?|elbows?|fingers?|thumb|nose|joints?|achilles?|(collar ?)?bones?|shins?|pelvis|skull|face',
  'poumons?|machoire|(my|the|left|right|lower) (heart|back|head|arms?|hands?|foot|feet)|coeur|aux cotes|poitrine',
  'thora\\w+|epaules?|cou|nuque|dos|tete|yeux|oreilles?|gorge|ventre|estomac|aine|hanches?|genoux?|chevilles?|talons?',
  'orteils?|poignets?|coudes?|clavicule|os|tibias?|bras|doigts?|pouce|nez|bassin|crane|pieds?|mains?',
].join('|');

const AILING = [
  'pains?|painful|hurt(s|ing)?|ach(es?|ing)|sore|tingling|swollen|swelling|droop\\w+|broken?|cracked|twisted|rolled',
  'hit|banged|bumped|stitches|mal|maux|douleurs?|douloureu\\w+|fourmis|gonflee?s?|enflee?s?|cassee?s?|felee?s?',
  'deboitee?|tordue?|foule|choc|cogne|killing me',
].join('|');

/** Pairs of words that together make a symptom, in either order and within one phrase. */
const TOGETHER = [
  [AILING, PLACES],
  [
    'racing|races|pounding|irregul\\w+|flutter(s|ing)|skip(s|ped|ping)|(beats|beating|too) fast|emballe|bat (trop )?(vite|fort)',
    'heart|heartbeat|coeur',
  ],
  [
    'pains?|hurts?|ca(n ?no|n)t|could(nt| not)|hard(ly| to)|trouble|struggl(e|ing)|difficult(y|es?)?|mal|peine|arrive (pas|plus)',
    'breath|breathe|breathing|respire|respirer|respiration',
  ],
  [
    'tight(ness)?|pressure|discomfort|squeez\\w+|burn\\w+|serree?|poids|pression|brule',
    'chest|poitrine|thorax',
  ],
  ['swollen|swelling|gonflee?', 'leg|calf|calves|jambe|mollet'],
  ['fell|landed|crashed|tombee?|chute', '(my|the) head|tete'],
].map(([one, other]) => `(${one})( [\\w,]+){0,5} (${other})\\b|(${other})( [\\w,]+){0,5} (${one})\\b`);

/** Words before a symptom that show that the user doesn't have it: it is denied, or somebody else has it. */
const NOT_MINE = [
  'no( more)?|not( an?)?|without|dont have (an?|any)|pas( une?| d[eu]| la)?|sans|aucune?',
  '(wife|husband|partner|girlfriend|boyfriend|son|daughter|kids?|child|baby|mother|mum|mom|father|dad|brother|sister|friend|dog|cat|femme|mari|copine|copain|fils|fille|enfant|bebe|mere|pere|frere|soeur|ami|amie|chien|chat)( is| s| has| had| got| est| a)( an?| in| very| de la| la)?',
].join('|');

const SYMPTOM = new RegExp(`(?<! (${NOT_MINE})) (${CONDITIONS}|${SYMPTOMS}|${TOGETHER.join('|')})`);

/** Things that are named after parts of the body. */
const THINGS =
  /\bblood (oranges?|types?|groups?)\b|\b(chest|heart|head|back|hand|wrist|arm|knee|neck) (strap|belt|band|sensor|monitor|rate|unit|torch|light|wheel|tyre|tire|brake|warmer|day|press)|ceinture (de )?poitrine/g;

/**
 * Turns "J’ai mal à la tête!" into " j ai mal a la tete . ". People often leave out accents. A full stop marks the end
 * of a phrase.
 */
const plain = (message: string) =>
  unaccented(` ${message}`.toLowerCase())
    .replaceAll('œ', 'oe')
    .replace(/['’](m|t)\b/g, '$1')
    .replace(/[.;!?\n]+|\b(but|mais)\b/g, ' . ')
    .replace(/[,:()–—]+/g, ' , ')
    .replace(/[^a-z0-9.,]+/g, ' ')
    .replace(THINGS, 'thing');

export const mentionsSymptoms = (message: string): boolean => SYMPTOM.test(plain(message));
