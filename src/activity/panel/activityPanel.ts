import { messageOf } from '../../app/errors.ts';
import type { ShownActivity } from '../../app/routes.ts';
import { localDate } from '../../base/calendarDays.ts';
import { toDate } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { createStore, type Store } from '../../base/store.ts';
import type { GpxMetadata } from '../../library/formats/activityGpx.ts';
import { phone } from '../../phone/phone.ts';
import type { PlannedTarget } from '../charts/chartOptions.ts';
import type { ChartPageData } from '../charts/chartPageData.ts';
import type { Zoom } from '../charts/pointing.ts';
import { defaultChannelsOn } from '../figures/channels.ts';
import type { ComparisonNote } from '../figures/comparison.ts';
import { workoutBlocks } from '../figures/guidedWorkouts.ts';
import { ftpFrom } from '../figures/metrics.ts';
import { ActivityViewConfig } from '../figures/viewConfig.ts';
import type { ColourModeId, ZoneKind } from '../figures/viewTypes.ts';
import { zonesFor } from '../figures/zones.ts';
import type { ActivityStreams, StreamsLap } from '../streams/activityStreams.ts';
import { getPlanned, getStreams, getZoneGroups, type ZoneGroup } from '../streams/streamsSource.ts';
import { sportOf, withShownFigures } from './activityFacts.ts';
import { advancedPower } from './advancedPower.ts';
import { comparisonLine } from './comparisonLine.ts';
import { type MapBounds, type MapHooks, type Positions, positionsOf, stretchOf } from './mapHooks.ts';
import { availableColourModes, chartChannels } from './panelChoices.ts';
import { lapWindow, windowInView, zoomedBy } from './zoomWindows.ts';

export type PanelTab = 'overview' | 'charts' | 'laps';

export interface PanelState {
  /** Null while loading, and for an activity without a FIT file. */
  streams: ActivityStreams | null;
  loading: boolean;
  error: string;
  zoneGroups: ZoneGroup[];
  /** Whether advanced power figures are on. */
  advanced: boolean;
  comparison: ComparisonNote | null;
  tab: PanelTab;
  /** The zones that the user chose; "" shows the first ones. */
  zoneKind: ZoneKind | '';
  channelsOn: Record<string, boolean>;
  /** The channel id of the chart's main line. With "", the colours decide. */
  focus: string;
  byDistance: boolean;
  colourMode: ColourModeId | '';
  target: PlannedTarget | null;
  swim: ChartPageData['swim'];
  chartHeight: number;
}

export interface ActivityPanelStore extends Store<PanelState> {
  /** The visible range of the chart. It has its own store because it changes with each movement of two fingers. */
  stretch: Pick<Store<{ zoom: Zoom }>, 'get' | 'subscribe'>;
  chooseTab(tab: PanelTab): void;
  toggleChannel(id: string): void;
  chooseColourMode(mode: ColourModeId | ''): void;
  zoomBy(factor: number): void;
  showAll(): void;
  /** Shows the lap, or the whole activity if this lap is already shown. */
  showLap(lap: StreamsLap): void;
  /** Moves the chart after the user has moved the map. */
  followMap(view: MapBounds): void;
  chartZoomed(zoom: Zoom): void;
  chartHovered(point: number): void;
  /** After this, the results of running work are ignored. */
  close(): void;
}

/**
 * The map follows once the fingers have been still for this long. Moving it along with them would slow down the
 * chart.
 */
const FINGERS_REST_MS = 120;

/** When the chart has moved the map, the map reports that within this time. */
const MAP_SETTLES_MS = 600;

