/*
 * Writes the one-sentence note that sets an activity against earlier ones of its sport.
 * compareUsual looks first for the longest distance of the calendar year, then compares power,
 * speed and heart rate with the median of recent activities of similar length; the first finding
 * wins, and null means that there is nothing to report. Its two inner functions share the list of
 * similar activities and the sentence's ending, so they can run only after both are set.
 * swimBenchmark works apart from this, on two distances.
 */
import { DAY_MS } from '../../base/calendarDays.ts';
import { wholeNumber, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { median } from '../../base/lists.ts';
import { type ActivityFacts, isFoot, sportKey } from './metrics.ts';
import { formatValue } from './numberTexts.ts';
import type { SportKey, ViewConfig } from './viewTypes.ts';

export interface ComparisonNote {
  text: string;
  /** "up": stronger, faster, or easier on the heart than usual. */
  tone: 'best' | 'up' | 'down';
}

/** Singular and plural. */
type Nouns = [one: string, more: string];

const ride = (): Nouns => [either('ride', 'sortie à vélo'), either('rides', 'sorties à vélo')];
/**
 * Functions, so that either chooses the language at each use and not when the module loads.
 */
const NOUNS: Partial<Record<SportKey, () => Nouns>> = {
  ride,
  indoor_ride: ride,
  run: () => [either('run', 'course à pied'), either('runs', 'courses à pied')],
  hike: () => [either('hike', 'randonnée'), either('hikes', 'randonnées')],
  walk: () => [either('walk', 'marche'), either('walks', 'marches')],
};
const nounsOf = (sport: SportKey): Nouns =>
  NOUNS[sport]?.() ?? [either('activity', 'activité'), either('activities', 'activités')];

/**
 * Compares an activity with earlier ones of its sport: it is a record for the year, or better or worse than usual.
 */
export function compareUsual(
  cfg: ViewConfig,
  sport: SportKey,
  current: ActivityFacts,
  others: readonly ActivityFacts[],
): ComparisonNote | null {
  const limits = cfg.compare_usual;
  const start = startOf(current);
  if (!start) return null;
  const byTime = sport === 'indoor_ride' || sport === 'gym';
  const lengthOf = (facts: ActivityFacts) => (byTime ? facts.duration_s : facts.dist_m) ?? 0;
  const length = lengthOf(current);
  // Also turns away NaN, which a test for <= 0 would let through.
  if (!(length > 0)) return null;

  // Activities without a valid date have start 0 and pass here; the year and the time window below
  // leave them out.
  const earlier = others.filter(
    (other) => other !== current && sportKey(cfg, other.sport_id) === sport && startOf(other) < start,
  );
  const record = byTime ? null : yearRecord(sport, current, earlier, limits.min_similar);
  if (record) return record;

  // With ratios of 0.75 and 1.25, a 50 km ride would be compared with rides of 37.5 to 62.5 km.
  const [shortest, longest] = limits.similar_ratio.map((ratio) => length * ratio) as [number, number];
  const similar = earlier.filter(
    (other) =>
      start - startOf(other) <= limits.window_days * DAY_MS &&
      lengthOf(other) >= shortest &&
      lengthOf(other) <= longest,
  );
  if (similar.length < limits.min_similar) return null;

  const range = `${wholeNumber(shortest / 1000)}–${wholeNumber(longest / 1000)} km`;
  const span = byTime
    ? either('of similar length', 'de durée semblable')
    : either(`of ${range}`, `de ${range}`);
  const usualNoun =
    sport === 'indoor_ride' ? either('indoor rides', 'activités sur home trainer') : nounsOf(sport)[1];
  const tail = either(
    ` on your ${similar.length} ${usualNoun} ${span} in the last year.`,
    ` sur vos ${similar.length} ${usualNoun} ${span} de l’année écoulée.`,
  );
  // The order decides: once power differs enough from usual, speed and heart rate aren't looked
  // at.
  return (
    compareShare(
      'avg_power',
      [either('Stronger', 'Plus fort'), either('Easier', 'Plus tranquille')],
      (watts) => `${wholeNumber(watts)} W`,
    ) ??
    compareShare('avg_speed', [either('Faster', 'Plus rapide'), either('Slower', 'Plus lent')], (speed) =>
      speedText(sport, speed),
    ) ??
    compareHeartRate()
  );

  function compareShare(
    key: 'avg_power' | 'avg_speed',
    [above, below]: [string, string],
    text: (value: number) => string,
  ): ComparisonNote | null {
    const now = current[key];
    const usual = median(similar.map((other) => other[key]));
    // Zero counts as missing, which also keeps the division below from failing.
    if (!now || !usual) return null;
    // 8 m/s against a usual 7.5 is 6.7% more.
    const percent = ((now - usual) / usual) * 100;
    if (Math.abs(percent) < limits.min_pct) return null;
    return {
      text: `${percent > 0 ? above : below}${thanUsual(text(now), text(usual))}${tail}`,
      tone: percent > 0 ? 'up' : 'down',
    };
  }

  // The threshold is in beats, not percent, and the direction is reversed: a lower rate than usual
  // gets the tone "up".
  function compareHeartRate(): ComparisonNote | null {
    const now = current.avg_hr;
    const usual = median(similar.map((other) => other.avg_hr));
    if (!now || !usual || Math.abs(now - usual) < limits.min_bpm) return null;
    const easier = now < usual;
    const rates = thanUsual(
      either(`heart rate ${wholeNumber(now)} bpm`, `fréquence cardiaque ${wholeNumber(now)} bpm`),
      String(wholeNumber(usual)),
    );
    return {
      text: `${easier ? either('Easier', 'Plus facile') : either('Harder', 'Plus dur')}${rates}${tail}`,
      tone: easier ? 'up' : 'down',
    };
  }
}

/**
 * Starts with a space because it follows directly on words such as "Faster".
 */
const thanUsual = (now: string, usual: string): string =>
  either(` than usual: ${now}, against ${usual}`, ` que d’habitude : ${now}, contre ${usual}`);

/** 0 when the start isn't a valid date. */
const startOf = (facts: ActivityFacts): number => Date.parse(facts.start ?? '') || 0;

function yearRecord(
  sport: SportKey,
  current: ActivityFacts,
  earlier: readonly ActivityFacts[],
  fewest: number,
): ComparisonNote | null {
  // getFullYear uses local time, so a ride on New Year's morning belongs to the new year even
  // where UTC is still in the old one.
  const yearOf = (facts: ActivityFacts) => new Date(startOf(facts)).getFullYear();
  const year = yearOf(current);
  const thisYear = earlier.filter((other) => yearOf(other) === year);
  if (thisYear.length < fewest) return null;
  // A missing value counts as 0, and a tie isn't a record.
  const beatsAll = (key: 'dist_m' | 'ascent_m') =>
    thisYear.every((other) => (other[key] ?? 0) < (current[key] ?? 0));
  if (!beatsAll('dist_m')) return null;
  const [noun, plural] = nounsOf(sport);
  const climb = beatsAll('ascent_m') ? either(' and biggest climb', ' et votre plus gros dénivelé') : '';
  // The current activity isn't in thisYear, so 1 is added.
  const count = `${thisYear.length + 1} ${plural}`;
  const text = either(
    `Your longest ${noun}${climb} of ${year} so far (${count}).`,
    `Votre plus longue ${noun}${climb} de ${year} jusqu’ici (${count}).`,
  );
  return { text, tone: 'best' };
}

function speedText(sport: SportKey, speed: number): string {
  const { value, unit } = formatValue(isFoot(sport) ? 'pace_km' : 'speed', speed, {
    sail: sport === 'sail',
  })!;
  return `${value} ${unit}`;
}

/** Compares a swim's longest distance without a rest with the best earlier one, if that is known. */
export function swimBenchmark(now: number, best: number | null): ComparisonNote {
  // The 0 for an unknown best is never shown, since both texts with bestM need best to be set.
  const [nowM, bestM] = [`${written(now)} m`, `${written(best ?? 0)} m`];
  if (best && now > best) {
    const text = either(
      `New longest non-stop swim: ${nowM} (before: ${bestM}).`,
      `Nouvelle plus longue nage sans arrêt : ${nowM} (avant : ${bestM}).`,
    );
    return { text, tone: 'best' };
  }
  // An equal or shorter swim ends up here and still gets the tone "up".
  const before = best
    ? either(` Your best so far is ${bestM}.`, ` Votre record jusqu’ici est de ${bestM}.`)
    : '';
  const text = either(`Longest non-stop swim: ${nowM}.`, `Plus longue nage sans arrêt : ${nowM}.`);
  return { text: text + before, tone: 'up' };
}
