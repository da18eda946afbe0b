import type { Palette } from '../../app/theme.tsx';
import type { ChannelKey } from '../streams/activityStreams.ts';
import type { info, MetricDef, MetricKey } from './metricTable.ts';

export type SportKey =
  'run' | 'ride' | 'indoor_ride' | 'hike' | 'walk' | 'pool_swim' | 'open_swim' | 'sail' | 'gym' | 'other';

export type ZoneKind = 'power' | 'hr';

export type ColourModeId = 'hrz' | 'pwz' | 'pace' | 'speed' | 'slope';

export interface SportView {
  /** The watch maker's activity ids. */
  ids: number[];
  headline: MetricKey[];
  /** Headlines for single activity ids that need other figures. */
  headlineOf?: Record<number, MetricKey[]>;
  secondary: MetricKey[];
  /** Replaces `secondary` when advanced power figures are on. */
  advanced?: MetricKey[];
  more: MetricKey[];
  zones: ZoneKind[];
  chart: { channels: ChannelId[]; on: ChannelId[]; x: 'dist' | 'time' } | { kind: 'lengths' } | null;
  colour: ColourModeId[];
  planned_workout?: boolean;
}

export type ChannelId = 'hr' | 'pace' | 'pace100' | 'speed' | 'knots' | 'pw' | 'cad' | 'alt';

export interface ChannelDef {
  label: string;
  unit: string;
  key: ChannelKey;
  /** A role in the theme's palette. */
  color: keyof Palette;
  /** Metres per pace unit. The values remain speeds, and only the texts are paces. */
  pace?: number;
  /** Factor from the stream's unit to the shown one. */
  mul?: number;
  /** Shown values below this count as gaps. */
  min?: number;
  /** The smallest range of the axis. */
  min_span?: number;
}

export interface ColourModeDef {
  label: string;
  key: ChannelKey;
  fifths?: boolean;
  cuts_pct?: number[];
  downhill_pct?: number;
  window_m?: number;
}

/** What the activity screen shows for each sport. Plain data: the chart page gets it as JSON. */
export interface ViewConfig {
  version: number;
  metrics: Record<MetricKey, MetricDef>;
  info: Record<keyof typeof info, string>;
  /** When several match, the first one counts. */
  sports: Record<SportKey, SportView>;
  channels: Record<ChannelId, ChannelDef>;
  colour_modes: Record<ColourModeId, ColourModeDef>;
  palette: {
    zones_light: string[];
    zones_dark: string[];
    downhill_light: string;
    downhill_dark: string;
    casing_light: string;
    casing_dark: string;
  };
  compare_usual: {
    window_days: number;
    similar_ratio: [number, number];
    min_similar: number;
    min_pct: number;
    min_bpm: number;
  };
  swim: { rest_split_s: number };
  sentinels: number[];
}
