import { either } from '../../base/language.ts';

/** A workout that ships with the app. `dur` is in seconds. */
export interface LibraryWorkout {
  name: string;
  /** Training-stress score: an hour at threshold is 100. */
  tss: number;
  /** Intensity factor: 1 is the power that can be held for an hour. */
  if: number;
  dur: number;
  /** The target in percent of the threshold power; 0 for none. */
  steps: [durationS: number, targetPercent: number][];
}

/**
 * The titles in both languages, and the steps: "4x(8m95 4m55)" means four times eight minutes at 95 % and four at 55 %.
 * Runs have no power targets, so they have their intensity in an extra column.
 */
const SESSIONS: readonly [english: string, french: string, steps: string, intensityOfRun?: number][] = [
  // Recovery.
  ['Coffee spin', 'Sortie café', '10m45 15m52 5m45'],
  ['Recovery spin with light legs', 'Récupération, jambes légères', '8m45 5x(3m58 3m50) 7m45'],
  ['Day after the race: one easy hour', 'Lendemain de course : une heure facile', '10m45 40m56 10m45'],

  // Endurance, the base for everything else.
  ['Leg opener before a big day', 'Déblocage avant le grand jour', '6m55 3m65 3x(1m95 2m55) 6m60'],
  ['Half an hour that still counts', 'Une demi-heure qui compte quand même', '5m55 20m72 5m60'],
  ['Endurance with six spin-ups', 'Endurance et six montées en cadence', '8m55 6x(1m82 4m66) 7m60'],
  ['Steady 50', '50 minutes régulières', '6m55 40m70 4m55'],
  ['Endurance hour', 'Une heure d’endurance', '8m55 46m70 6m55'],
  [
    'Endurance hour with five sprints',
    'Une heure d’endurance et cinq sprints',
    '10m58 5x(10s120 7m50s66) 10m58',
  ],
  ['Rising hour', 'Une heure crescendo', '10m58 15m66 15m71 12m76 8m55'],
  ['Easy run, one hour', 'Course facile, une heure', '60m0', 0.65],
  ['Big gear on the flat 4 × 6 min', 'Gros braquet sur le plat 4 × 6 min', '12m58 4x(6m80 4m60) 13m62'],
  ['Hilly endurance', 'Endurance vallonnée', '10m58 6x(4m82 5m62) 11m60'],
  ['Cadence ladder', 'Échelle de cadence', '10m55 3x(5m66 5m70 5m74 3m58) 11m60'],
  ['Endurance 75', 'Endurance, 75 minutes', '10m56 58m71 7m55'],
  ['Three tempo blocks', 'Trois passages en tempo', '12m58 3x(7m84 10m63) 12m60'],
  ['Endurance 80 with a lively end', 'Endurance, 80 minutes et fin animée', '10m56 50m68 3x(2m90 2m60) 8m55'],
  ['Endurance 90', 'Endurance, 90 minutes', '10m56 72m70 8m55'],
  ['Ninety minutes of rolling hills', '90 minutes vallonnées', '10m58 8x(3m85 5m63) 16m60'],
  ['Steady run, 90 minutes', 'Course régulière, 90 minutes', '90m0', 0.68],
  ['Two hours in the small hours', 'Deux heures au petit matin', '12m55 98m68 10m55'],
  ['Two hours with four climbs', 'Deux heures et quatre montées', '15m58 4x(8m84 14m62) 17m58'],
  ['Long run, two hours and a quarter', 'Course longue, deux heures et quart', '135m0', 0.66],
  ['Long ride with a strong last third', 'Sortie longue, dernier tiers appuyé', '15m56 75m66 40m77 10m55'],
  [
    'Long ride, long intervals in the middle',
    'Sortie longue, longs intervalles au milieu',
    '20m58 3x(15m84 10m60) 55m64',
  ],
  [
    'Three hours, eat every thirty minutes',
    'Trois heures, manger toutes les 30 minutes',
    '15m55 155m68 10m55',
  ],

  // Tempo: brisk, but you could repeat it two days later.
  ['Tempo lunch break', 'Pause déjeuner en tempo', '8m58 25m84 7m58'],
  ['Tempo 2 × 15 min', 'Tempo 2 × 15 min', '10m58 2x(15m86 4m55) 7m58'],
  ['Tempo 3 × 10 min', 'Tempo 3 × 10 min', '10m60 3x(10m87 3m58) 8m58'],
  [
    'Tempo bursts: 20 s in every 3 min',
    'Tempo et relances : 20 s toutes les 3 min',
    '10m60 12x(2m40s80 20s115) 8m55',
  ],
  ['Tempo hour', 'Une heure en tempo', '10m60 42m84 8m55'],
  ['Tempo 2 × 20 min', 'Tempo 2 × 20 min', '10m60 2x(20m86 5m55) 10m60'],
  ['Tempo staircase', 'Escalier en tempo', '10m60 3x(6m76 6m82 6m88 3m58) 6m55'],
  ['Headwind: 5 × 8 min', 'Vent de face : 5 × 8 min', '10m60 5x(8m87 3m58) 8m58'],
  ['Gran fondo rhythm', 'Rythme de cyclosportive', '12m60 3x(14m86 5m62) 8m58'],
  ['Tempo on tired legs', 'Tempo sur jambes fatiguées', '12m58 30m70 30m88 8m55'],
  ['Tempo 3 × 18 min', 'Tempo 3 × 18 min', '12m60 3x(18m86 5m58) 9m58'],
  ['Club ride simulation', 'Comme une sortie de club', '15m62 6x(5m90 3m95 6m64) 21m66'],
  ['Long tempo 3 × 25 min', 'Tempo long 3 × 25 min', '15m60 3x(25m86 6m58) 12m58'],

  // Hard: these need fresh legs, and an easy day afterwards.
  ['Short and sharp 8 × 1 min', 'Court et vif 8 × 1 min', '7m62 2m90 1m60 8x(1m118 1m55) 5m55'],
  ['Micro-bursts 30/30, two sets', '30/30, deux séries', '8m62 2m95 2m55 2x(13x(30s120 30s60) 3m60) 4m60'],
  [
    'Climber’s 40/20, three sets',
    '40/20 du grimpeur, trois séries',
    '10m62 2m92 2m55 3x(8x(40s118 20s55) 4m52) 5m55',
  ],
  ['Threshold 3 × 8 min', 'Seuil 3 × 8 min', '8m62 3m85 2m58 3x(8m102 3m55) 6m55'],
  ['High aerobic 5 × 3 min', 'PMA 5 × 3 min', '9m62 3m88 2m55 5x(3m117 3m55) 6m55'],
  ['High aerobic 5 × 4 min', 'PMA 5 × 4 min', '9m62 3m88 2m55 5x(4m113 3m55) 5m55'],
  ['Over and under 3 × 9 min', 'Autour du seuil 3 × 9 min', '9m62 3m88 2m55 3x(3x(2m95 1m108) 4m55) 6m55'],
  ['Sweet spot 3 × 12 min', 'Sweet spot 3 × 12 min', '9m62 2m85 1m60 3x(12m93 3m58) 6m55'],
  ['Threshold 4 × 8 min', 'Seuil 4 × 8 min', '9m62 3m88 2m55 4x(8m101 3m55) 6m55'],
  ['Sweet spot 2 × 20 min', 'Sweet spot 2 × 20 min', '9m62 2m85 1m60 2x(20m93 4m58) 6m55'],
  [
    'The classic: 2 × 20 min at threshold',
    'Le classique : 2 × 20 min au seuil',
    '10m62 3m88 2m55 2x(20m98 5m55) 6m55',
  ],
  [
    'Attack, then hold on: 4 × 10 min',
    'Attaquer puis tenir : 4 × 10 min',
    '10m62 3m88 2m55 4x(1m115 9m93 4m55) 6m55',
  ],
  [
    'Threshold ladder: 5, 10 and 15 min',
    'Échelle au seuil : 5, 10 et 15 min',
    '10m62 3m88 2m55 5m103 3m55 10m100 5m55 15m97 7m55',
  ],
  ['Sweet spot 4 × 12 min', 'Sweet spot 4 × 12 min', '10m62 2m85 1m60 4x(12m93 3m58) 7m55'],
  [
    'Time trial rehearsal',
    'Répétition de contre-la-montre',
    '12m62 3m90 3m55 40m97 5m55 3x(1m110 2m55) 8m55',
  ],
  [
    'Mountain stage: three passes',
    'Étape de montagne : trois cols',
    '15m62 3x(22m94 8m58) 5x(1m110 2m60) 10m55',
  ],
];

