/*
 * Turns the text of a workout into step records. `stepsIn` goes through the lines and remembers
 * which repeat is open, and `stepIn` splits a line at its first length: the words before it are
 * the name, and those after it are searched for a target and a cadence. What can't be read yields
 * null or an empty object, so odd text is skipped and doesn't fail.
 */
import type { Fields } from './athlete.ts';

/**
 * The steps that the training log finds in an event's description. A line that starts with "- " is a step. "4x"
 * starts a repeat, which ends at an empty line. Anything else is ignored.
 */
export function stepsIn(description: string): Fields[] {
  const steps: Fields[] = [];
  let open: Fields[] | null = null;
  let isAfterGap = true;
  for (const line of description.split('\n').map((text) => text.trim())) {
    // Words may precede the count, but no digits: "Main set 5x" gives 5, while "Set 2 4x" is no
    // repeat. It also counts only on the first line or after an empty one.
    const [, reps] = /^(?:\D*\s)?(\d+)x$/i.exec(line) ?? [];
    if (line === '') open = null;
    else if (reps && isAfterGap) {
      // The repeat and `open` share this array, so the steps pushed below land inside the repeat.
      open = [];
      steps.push({ text: line, reps: Number(reps), steps: open });
    } else if (line.startsWith('- ')) {
      const step = stepIn(line.slice(2));
      if (step) (open ?? steps).push(step);
    }
    isAfterGap = line === '';
  }
  return steps;
}

const METRES: Fields = { km: 1000, mtr: 1, mi: 1609.344 };

/** "m" means minutes, even in "400m". */
function lengthOf(word: string): Fields | null {
  const [, amount, unit] = /^([\d.]+)(km|mtr|mi)$/i.exec(word) ?? [];
  if (amount && unit) return { distance: Math.round(Number(amount) * METRES[unit.toLowerCase()]) };
  // All three parts are optional, so the lookahead is what keeps an empty word from matching.
  // "1h30m" gives 5400 seconds. A length of zero, such as "0m", counts as no length.
  const [, hours = 0, minutes = 0, seconds = 0] =
    /^(?=\d)(?:(\d+)h)?(?:(\d+)m)?(?:(\d+)s)?$/i.exec(word) ?? [];
  const duration = Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds);
  return duration ? { duration } : null;
}

function stepIn(line: string): Fields | null {
  const words = line.split(/\s+/);
  // For "Warm up 15m 55-70%" this finds "15m": the text is "Warm up", the duration 900 seconds,
  // and "55-70%" remains for the target.
  const at = words.findIndex((word) => lengthOf(word));
  if (at < 0) return null;
  // "ramp" is cut off because `targetIn` expects the target at the very start of the rest.
  const [, ramp, rest = ''] = /^(ramp )?(.*)$/i.exec(words.slice(at + 1).join(' ')) ?? [];
  return {
    text: words.slice(0, at).join(' '),
    ...lengthOf(words[at]!),
    ...targetIn(rest),
    ...cadenceIn(rest),
    ...(ramp && { ramp: true }),
    ...(/\bpress lap$/i.test(rest) && { until_lap_press: true }),
  };
}

const RANGE = String.raw`([\d:.]+)(?:-([\d:.]+))?`;
/**
 * The first match wins, so the bare forms must stay last: "95% LTHR" also fits the plain
 * percentage, and "Z3 HR" the plain zone, and both would become power targets.
 */
const KINDS: [pattern: string, target: string, units: string][] = [
  [`${RANGE}/km Pace`, 'pace', 'secs/km'],
  [`${RANGE}/100m Pace`, 'pace', 'secs/100m'],
  [`${RANGE}% Pace`, 'pace', '%pace'],
  [`Z${RANGE} Pace`, 'pace', 'pace_zone'],
  [`${RANGE}% LTHR`, 'hr', '%lthr'],
  [`${RANGE}% HR`, 'hr', '%hr'],
  [`Z${RANGE} HR`, 'hr', 'hr_zone'],
  [`${RANGE}%`, 'power', '%ftp'],
  [`${RANGE}w\\b`, 'power', 'w'],
  [`Z${RANGE}`, 'power', 'power_zone'],
];

/**
 * Each colon multiplies what came before by 60: "4:30" becomes 4 × 60 + 30 = 270. A text without a
 * colon is just its number.
 */
const secondsOrNumber = (text: string) => text.split(':').reduce((sum, part) => sum * 60 + Number(part), 0);

const amountOf = (from: string, to: string | undefined, units: string) =>
  to === undefined
    ? { value: secondsOrNumber(from), units }
    : { start: secondsOrNumber(from), end: secondsOrNumber(to), units };

function targetIn(text: string): Fields {
  for (const [pattern, target, units] of KINDS) {
    const [found, from, to] = new RegExp(`^${pattern}`, 'i').exec(text) ?? [];
    if (found && from) return { [target]: amountOf(from, to, units) };
  }
  return {};
}

function cadenceIn(text: string): Fields {
  // Not tied to the start, unlike a target, so it finds the 90 in "85-95% 90rpm".
  const [found, from, to] = new RegExp(`\\b${RANGE}rpm\\b`, 'i').exec(text) ?? [];
  return found && from ? { cadence: amountOf(from, to, 'rpm') } : {};
}
