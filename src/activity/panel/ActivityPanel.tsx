/*
 * Shows one activity as headline figures, colour choices and tabs with details. A store made once
 * per activity holds the loaded streams and the user's choices; `usePanelView` and `overview`
 * derive from its state what the tabs display. Data also flows out to the map through the
 * `MapHooks`: the coloured track from an effect here, hover and stretch from the store. The other
 * way, `mapView` is handed to the store whenever the user has moved the map.
 */
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { Card } from '../../app/kit/Card.tsx';
import { Row } from '../../app/kit/layout.tsx';
import type { ShownActivity } from '../../app/routes.ts';
import { cornerRadius, spacing, textSize, useColors, useThemeMode } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { GpxMetadata } from '../../library/formats/activityGpx.ts';
import { bandColour } from '../figures/colourBands.ts';
import { overview } from '../figures/metrics.ts';
import { ActivityViewConfig } from '../figures/viewConfig.ts';
import { factsOf } from './activityFacts.ts';
import { type ActivityPanelStore, createActivityPanel, type PanelTab } from './activityPanel.ts';
import { ChartsTab } from './ChartsTab.tsx';
import { ColourLegend, ColourModes } from './ColourModes.tsx';
import { Headline } from './Headline.tsx';
import { LapsTab } from './LapsTab.tsx';
import { colouredSegments, type MapBounds, type MapHooks } from './mapHooks.ts';
import { OverviewTab } from './OverviewTab.tsx';
import { type PanelColours, usePanelColours } from './panelColours.ts';
import { type PanelView, usePanelView } from './panelView.ts';

interface ActivityPanelProps extends MapHooks {
  activity: ShownActivity;
  /** The summary of the activity's track file; null without one, and until it is read. */
  meta: GpxMetadata | null;
  /** Whether there is a map above the panel. */
  hasMap: boolean;
  /** The visible part of that map, once the user has moved it. */
  mapView: MapBounds | null;
  /** Called when a recording that was stored elsewhere has been fetched. */
  onRecording?(): void;
  /** Scrolls the page that contains the panel. */
  onScrollTo(part: View): void;
  /** Shown between the headline figures and the rest. */
  children?: ReactNode;
}

/** One activity in numbers: summary, zones, charts and laps. */
export function ActivityPanel(props: ActivityPanelProps) {
  // The key remounts everything when the activity changes. The store is created only on mounting,
  // so without the key the panel would go on showing the first activity.
  return <PanelOfActivity key={props.activity.id} {...props} />;
}

function PanelOfActivity(props: ActivityPanelProps) {
  // Whatever isn't named here ends up in `hooks`. A new prop of the panel has to be added to this
  // list, or it is passed on as if it were a map hook.
  const { activity, meta, hasMap, mapView, onRecording, onScrollTo, children, ...hooks } = props;
  const panel = usePanelStore(activity, meta, hasMap, hooks);
  const state = useStore(panel);
  const colours = usePanelColours();
  const view = usePanelView(activity, state);
  useColouredTrack(hasMap, view, colours, hooks);
  // Nothing is sent while `mapView` is null, that is, until the user has moved the map.
  useEffect(() => {
    if (mapView) panel.followMap(mapView);
  }, [panel, mapView]);

  // Reduced to a boolean, so that the effect below runs when the streams appear and not again for
  // each new `streams` object. It does run again when `onRecording` is a new function, so a parent
  // does well to pass a stable one.
  const hasRecording = state.streams !== null;
  useEffect(() => {
    if (hasRecording) onRecording?.();
  }, [hasRecording, onRecording]);

  const { streams, advanced, zoneGroups } = state;
  const { bands, modes, tabs, sport } = view;
  // Recomputed only when one of its inputs changes; choosing another tab, for example, reuses the
  // lists.
  const lists = useMemo(
    () =>
      overview(ActivityViewConfig, sport, factsOf(activity, meta, sport), streams, { advanced, zoneGroups }),
    [sport, activity, meta, streams, advanced, zoneGroups],
  );
  // The stored tab may not be on offer: with 'charts' stored and only 'overview' in `tabs`, the
  // overview is shown. The store keeps the choice, so the charts come up once their tab exists.
  const tab = tabs.includes(state.tab) ? state.tab : 'overview';
  const tabRow = useTabScroll(tab, onScrollTo);
  /** An activity with nothing but a track has only the headline. */
  const isBare =
    tabs.length === 1 && !lists.secondary.length && !lists.more.length && !state.loading && !state.error;
  // For a bare activity the tabs and the card are left out, but the headline, the children and the
  // colour choices don't depend on that.
  return (
    <View style={styles.panel}>
      <Headline tiles={lists.headline} comparison={state.comparison} />
      {children}
      {hasMap && modes.length > 0 && (
        <View style={styles.colours}>
          <Row>
            <ColourModes modes={modes} mode={state.colourMode} onChoose={panel.chooseColourMode} />
          </Row>
          {bands && <ColourLegend bands={bands} zone={colours.zone} />}
        </View>
      )}
      {!isBare && (
        <>
          <View ref={tabRow}>
            <Tabs tabs={tabs} tab={tab} loading={state.loading} onChoose={panel.chooseTab} />
          </View>
          <Card>
            {tab === 'overview' && <OverviewTab panel={panel} lists={lists} view={view} colours={colours} />}
            {tab === 'charts' && <ChartsTab panel={panel} hasMap={hasMap} view={view} colours={colours} />}
            {tab === 'laps' && <LapsTab panel={panel} sport={sport} hasMap={hasMap} />}
          </Card>
        </>
      )}
    </View>
  );
}