/** Every step's duration is a multiple of this. */
const TICK_S = 5;
const WINDOW_TICKS = 30 / TICK_S;

/** The shortest comes first. */
export const WORKOUT_LIBRARY: readonly LibraryWorkout[] = SESSIONS.map(
  ([english, french, notation, intensityOfRun]) => {
    const steps = stepsOf(notation);
    const dur = steps.reduce((total, [seconds]) => total + seconds, 0);
    const factor = Math.round((intensityOfRun ?? intensityOf(steps)) * 100) / 100;
    return {
      name: either(english, french),
      tss: Math.round((factor * factor * dur) / 36),
      if: factor,
      dur,
      steps,
    };
  },
).sort((a, b) => a.dur - b.dur);

function stepsOf(notation: string): LibraryWorkout['steps'] {
  const repeats = /(\d+)x\(([^()]*)\)/g;
  let flat = notation;
  while (flat.includes('(')) flat = flat.replace(repeats, (_, times, part) => `${part} `.repeat(times));
  return flat
    .trim()
    .split(/\s+/)
    .map((step) => {
      const [, minutes = 0, seconds = 0, percent] = /^(?:(\d+)m)?(?:(\d+)s)?(\d+)$/.exec(step)!;
      return [Number(minutes) * 60 + Number(seconds), Number(percent)];
    });
}

/**
 * Hard minutes cost more than they add to the average, so this averages the fourth power of the mean target over the
 * last 30 seconds.
 */
function intensityOf(steps: LibraryWorkout['steps']): number {
  const targets = steps.flatMap(([seconds, percent]) => Array<number>(seconds / TICK_S).fill(percent / 100));
  let windowSum = 0;
  let sum = 0;
  targets.forEach((target, at) => {
    windowSum += target - (targets[at - WINDOW_TICKS] ?? 0);
    sum += (windowSum / Math.min(WINDOW_TICKS, at + 1)) ** 4;
  });
  return (sum / targets.length) ** 0.25;
}
