import type { Fields } from './athlete.ts';

/** Converts an event's targets to watts, beats a minute and metres a second, as the training log does on request. */
export function resolved(event: Fields, sportSettings: readonly Fields[]): Fields {
  const athlete = sportSettings.find(({ types }) => types.includes(event.type)) ?? {};
  const inOwnUnits = (steps: Fields[]): Fields[] =>
    steps.map((step) => {
      const next = { ...step };
      for (const kind of ['power', 'hr', 'pace'] as const) {
        const target = step[kind] && absolute(step[kind], scales(kind, athlete), event.indoor);
        if (target) next[`_${kind}`] = target;
      }
      if (step.steps) next.steps = inOwnUnits(step.steps);
      return next;
    });
  const { workout_doc: doc } = event;
  return doc ? { ...event, workout_doc: { ...doc, steps: inOwnUnits(doc.steps) } } : event;
}

interface Scale {
  /** Converts an amount in this unit. */
  of(amount: number): number;
  /** The upper limits of the zones, in units that `of` accepts. */
  zones?: number[];
}

function scales(kind: 'power' | 'hr' | 'pace', athlete: Fields): Record<string, Scale | false> {
  const share = (whole: number) => whole > 0 && { of: (percent: number) => (percent / 100) * whole };
  const zoned = (scale: Scale | false, zones: number[] | null) =>
    scale && zones !== null && { ...scale, zones };
  const asItIs = { of: (amount: number) => amount };
  const {
    ftp,
    lthr,
    max_hr,
    hr_zones = null,
    power_zones = null,
    threshold_pace,
    pace_zones = null,
  } = athlete;
  if (kind === 'power') return { w: asItIs, '%ftp': share(ftp), power_zone: zoned(share(ftp), power_zones) };
  if (kind === 'hr') {
    return { bpm: asItIs, '%hr': share(max_hr), '%lthr': share(lthr), hr_zone: zoned(asItIs, hr_zones) };
  }
  return {
    'secs/km': { of: (seconds) => 1000 / seconds },
    'secs/100m': { of: (seconds) => 100 / seconds },
    '%pace': share(threshold_pace),
    pace_zone: zoned(share(threshold_pace), pace_zones),
  };
}

/** Outdoors, a single value becomes a range that reaches this far to either side, as a share of the value. */
const REACH = 0.05;

function absolute({ value, start, end, units }: Fields, all: ReturnType<typeof scales>, isIndoor?: boolean) {
  const scale = all[units];
  if (!scale) return null;
  const { of, zones } = scale;
  if (zones) {
    const [first, last = first] = start === undefined ? [value] : [start, end];
    return range(of(zones[first - 2] ?? 0), of(zones[Math.min(last, zones.length) - 1]!));
  }
  if (start !== undefined) return range(of(start), of(end));
  const exact = of(value);
  return isIndoor ? { value: exact } : { value: exact, start: exact * (1 - REACH), end: exact * (1 + REACH) };
}

const range = (start: number, end: number) => ({ value: (start + end) / 2, start, end });
