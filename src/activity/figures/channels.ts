import { climbedAlong, RECORDED } from '../../base/climbing.ts';
import { fmtClock, paceText, plainNumber, wholeNumber, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { extremes, mean } from '../../base/lists.ts';
import type { ActivityStreams, ChannelKey, Series, StreamTable } from '../streams/activityStreams.ts';
import { movingSeconds } from '../streams/pauses.ts';
import type { ChannelDef, SportView, ViewConfig } from './viewTypes.ts';

export interface ChannelScale {
  /** The shown values, null in gaps. Paces are limited to the range. */
  vals: Series;
  lo: number;
  hi: number;
  ticks: [value: number, label: string][];
}

/** Round values from `low` to `high`, which make about `count` intervals. */
export function niceTicks(low: number, high: number, count = 3): number[] {
  const rawStep = (high - low || 1) / count;
  const magnitude = 10 ** Math.floor(Math.log10(rawStep));
  const factor = [1, 2, 2.5, 5, 10].find((step) => step * magnitude >= rawStep) ?? 10;
  const step = factor * magnitude;
  const ticks: number[] = [];
  for (let i = Math.ceil(low / step); i * step <= high + 1e-9; i++) ticks.push(Number((i * step).toFixed(6)));
  return ticks;
}

/** The rules by which a channel's raw values become shown ones. */
type ValueRules = Pick<ChannelDef, 'pace' | 'mul' | 'min' | 'min_span'>;

/** A raw value as it is shown; null in a gap and below the channel's minimum. */
export function shownValue(channel: ValueRules, raw: number | null | undefined): number | null {
  if (raw === null || raw === undefined) return null;
  const value = raw * (channel.mul ?? 1);
  return channel.min !== undefined && value < channel.min ? null : value;
}

export function channelScale(channel: ValueRules, raw: Series): ChannelScale | null {
  const vals = raw.map((value) => shownValue(channel, value));
  return channel.pace ? paceScale(channel.pace, vals) : plainScale(channel, vals);
}

const PACES_100M = [60, 90, 120, 150, 180, 210, 240, 300];
const PACES_KM = [180, 240, 300, 360, 420, 480, 540, 600, 720, 840, 900, 1080, 1200, 1500, 1800];

/** The slowest and fastest speed while moving, in m/s, without the few most extreme points. */
export function usualSpeeds(speeds: Series): [slow: number, fast: number] | null {
  const moving = speeds.filter((speed) => speed !== null && speed > 0.3).sort((a, b) => a! - b!);
  const at = (share: number) => moving[Math.floor(share * (moving.length - 1))]!;
  return moving.length ? [at(0.03), at(0.995)] : null;
}

/** Drawn as speed, so that a faster pace is higher. */
function paceScale(metresPerUnit: number, vals: Series): ChannelScale | null {
  const usual = usualSpeeds(vals);
  if (!usual) return null;
  const lo = Math.max(0.3, usual[0] * 0.9);
  const hi = usual[1] * 1.05;
  const all = (metresPerUnit === 100 ? PACES_100M : PACES_KM)
    .map((seconds): [number, string] => [metresPerUnit / seconds, fmtClock(seconds)])
    .filter(([speed]) => speed >= lo && speed <= hi);
  const ticks = all.length > 4 ? all.filter((_, i) => i % 2 === 0) : all;
  const within = (value: number | null) => (value === null ? null : Math.min(hi, Math.max(lo, value)));
  return { vals: vals.map(within), lo, hi, ticks };
}

function plainScale({ min_span = 0 }: ValueRules, vals: Series): ChannelScale | null {
  const range = extremes(vals);
  if (!range) return null;
  let [lo, hi] = range;
  if (hi - lo < min_span) {
    const middle = (lo + hi) / 2;
    lo = middle - min_span / 2;
    hi = middle + min_span / 2;
  }
  const margin = (hi - lo) * 0.08 || 1;
  lo -= margin;
  hi += margin;
  if (lo < 0 && range[0] >= 0) lo = 0;
  return { vals, lo, hi, ticks: niceTicks(lo, hi).map((value) => [value, plainNumber(value)]) };
}

/** Null in a gap, and for a pace at a standstill. */
export function channelValueText(channel: ValueRules, raw: number | null | undefined): string | null {
  if (raw === null || raw === undefined) return null;
  if (channel.pace) return paceText(raw, channel.pace);
  return valueText(channel, raw * (channel.mul ?? 1));
}

const valueText = (channel: ValueRules, shown: number): string =>
  channel.mul ? written(shown, 1) : written(shown);

/** False for a line that never changes, which isn't worth drawing. */
export function channelUseful(streams: ActivityStreams | null, key: ChannelKey): boolean {
  const series = streams?.streams[key]?.filter(Number.isFinite) ?? [];
  return series.some((value) => value !== series[0]);
}

export function defaultChannelsOn(
  cfg: ViewConfig,
  view: SportView,
  streams: ActivityStreams | null,
): Record<string, boolean> {
  if (!view.chart || !('channels' in view.chart)) return {};
  const { channels, on } = view.chart;
  const available = channels.filter((id) => cfg.channels[id] && channelUseful(streams, cfg.channels[id].key));
  const wanted = available.filter((id) => on.includes(id));
  const chosen = wanted.length ? wanted : available.slice(0, 2);
  return Object.fromEntries(channels.map((id) => [id, chosen.includes(id)]));
}

/** A line about the points from `first` to `last`: "1.25 km · 7:30 · pace 6:00 /km · climb +9 m". */
export function sectionSummary(
  streams: ActivityStreams,
  channels: readonly ChannelDef[],
  first: number,
  last: number,
): string {
  const { dist } = streams.streams;
  const seconds = movingSeconds(streams, first, last);
  const [from, to] = [dist?.[first], dist?.[last]];
  const km = from == null || to == null ? null : to - from;

  const speed = km && seconds ? (km * 1000) / seconds : null;

  const parts: (string | null)[] = [km === null ? null : `${written(km, 2)} km`, fmtClock(seconds)];
  for (const channel of channels) {
    if (channel.pace) parts.push(pacePart(channel.pace, channel.unit, speed));
    else if (channel.key === 'alt') parts.push(climbPart(streams.streams, first, last));
    // Devices that record only changes have more samples where they were slow, so the mean of the samples would be
    // too low.
    else if (channel.key === 'v' && speed) parts.push(meanPart(channel, [speed], 0, 0));
    else parts.push(meanPart(channel, streams.streams[channel.key], first, last));
  }
  if (!channels.some((channel) => channel.key === 'alt')) parts.push(climbPart(streams.streams, first, last));
  return parts.filter(Boolean).join(' · ');
}

function pacePart(metresPerUnit: number, unit: string, speed: number | null): string | null {
  const pace = paceText(speed, metresPerUnit);
  return pace && either(`pace ${pace} ${unit}`, `allure ${pace} ${unit}`);
}

function climbPart({ t, alt }: StreamTable, first: number, last: number): string | null {
  if (!alt) return null;
  const along = Float64Array.from(t.slice(first, last + 1));
  const { up } = climbedAlong(alt.slice(first, last + 1), along, [], RECORDED);
  const gain = wholeNumber(up.at(-1) ?? 0);
  return either(`climb +${gain} m`, `montée +${gain} m`);
}

function meanPart(
  channel: ChannelDef,
  series: Series | undefined,
  first: number,
  last: number,
): string | null {
  const average = mean((series ?? []).slice(first, last + 1).map((value) => shownValue(channel, value)));
  if (average === null) return null;
  const text = `${channel.label.toLowerCase()} ${valueText(channel, average)}`;
  return channel.unit ? `${text} ${channel.unit}` : text;
}

/**
 * The first and last index of the longest run of true flags. Up to `gap` false flags in a row may be inside it. A
 * single flag doesn't count as a run.
 */
export function longestRun(flags: readonly boolean[], gap: number): [first: number, last: number] | null {
  let best: [number, number] | null = null;
  let open: [number, number] | null = null;
  const close = () => {
    if (open && open[1] - open[0] > (best ? best[1] - best[0] : 0)) best = open;
    open = null;
  };
  flags.forEach((flag, i) => {
    if (flag) open = [open ? open[0] : i, i];
    else if (open && i - open[1] > gap) close();
  });
  close();
  return best;
}
