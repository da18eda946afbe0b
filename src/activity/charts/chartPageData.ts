import type { SportKey, ViewConfig } from '../figures/viewTypes.ts';
import type { ActivityZones } from '../figures/zones.ts';
import type { ActivityStreams } from '../streams/activityStreams.ts';
import type { ChartChannel, ChartColours, ChartLabels, PlannedTarget, ZoneColours } from './chartOptions.ts';
import type { SwimColourMode, SwimYMode } from './drawSwim.ts';
import type { Zoom } from './pointing.ts';

/** What the chart page shows. The app can send any part of it. */
export interface ChartPageData {
  mode: 'overlay' | 'swim';
  st: ActivityStreams | null;
  channels: ChartChannel[];
  focusId: string;
  isDist: boolean;
  zoom: Zoom;
  /** The stream point under the finger, or the bar in swim mode; -1 for none. */
  hover: number;
  colourMode: string;
  cfg: ViewConfig | null;
  zones: ActivityZones | null;
  sport: SportKey | '';
  target: PlannedTarget | null;
  colors: ChartColours;
  zone: ZoneColours;
  labels: ChartLabels;
  swim: { yMode: SwimYMode; colourMode: SwimColourMode; showHr: boolean };
  plotH: number;
  /** A description of the chart for screen readers. */
  words: string;
}

/** The page's functions, as `window.ChartPage`. */
export interface ChartPageCalls {
  setData(data: Partial<ChartPageData>): void;
  setState(changes: Partial<ChartPageData>): void;
}
