import type { ZoneRole } from '../figures/colourBands.ts';
import type { PowerBlock } from '../figures/guidedWorkouts.ts';
import type { ChannelDef } from '../figures/viewTypes.ts';
import type { ActivityStreams, ChannelKey } from '../streams/activityStreams.ts';

export interface ChartChannel extends ChannelDef {
  id: string;
}

/** Theme colours as "#rrggbb". */
export type ChartColours = Record<
  | 'text'
  | 'muted'
  | 'border'
  | 'borderStrong'
  | 'card'
  | 'cardNested'
  | 'background'
  | 'primary'
  | 'hard'
  | 'warning'
  | 'secondary'
  | 'accent',
  string
>;

/** Colours by role: "z1" to "z7", "down", and "casing" for the outline of a coloured line. */
export type ZoneColours = Record<ZoneRole, string>;

export interface ChartLabels {
  altitude: string;
  fasterUp: string;
  plannedTarget: string;
  avg: string;
  max: string;
  best: string;
  top: string;
  target: string;
  colour: string;
  stripHint: string;
  median: string;
}

/** The chart's colour mode, with a band for each stream point. */
export interface ChartRibbon {
  /** The stream that is coloured. */
  key: ChannelKey;
  bands: (number | null)[];
  colourOf(band: number): ZoneRole;
  label(band: number): string;
}

export interface PlannedTarget {
  name: string;
  blocks: PowerBlock[];
}

export interface ChartOptions {
  st: ActivityStreams | null;
  /** The x value of each stream point, in km or in seconds since the first one; NaN where it has none. */
  xv: number[];
  /** First and last visible point. */
  i0: number;
  i1: number;
  channels: ChartChannel[];
  /** The main line. */
  focus: ChartChannel | null;
  ribbon: ChartRibbon | null;
  target: PlannedTarget | null;
  isDist: boolean;
  colors: ChartColours;
  zone: ZoneColours;
  labels: ChartLabels;
}

export interface ChannelPlace {
  lo: number;
  hi: number;
  top: number;
  bot: number;
}

export interface LegendHit {
  x: number;
  y: number;
  w: number;
  h: number;
  id: string;
}

/** The positions on a drawn plot that the cursor and the pointers need. */
export interface PlotGeometry {
  L: number;
  R: number;
  W: number;
  /** Top and bottom of the plot area. */
  TB: number;
  PB: number;
  x0: number;
  x1: number;
  i0: number;
  i1: number;
  /** By channel id. Only channels that were drawn have one. */
  scales: Record<string, ChannelPlace>;
  legendHits: LegendHit[];
  /** The pixel column of an x value. */
  X(value: number): number;
}
