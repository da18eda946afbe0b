/*
 * Narrows what the view configuration allows for a sport down to what the activity has data for:
 * colour modes, chart lines and zone summaries. Each function starts from the sport's configured
 * list and filters it, so the configured order is kept. Missing streams give empty lists.
 */
import { cadenceUnit, fmtClock, withUnit } from '../../base/figures.ts';
import type { ChartChannel } from '../charts/chartOptions.ts';
import { channelUseful } from '../figures/channels.ts';
import { isFoot } from '../figures/metrics.ts';
import { shareNumber } from '../figures/numberTexts.ts';
import { ActivityViewConfig } from '../figures/viewConfig.ts';
import type { ColourModeId, SportKey, ZoneKind } from '../figures/viewTypes.ts';
import { type ActivityZones, zoneBoundsText, zoneTimes } from '../figures/zones.ts';
import type { ActivityStreams } from '../streams/activityStreams.ts';

/** The ways to colour the track for which this activity has data. */
export function availableColourModes(
  sport: SportKey,
  streams: ActivityStreams | null,
  zones: ActivityZones,
): ColourModeId[] {
  // Without streams each of these is undefined, so no mode passes the filter below.
  const { hr, pw, v, alt, dist } = streams?.streams ?? {};
  const has: Record<ColourModeId, unknown> = {
    hrz: hr && zones.hr,
    pwz: pw && zones.power,
    pace: v,
    speed: v,
    slope: alt && dist,
  };
  return ActivityViewConfig.sports[sport].colour.filter((mode) => has[mode]);
}

/** The lines that are worth drawing. */
export function chartChannels(sport: SportKey, streams: ActivityStreams | null): ChartChannel[] {
  const { chart } = ActivityViewConfig.sports[sport];
  // Sports without a chart, and those whose chart shows pool lengths, have no lines to choose
  // from.
  if (!chart || !('channels' in chart)) return [];
  return chart.channels.flatMap((id) => {
    const channel = ActivityViewConfig.channels[id];
    if (!channel || !channelUseful(streams, channel.key)) return [];
    const unit = id === 'cad' ? cadenceUnit(isFoot(sport)) : channel.unit;
    return [{ ...channel, id, unit }];
  });
}

interface ZoneShare {
  /** Counted from 1. */
  zone: number;
  share: number;
  /** "Z2 12:30 · 24%" */
  text: string;
}

export interface ZoneSummary {
  kind: ZoneKind;
  /** The zones in which any time was spent. */
  zones: ZoneShare[];
  boundsText: string;
}

/**
 * Seconds in all zones together below which a summary is left out. It also keeps the total above 0
 * for the division into shares.
 */
const SHORTEST_S = 60;

export function zoneSummaries(
  sport: SportKey,
  streams: ActivityStreams | null,
  zones: ActivityZones,
): ZoneSummary[] {
  return ActivityViewConfig.sports[sport].zones.flatMap((kind) => {
    const [channel, unit] = kind === 'power' ? (['pw', 'W'] as const) : (['hr', 'bpm'] as const);
    const set = zones[kind];
    if (!set || !streams?.hist[channel]?.length) return [];
    const times = zoneTimes(streams, channel, set.bounds);
    const total = times.reduce((sum, seconds) => sum + seconds, 0);
    if (total < SHORTEST_S) return [];
    // With times of 0, 750 and 2375 s the total is 3125 s, so the second zone reads "Z2 12:30 ·
    // 24%".
    const shares = times.map((seconds, i) => ({
      zone: i + 1,
      share: seconds / total,
      text: `Z${i + 1} ${fmtClock(seconds)} · ${withUnit(shareNumber(seconds / total), '%')}`,
    }));
    // Empty zones are dropped only after numbering, so Z2 stays Z2 when no time was spent in Z1.
    return [{ kind, zones: shares.filter(({ share }) => share > 0), boundsText: zoneBoundsText(set, unit) }];
  });
}
