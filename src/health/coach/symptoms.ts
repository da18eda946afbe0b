/**
 * What people tell a coach, and a doctor should hear, in English and French alike. In doubt it is a symptom; but legs
 * that are tired and sore are everyday talk.
 */

/** Where pain isn't that of a leg's muscles. Words that mean something else, too, need what stands before them. */
const PLACES = [
  'chest|rib|lung|jaw|shoulder|neck|spine|eye|ear|throat|stomach|belly|abdomen|groin|hip|knee|ankle|heel|toe|wrist|elbow',
  'joint|tendon|achilles|bone|collarbone|shin|my (left |right |lower |upper )?(heart|back|head|arm|hand|foot|feet)|face',
  'poitrine|coeur|aux cote|thorax|thoracique|poumon|machoire|epaule|cou|nuque|dos|tete|yeux|oreille|gorge|ventre|estomac',
  'aine|hanche|genou|cheville|talon|orteil|poignet|coude|articulation|clavicule|os|tibia|bras|(aux?|la|ma|mes) (pied|main)',
].join('|');
const BONES = `${PLACES}|leg|finger|thumb|nose|pelvis|skull|jambe|femur|doigt|pouce|nez|bassin|crane|cote`;
const BREATH = 'breath|breathe|breathing|respirer|respiration';

/** Words that make a symptom together, in any order and within one phrase. */
const PAIRS: readonly [string, string][] = [
  [
    'pains?|painful|hurt(s|ing)?|ach(e|es|ing)|numb|drooping|mal|maux|douleurs?|douloureu(x|se)s?|engourdie?',
    PLACES,
  ],
  [
    'pains?|hurts?|can(t|not)|could(nt| not)|trouble|struggl(e|ing)|difficult|difficulty|mal|peine|difficultes?',
    BREATH,
  ],
  ['broke|broken|cracked|twisted|cassee?s?|felee?s?|deboitee?s?|tordue?s?|foulee?s?|luxee?', BONES],
  [
    'tight|tightness|pressure|discomfort|burn(s|ing)|serree?|pression|poids|brule|oppression',
    'chest|poitrine|thora(x|cique)',
  ],
  ['swelling|swollen|gonflee?|enflee?', `${BONES}|calf|calves|mollet`],
  [
    'racing|races|pounding|irregular|flutter(s|ing)|(beats|beating|too) fast|emballe|irregulier|trop vite',
    'my heart(?! ?rate)|heartbeat|coeur',
  ],
  ['hit|banged|bumped|knocked|fell on|cogne|coup|choc|tombee?|tape', 'my head|the head|tete'],
  ['coughing|cracher?|crache|urines?', 'blood|sang'],
];

const ALONE = [
  // The heart, the breath, the head.
  'palpitat|arr?h?ythmi|tachycard|angina|infarct|heart (attack|hurts)|crise cardiaque|skip(s|ped|ping)? (a )?beat|chestpain',
  'short(ness)? of breath|out of breath|breathless|wheez|asthma|essouffl|souffle court|manque d air|asthme',
  'faint(ed|ing|s)?\\b|pass(ed|ing)? out|black(ed|ing)? ?out|collapsed|unconscious|evanoui|malaise|syncope|dans les pommes',
  '(los(t|s|ing)( of)?|perd(s|u|re)?|perte de) con(sciousness|naissance)|dizz|vertig|light ?headed|etourdi|tete (me |qui )?tourne',
  'concuss|commotion|traumatisme|whiplash|headache|migraine|seizure|convuls|slurr|blurr|vois (flou|double)|paraly',
  '(having|had) a stroke|(un|fait) avc\\b|heat ?stroke|sun ?stroke|insolation|coup de chaleur',
  // Illness.
  'fever|fievre|febrile|flu\\b|grippe|covid|infect|pneumon|bronchit|angine|gastro|vomi|throw(ing)? up|nause|diarr|sore throat',
  '(have|having|got|caught|with) a (bad |nasty |slight |high )?(cold|temperature|cough)\\b(?! (shower|bath|drink))',
  'temperature of (38|39|4\\d)|de la temperature|toux|(je|suis|tombee?) malade|enrhum|rhume|food poisoning|stomach bug',
  '(im|am|was|been|feel|feeling|felt|got|fell|bit) (so |very |really )?(sick(?! of)|ill|unwell)\\b|not feeling well',
  'me sens (pas bien|(tres )?mal)|thrombo|phlebit|embolie|embolism|blood clot|bleeding|saigne',
  // Injury.
  'fractur|dislocat|luxation|entorse|sprain|torn|tore my|pulled a muscle|claquage|dechir|tendinit|tendonit|shin splints',
  'stitches|points de suture|surgery|my injury|(have|got) an injury|ma blessure|injured my|(im|am|got|was|been) (badly )?injured',
  'blessee? (au|a la|a l)\\b|(suis|ai ete) blesse',
  // A life that is in danger.
  'suicid|kill myself|end my life|want to die|me tuer|envie de mourir',
].join('|');

const together = ([one, other]: readonly [string, string]) =>
  [`(${one})( \\w+){0,4} (${other})s?\\b`, `(${other})s?( \\w+){0,4} (${one})\\b`].join('|');

const SYMPTOM = new RegExp(` (${ALONE}|${PAIRS.map(together).join('|')})`);

/** "J’ai mal à la tête!" as " j ai mal a la tete .": accents are often left out, and a phrase ends with its mark. */
const plain = (message: string) =>
  ` ${message}`
    .toLowerCase()
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replaceAll('œ', 'oe')
    .replace(/['’](m|t)\b|-/g, '$1')
    .replace(/[.;!?\n]+|\b(but|mais)\b/g, ' . ')
    .replace(/[^a-z0-9.]+/g, ' ')
    // It has the name of a symptom, and measures the heart.
    .replace(/chest (strap|belt)/g, 'strap');

export const tellsOfSymptoms = (message: string): boolean => SYMPTOM.test(plain(message));