/**
 * Scrolls to the tabs when another one is chosen, which gives its content all the room. Returns the ref for the tabs.
 */
function useTabScroll(tab: PanelTab, scrollTo: (part: View) => void) {
  const tabs = useRef<View>(null);
  // Starts with the first tab, so that opening the panel doesn't scroll the page.
  const shown = useRef(tab);
  useEffect(() => {
    // The effect also runs when only `scrollTo` is a new function; comparing with the last tab
    // keeps that from scrolling.
    if (tab === shown.current) return;
    shown.current = tab;
    scrollTo(tabs.current!);
  }, [tab, scrollTo]);
  return tabs;
}

function usePanelStore(
  activity: ShownActivity,
  meta: GpxMetadata | null,
  hasMap: boolean,
  hooks: MapHooks,
): ActivityPanelStore {
  // The store outlives many renders, while `meta` is filled in later and `hooks` is a new object
  // each time. Its callbacks therefore read this ref when they are called, instead of holding on
  // to the values of the first render.
  const latest = useRef({ meta, hooks });
  latest.current = { meta, hooks };
  // `hasMap` is taken into account only here, at creation: without a map the store gets null in
  // place of the hooks.
  const open = () =>
    createActivityPanel(
      activity,
      () => latest.current.meta,
      hasMap
        ? {
            onHover: (position) => latest.current.hooks.onHover(position),
            onStretch: (coords) => latest.current.hooks.onStretch(coords),
          }
        : null,
    );
  // The function itself is passed, not its result, so React calls it for the initial state and not
  // on each render.
  const [panel] = useState(open);
  // Returns `close` as the cleanup, so it runs on unmounting and not now. It is handed over
  // without its object and must not rely on `this`.
  useEffect(() => panel.close, [panel]);
  return panel;
}

function useColouredTrack(
  hasMap: boolean,
  { bands, positions, reached }: PanelView,
  { zone, colors }: PanelColours,
  hooks: MapHooks,
): void {
  // Kept in a ref because `hooks` is a new object on each render. As a dependency of the effect it
  // would colour the whole track again every time.
  const latest = useRef(hooks);
  latest.current = hooks;
  useEffect(() => {
    if (!hasMap) return;
    // Band 0 is a valid band, hence the comparison with null. Points without a band, and bands
    // whose colour is missing in `zone`, get the neutral border colour.
    const colourOf = (band: number | null) =>
      (bands && band !== null && zone[bandColour(bands, band)]) || colors.borderStrong;
    // Without bands the empty list is still reported, so that the map learns that the colouring
    // has ended.
    const segments = bands ? colouredSegments(positions, bands.bands, colourOf, reached) : [];
    latest.current.onColoured(segments);
  }, [hasMap, bands, positions, reached, zone, colors]);
}

/**
 * Typed by `PanelTab`, so a new kind of tab doesn't compile until it has a label here.
 */
const TAB_LABELS: Record<PanelTab, string> = {
  overview: either('Overview', 'Aperçu'),
  charts: either('Charts', 'Graphiques'),
  laps: either('Laps', 'Tours'),
};

interface TabsProps {
  tabs: PanelTab[];
  tab: PanelTab;
  loading: boolean;
  onChoose(tab: PanelTab): void;
}

/**
 * Keeps no state of its own: `tab` decides which one is raised, and a press only reports the
 * choice.
 */
function Tabs({ tabs, tab, loading, onChoose }: TabsProps) {
  const colors = useColors();
  const { isDark } = useThemeMode();
  // Raised parts are lighter.
  const [track, raised] = isDark ? [colors.card, colors.borderStrong] : [colors.border, colors.card];
  return (
    <View style={styles.tabRow}>
      <View role="tablist" style={[styles.tabs, { backgroundColor: track }]}>
        {tabs.map((one) => {
          const isCurrent = one === tab;
          return (
            <Pressable
              key={one}
              role="tab"
              aria-selected={isCurrent}
              onPress={() => onChoose(one)}
              style={[styles.tab, isCurrent && { backgroundColor: raised, boxShadow: SHADOW }]}
            >
              <Text
                style={[
                  styles.tabLabel,
                  isCurrent ? { color: colors.text, fontWeight: '700' } : { color: colors.mutedText },
                ]}
              >
                {TAB_LABELS[one]}
              </Text>
            </Pressable>
          );
        })}
      </View>
      {loading && (
        <ActivityIndicator size="small" color={colors.primary} aria-label={either('Loading', 'Chargement')} />
      )}
    </View>
  );
}

const SHADOW = '0 1px 3px rgba(0, 0, 0, 0.14)';

/**
 * The corner radius of the row is that of a tab plus the row's padding of 3, which keeps both
 * curves parallel. Change the two threes together.
 */
const styles = StyleSheet.create({
  panel: { gap: 12 },
  colours: { gap: spacing.small },
  tabRow: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  tabs: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    flexShrink: 1,
    padding: 3,
    borderRadius: cornerRadius.small + 3,
  },
  tab: {
    justifyContent: 'center',
    minHeight: 40,
    paddingHorizontal: spacing.medium,
    borderRadius: cornerRadius.small,
  },
  tabLabel: { fontSize: textSize.bodyLarge, fontWeight: '500' },
});