/** The figures of one activity, and the user's choices for showing them. */
export function createActivityPanel(
  activity: ShownActivity,
  meta: () => GpxMetadata | null,
  map: Pick<MapHooks, 'onHover' | 'onStretch'> | null,
): ActivityPanelStore {
  const store = createStore<PanelState>({
    streams: null,
    loading: true,
    error: '',
    zoneGroups: [],
    advanced: false,
    comparison: null,
    tab: 'overview',
    zoneKind: '',
    channelsOn: {},
    focus: '',
    byDistance: true,
    colourMode: '',
    target: null,
    swim: { yMode: 'len', colourMode: 'stroke', showHr: false },
    chartHeight: 360,
  });
  const stretch = createStore<{ zoom: Zoom }>({ zoom: null });
  let isOpen = true;
  let positions: Positions = [];
  let hover = -1;
  let lastChartZoom = Number.NEGATIVE_INFINITY;
  let stopWaiting = () => {};

  const set = (changes: Partial<PanelState>) => {
    if (isOpen) store.set(changes);
  };

  function showStretch(zoom: Zoom): void {
    stopWaiting();
    map?.onStretch(stretchOf(positions, zoom));
  }

  function markOnMap(point: number): void {
    hover = point;
    const position = positions[point];
    map?.onHover(position ? { lat: position[0], lon: position[1] } : null);
  }

  function zoomChart(zoom: Zoom): void {
    lastChartZoom = phone().clock.now();
    stretch.set({ zoom });
  }

  function zoomTo(zoom: Zoom): void {
    zoomChart(zoom);
    showStretch(zoom);
  }

  /** Chooses the first way to colour the track that this activity allows. */
  function resetColours(): void {
    const { streams, zoneGroups } = store.get();
    const sport = sportOf(activity, streams);
    set({ colourMode: availableColourModes(sport, streams, zonesFor(zoneGroups, sport))[0] ?? '' });
  }

  async function loadTarget(): Promise<void> {
    const { streams, zoneGroups } = store.get();
    const view = ActivityViewConfig.sports[sportOf(activity, streams)];
    if (!view.planned_workout || !streams?.streams.pw) return;
    const workouts = await getPlanned(localDate(toDate(activity.date).getTime()));
    const workout = workouts.find(({ type }) => type === 'Ride' || type === 'VirtualRide') ?? workouts[0];
    // If new zones have arrived meanwhile, they start another request.
    if (!workout || store.get().zoneGroups !== zoneGroups) return;
    const blocks = workoutBlocks(workout.workout_doc, ftpFrom(zoneGroups));
    set({
      target: blocks.length
        ? { name: workout.name || either('Planned workout', 'Séance prévue'), blocks }
        : null,
    });
  }

  async function loadStreams(): Promise<void> {
    try {
      const read = await getStreams(activity);
      const streams = read && withShownFigures(read, activity, meta());
      const view = ActivityViewConfig.sports[sportOf(activity, streams)];
      positions = positionsOf(streams?.streams.lat, streams?.streams.lon);
      set({
        streams,
        channelsOn: defaultChannelsOn(ActivityViewConfig, view, streams),
        focus: '',
        byDistance: !(view.chart && 'x' in view.chart && view.chart.x === 'time'),
      });
      resetColours();
      loadTarget().catch(() => {});
    } catch (error) {
      set({ error: messageOf(error) });
    }
    set({ loading: false });
    const { streams } = store.get();
    const comparison = await comparisonLine(activity, meta(), sportOf(activity, streams), streams);
    set({ comparison });
  }

  async function loadZones(): Promise<void> {
    const zoneGroups = await getZoneGroups();
    set({ zoneGroups });
    resetColours();
    await loadTarget();
  }

  advancedPower.get().then((advanced) => set({ advanced }));
  loadZones().catch(() => {});
  loadStreams().catch(() => {});

  return {
    ...store,
    stretch,
    chooseTab(tab) {
      // The chart disappears with its tab, so the finger's position on the map must too.
      if (hover >= 0) markOnMap(-1);
      set({ tab });
    },
    toggleChannel(id) {
      const { channelsOn, focus } = store.get();
      const isOn = !channelsOn[id];
      set({ channelsOn: { ...channelsOn, [id]: isOn }, focus: isOn ? id : focus === id ? '' : focus });
    },
    chooseColourMode(colourMode) {
      const { streams, channelsOn } = store.get();
      const key = colourMode && ActivityViewConfig.colour_modes[colourMode].key;
      const channel = chartChannels(sportOf(activity, streams), streams).find((one) => one.key === key);
      if (channel) set({ channelsOn: { ...channelsOn, [channel.id]: true }, focus: channel.id });
      set({ colourMode });
    },
    zoomBy(factor) {
      const { streams } = store.get();
      const { zoom } = stretch.get();
      if (streams) zoomTo(zoomedBy(streams.streams.t.length - 1, zoom, hover, factor));
    },
    showAll: () => zoomTo(null),
    showLap(lap) {
      const { streams } = store.get();
      if (!streams) return;
      const window = lapWindow(streams.streams.t, lap);
      zoomTo(`${window}` === `${stretch.get().zoom}` ? null : window);
    },
    followMap(view) {
      if (phone().clock.now() - lastChartZoom < MAP_SETTLES_MS) return;
      const zoom = windowInView(positions, view);
      if (zoom === undefined) return;
      stretch.set({ zoom });
      stopWaiting();
      map?.onStretch([]);
    },
    chartZoomed(zoom) {
      zoomChart(zoom);
      stopWaiting();
      stopWaiting = phone().clock.after(FINGERS_REST_MS, () => zoomTo(zoom));
    },
    chartHovered: markOnMap,
    close() {
      stopWaiting();
      isOpen = false;
    },
  };
}
