import { either } from '../../base/language.ts';

export type ReadinessLight = 'green' | 'tempered' | 'yellow' | 'red';

/** How ready the body is for training today. */
export interface Readiness {
  fitness: number;
  fatigue: number;
  freshness: number;
  /** How much fitness has risen within a week recently. */
  rampPerWeek: number;
  light: ReadinessLight;
  /** What the light means. */
  sentence: string;
  /** Whether the figures were computed by intervals.icu or on the phone. */
  basis: 'intervals' | 'local';
  /** The last day with figures from intervals.icu. Later days are computed on the phone. */
  reportedUntil?: string;
  /**
   * For figures computed on the phone: how many activities counted by heart rate, and how many by duration and sport.
   */
  hrMoves?: number;
  durationMoves?: number;
}

/** When fitness climbs faster than this within a week, some care is needed, however fresh the legs are. */
const FAST_RAMP = 7;

export function lightFor(freshness: number, rampPerWeek: number): ReadinessLight {
  if (freshness > -10) return rampPerWeek > FAST_RAMP ? 'tempered' : 'green';
  return freshness > -25 ? 'yellow' : 'red';
}

const SENTENCES: Record<ReadinessLight | 'rusty', string> = {
  green: either(
    'You’re fresh today, and fully rested. A good day for something hard if you have it planned.',
    'Les jambes sont fraîches et bien reposées. Bonne journée pour une séance dure si elle est prévue.',
  ),
  tempered: either(
    'You’re fresh, but your fitness has climbed fast lately. A good day to train: ease into the hard part rather than going in cold.',
    'Les jambes sont fraîches, mais votre condition physique a vite monté ces derniers temps. Bonne journée pour s’entraîner : entrez progressivement dans la partie dure.',
  ),
  yellow: either(
    'You’re carrying some fatigue. Nothing alarming: see how the legs feel, and do less if today’s plan feels heavy.',
    'Un peu de fatigue se fait sentir. Rien d’alarmant : écoutez vos jambes et allégez si la séance du jour vous pèse.',
  ),
  red: either(
    'You’re deeply tired right now. Rest today, or do something gentle.',
    'La fatigue est profonde en ce moment. Aujourd’hui, plutôt du repos ou une séance douce.',
  ),
  rusty: either(
    'You’re rested, but you haven’t trained much lately. Start with something short and easy.',
    'Les jambes sont reposées, mais il y a eu peu d’entraînement ces derniers temps. Commencez par une séance courte et facile.',
  ),
};

type Load = Omit<Readiness, 'light' | 'sentence'>;

/** The fitness that comes from two hours of walking a day, or two one-hour rides a week. */
const LITTLE_FITNESS = 18;
/** Two weeks without training bring fatigue down to this share of fitness. */
const LONG_REST = 0.2;

export function readinessOf(load: Load): Readiness {
  const light = lightFor(load.freshness, load.rampPerWeek);
  // Legs that have done nothing lately are fresh, but not ready for anything hard.
  const isOutOfTraining = load.fitness < LITTLE_FITNESS || load.fatigue < LONG_REST * load.fitness;
  if (load.freshness > -10 && isOutOfTraining)
    return { ...load, light: 'tempered', sentence: SENTENCES.rusty };
  return { ...load, light, sentence: SENTENCES[light] };
}
