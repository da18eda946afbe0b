/*
 * Sorts the points of a recorded stream into numbered bands that colour the track, and works out
 * how much of the activity falls in each. colourBands takes the stream named in the mode's
 * settings and splits it by zone bounds, by fifths of the activity's own speeds, or by slope over
 * distance. The band number links the parts of the result: it indexes seconds and legend, and
 * label and bandColour take it. bandShares turns a finished result into percentages.
 */
import { paceText, wholeNumber, withUnit, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { ActivityStreams, Series } from '../streams/activityStreams.ts';
import { shareNumber, speedUnit } from './numberTexts.ts';
import type { ColourModeId, SportKey, ViewConfig } from './viewTypes.ts';
import { type ActivityZones, type ZoneSet, zoneOf, zoneTimes } from './zones.ts';

/** "z1" to "z7", or "down" for downhill. */
export type ZoneRole = string;

/**
 * i is the band number, kept with the entry because bandShares drops empty bands, after which an
 * entry's position no longer tells its band.
 */
interface BandLegend {
  i: number;
  name: string;
  colour: ZoneRole;
}

export interface ColourBands {
  /** The band of each stream point, null where the point has no colour. */
  bands: (number | null)[];
  /**
   * Seconds in each band, if the recording has times. Points can't be counted instead, because they cover different
   * lengths of time.
   */
  seconds?: number[];
  legend: BandLegend[];
  label(band: number): string;
  /** Only needed where the colours differ from the order of the bands. */
  colourOf?(band: number): ZoneRole;
}

export interface BandShare extends BandLegend {
  /** "<1" or a whole number of percent. */
  pct: string;
}

/** The colour of each point of the track; null when the activity lacks what the mode needs. */
export function colourBands(
  cfg: ViewConfig,
  mode: string,
  streams: ActivityStreams | null,
  zones: Partial<ActivityZones>,
  sport?: SportKey,
): ColourBands | null {
  const definition = cfg.colour_modes[mode as ColourModeId];
  const series = definition && streams?.streams[definition.key];
  if (!series) return null;
  switch (mode as ColourModeId) {
    case 'hrz':
      return zones.hr ? byZones(streams, 'hr', zones.hr) : null;
    case 'pwz':
      return zones.power ? byZones(streams, 'pw', zones.power) : null;
    case 'pace':
      return byFifths(series, PACE_NAMES);
    case 'speed':
      return byFifths(series, speedNames(speedUnit(sport === 'sail')));
    case 'slope': {
      const { cuts_pct = [], downhill_pct = 0, window_m = 0 } = definition;
      const distances = streams.streams.dist;
      return distances ? bySlope(series, distances, cuts_pct, downhill_pct, window_m) : null;
    }
  }
}

export const bandColour = (bands: ColourBands, band: number): ZoneRole =>
  bands.colourOf?.(band) ?? `z${band + 1}`;

/** The share of time in each band, or without times, the share of coloured points. */
export function bandShares({ bands, seconds, legend }: ColourBands): BandShare[] {
  // pointsIn leaves holes for bands without points. They add nothing to the total and their legend
  // entries are dropped, so with no coloured point the list is empty and nothing is divided by
  // zero.
  const sizes = seconds ?? pointsIn(bands);
  const total = sizes.reduce((sum, size = 0) => sum + size, 0);
  return legend.flatMap((entry) => {
    const size = sizes[entry.i];
    return size ? [{ ...entry, pct: shareNumber(size / total) }] : [];
  });
}

function pointsIn(bands: readonly (number | null)[]): number[] {
  const counts: number[] = [];
  for (const band of bands) if (band !== null) counts[band] = (counts[band] ?? 0) + 1;
  return counts;
}

function byZones(streams: ActivityStreams, channel: 'hr' | 'pw', { bounds, names }: ZoneSet): ColourBands {
  const legend = Array.from({ length: bounds.length + 1 }, (_, i) => ({
    i,
    name: names[i] ? `Z${i + 1} ${names[i]}` : `Z${i + 1}`,
    colour: `z${i + 1}`,
  }));
  // Without a histogram for the channel, seconds stays undefined and bandShares counts points
  // instead.
  return {
    bands: streams.streams[channel]!.map((value) => (value === null ? null : zoneOf(value, bounds))),
    seconds: streams.hist?.[channel]?.length ? zoneTimes(streams, channel, bounds) : undefined,
    legend,
    label: (band) => legend[band]?.name ?? '',
  };
}

type FifthNames = (cuts: readonly [number, number, number, number]) => string[];

const fifthLabel = (band: number): string | undefined =>
  [
    either('Slowest fifth of this activity', 'Cinquième le plus lent de cette activité'),
    either('Slow fifth of this activity', 'Cinquième lent de cette activité'),
    either('Middle fifth of this activity', 'Cinquième médian de cette activité'),
    either('Fast fifth of this activity', 'Cinquième rapide de cette activité'),
    either('Fastest fifth of this activity', 'Cinquième le plus rapide de cette activité'),
  ][band];
const MOVING_MPS = 0.5;

/** Fifths of the activity's own speeds. */
function byFifths(speeds: Series, namesOf: FifthNames): ColourBands | null {
  // filter makes a new array, so sorting doesn't disturb the stream, and it removes the nulls that
  // the assertions rule out.
  const moving = speeds.filter((speed) => speed !== null && speed > MOVING_MPS).sort((a, b) => a! - b!);
  if (moving.length < 5) return null;
  // Speeds of 1 to 6 give the cuts 2, 3, 4 and 5. A speed equal to a cut stays in the lower band,
  // so 1 and 2 are both band 0.
  const cut = (share: number) => moving[Math.floor(share * (moving.length - 1))]!;
  const cuts = [cut(0.2), cut(0.4), cut(0.6), cut(0.8)] as const;
  return {
    bands: speeds.map((speed) => (speed === null || speed <= MOVING_MPS ? null : zoneOf(speed, cuts))),
    legend: namesOf(cuts).map((name, i) => ({ i, name, colour: `z${i + 1}` })),
    label: (band) => fifthLabel(band) ?? '',
  };
}

/**
 * The cuts rise in speed, so the paces fall: 2 m/s is 8:20 per km, 5 m/s is 3:20.
 */
const PACE_NAMES: FifthNames = (cuts) => {
  const [a, b, c, d] = cuts.map((speed) => paceText(speed, 1000));
  const slowest = either(`slower than ${a} /km`, `plus lent que ${a} /km`);
  const fastest = either(`faster than ${d} /km`, `plus rapide que ${d} /km`);
  return [slowest, `${a}–${b}`, `${b}–${c}`, `${c}–${d}`, fastest];
};

const speedNames =
  ({ factor, unit }: ReturnType<typeof speedUnit>): FifthNames =>
  (cuts) => {
    const [a, b, c, d] = cuts.map((speed) => written(speed * factor, 1));
    const slowest = either(`under ${a} ${unit}`, `moins de ${a} ${unit}`);
    const fastest = either(`over ${d} ${unit}`, `plus de ${d} ${unit}`);
    return [slowest, `${a}–${b}`, `${b}–${c}`, `${c}–${d}`, fastest];
  };

function bySlope(
  altitudes: Series,
  distances: Series,
  cuts: number[],
  downhillPct: number,
  windowM: number,
): ColourBands {
  const [a, b, c, d] = cuts;
  const names = [
    either('Downhill', 'Descente'),
    either(`Flat, under ${a}%`, `Plat, moins de ${a} %`),
    withUnit(`${a}–${b}`, '%'),
    withUnit(`${b}–${c}`, '%'),
    withUnit(`${c}–${d}`, '%'),
    either(`Over ${d}%`, `Plus de ${d} %`),
  ];
  // Downhill takes band 0, so band 1 has colour z1. bandColour's default would be one too high,
  // hence colourOf.
  const legend = names.map((name, i) => ({ i, name, colour: i ? `z${i}` : 'down' }));

  const count = altitudes.length;
  // Mean gap between points in km; 0.02 stands in when the total distance is zero or missing, so
  // the next division stays finite.
  const spacingKm = (distances[count - 1] ?? 0) / count || 0.02;
  // Points to look at on each side, from 1 to 5: a 60 m window with points 20 m apart gives 3.
  const reach = Math.min(5, Math.max(1, wholeNumber(windowM / 1000 / spacingKm)));
  const bands = altitudes.map((_, i) => {
    const from = Math.max(0, i - reach);
    const to = Math.min(count - 1, i + reach);
    const slope = slopePct(altitudes, distances, from, to);
    if (slope === null) return null;
    // A slope equal to the downhill limit still counts as flat.
    return slope < downhillPct ? 0 : 1 + zoneOf(slope, cuts);
  });
  return {
    bands,
    legend,
    label: (band) => `${either('Slope', 'Pente')} ${legend[band]?.name.toLowerCase()}`,
    colourOf: (band) => legend[band]?.colour ?? 'z1',
  };
}

function slopePct(altitudes: Series, distances: Series, from: number, to: number): number | null {
  const [low, high] = [altitudes[from], altitudes[to]];
  const [start, end] = [distances[from], distances[to]];
  if (low == null || high == null || start == null || end == null) return null;
  // Distances are in km, altitudes in metres. Over less than 5 m a small altitude error would look
  // like a steep slope, and a standstill would divide by zero.
  const run = (end - start) * 1000;
  return run < 5 ? null : ((high - low) / run) * 100;
}
