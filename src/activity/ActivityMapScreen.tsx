/*
 * Reads an activity's track file and shows one of two layouts: a map with replay and panels, or
 * the panels alone once it is clear that there is no track. `MapScreen` holds what both need,
 * namely the map object, the export menu's store, the file and the path of the source recording,
 * and hands it down. A track goes straight to the map object as soon as it is read, and the panels
 * follow in a later, less urgent render. The source path is looked up separately, and again when a
 * panel calls `onRecording`.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import { startTransition, useCallback, useEffect, useRef, useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native';
import { messageOf } from '../app/errors.ts';
import { Button } from '../app/kit/Button.tsx';
import { LoadingFace } from '../app/kit/faces.tsx';
import { type RouteParams, type ShownActivity, useAppNavigation } from '../app/routes.ts';
import { activityTitle } from '../app/screenTitles.ts';
import { t } from '../app/texts/texts.ts';
import { spacing, useColors } from '../app/theme.tsx';
import { either } from '../base/language.ts';
import { useStore } from '../base/store.ts';
import { fitPathOf, smlPathForGpx } from '../library/files/activityFiles.ts';
import type { GpxMetadata } from '../library/formats/activityGpx.ts';
import { GearPicker } from '../library/gear/GearPicker.tsx';
import { askToDelete } from '../library/list/deleteListed.ts';
import { knownThumbnail } from '../library/outings/thumbnails.ts';
import { getActivity } from '../library/store/activityStore.ts';
import { showAlert } from '../phone/dialogs.ts';
import { RANKING_SERVICE_LABEL } from '../services/rankingClient.ts';
import { type ActivityFile, readActivityFile } from './activityTrack.ts';
import { GearUsed } from './GearUsed.tsx';
import { MissingTrack } from './MissingTrack.tsx';
import { type ActivityMap, createActivityMap } from './map/activityMap.ts';
import { MapView } from './map/MapView.tsx';
import { ReplayBar, ReplayBarPlace } from './map/ReplayBar.tsx';
import { TrackDownloadButton } from './map/TrackDownloadButton.tsx';
import { OtherRecordings } from './OtherRecordings.tsx';
import { PanelArea } from './PanelArea.tsx';
import { ActivityPanel } from './panel/ActivityPanel.tsx';
import { isSpeedSport } from './panel/activityFacts.ts';
import { useScreenLayout } from './screenLayout.ts';
import { ExportButton, ExportSheet } from './share/ExportSheet.tsx';
import { ownForm } from './share/exportFiles.ts';
import { createExportMenu, type ExportMenu } from './share/exportMenu.ts';
import { NeighbourSwipe, useNeighbourButtons } from './turnPages.tsx';

/** One activity: its track on the map with a replay, its figures, and the ways to export it. */
export function MapScreen() {
  const { activity } = useRoute<RouteProp<RouteParams, 'Map'>>().params;
  const colors = useColors();
  const [source, findSource] = useSource(activity);
  const menu = useExportMenu(activity, source);
  const { isPickingGear, rankingBusy } = useStore(menu);
  // React calls the function once and keeps its map for the life of the screen. The map is drawn
  // to directly, so it has to stay the same object across renders.
  const [map] = useState(createActivityMap);
  // While this is null the map's layout is already on screen, so the map can show a sketch during
  // the reading. Only a file without a track leads to `NoTrack`.
  const file = useFile(activity, map);
  const shown: Shown = { activity, source, onRecording: findSource, menu };
  useNeighbourButtons(activity.id);

  return (
    <View style={[styles.screen, { backgroundColor: colors.background }]}>
      {file && !file.track ? (
        <NoTrack {...shown} summary={file.summary} />
      ) : (
        <OnMap {...shown} map={map} file={file} />
      )}
      {rankingBusy && (
        <View style={[styles.busy, { backgroundColor: colors.card }]}>
          <ActivityIndicator color={colors.primary} aria-label={RANKING_SERVICE_LABEL} />
        </View>
      )}
      <ExportSheet
        menu={menu}
        source={source}
        hasTrack={!!file?.track}
        hasTimes={file?.track?.mode === 'time'}
        isForRanking={isSpeedSport(activity)}
      />
      <GearPicker
        visible={isPickingGear}
        activityId={activity.id}
        distanceM={activity.distance_m}
        timeS={activity.duration_s}
        date={activity.date}
        onClose={menu.gearPicked}
      />
    </View>
  );
}

/** The activity's track file; null while it is being read. */
function useFile(activity: ShownActivity, map: ActivityMap): ActivityFile | null {
  const navigation = useAppNavigation();
  // Without a path there is nothing to wait for, so the first render already shows the layout
  // without a map.
  const [file, setFile] = useState(activity.gpx_path ? null : WITHOUT_FILE);
  useEffect(() => {
    // A promise can't be cancelled. This flag keeps a late result from reaching a screen that was
    // closed or has moved on to another activity.
    let isOpen = true;
    const settle = (read: ActivityFile) => {
      if (!isOpen) return;
      if (read.track) map.show(read.track);
      // The map draws the track while the panels below it are still being prepared.
      startTransition(() => setFile(read));
    };
    // The sketch is drawn before the reading starts, so it can't cover the real track. A thumbnail
    // that is missing or has no points is skipped.
    const known = knownThumbnail(activity.gpx_path);
    if (known?.length) map.sketch(known);
    // The failure handler is the second argument of `then`, so it handles errors of the reading
    // only and not those thrown inside `settle`.
    readActivityFile(activity).then(settle, async (error) => {
      // A failed lookup counts as null, which leads on to the message about the original error.
      const now = await getActivity(activity.id).catch(() => null);
      // The screen may have closed during the lookup. `settle` checks this too, but the navigation
      // and the alert below come before it.
      if (!isOpen) return;
      // The recording was extended after the list was read, so its files have other names.
      if (now && now.gpx_path !== activity.gpx_path) return navigation.replace('Map', { activity: now });
      showAlert(t.error, t.readError + messageOf(error));
      // Ends the loading state after a failure, so that the figures and the delete button can
      // still be used.
      settle(WITHOUT_FILE);
    });
    return () => {
      isOpen = false;
    };
  }, [activity, map, navigation]);
  return file;
}

/**
 * One shared object, so settling with it when it is already the state gives React nothing new to
 * render.
 */
const WITHOUT_FILE: ActivityFile = { track: null, summary: null };

/**
 * The activity's source file, and a function that looks for it again. Null without a file, undefined during the search.
 */
function useSource(activity: ShownActivity): [string | null | undefined, () => void] {
  const [source, setSource] = useState<string | null>();
  // Changes only with the activity. A new function in each render would make the effect below
  // search again every time.
  const find = useCallback(() => {
    // A failed search counts as having no source file. During a repeated search the earlier result
    // stays, so undefined occurs only before the first one ends.
    sourceOf(activity).then(setSource, () => setSource(null));
  }, [activity]);
  useEffect(find, [find]);
  return [source, find];
}

/**
 * A FIT file comes first. The SML path is derived from the GPX path only when there is none, and
 * without a GPX path the result is null.
 */
const sourceOf = async (activity: ShownActivity) =>
  (await fitPathOf(activity)) ?? (activity.gpx_path ? smlPathForGpx(activity.gpx_path) : null);

function useExportMenu(activity: ShownActivity, source: string | null | undefined): ExportMenu {
  const navigation = useAppNavigation();
  // The menu is created once, in the first render, when the source is still undefined. Through the
  // ref its callback reads the value of the latest render instead of that first one.
  const latest = useRef(source);
  latest.current = source;
  // The menu keeps the activity that it was created with, so another activity needs a new screen,
  // as `navigation.replace` gives it.
  const [menu] = useState(() =>
    createExportMenu(
      activity,
      () => latest.current,
      () => navigation.navigate('Settings'),
      (route) => navigation.navigate('RouteWeather', route),
    ),
  );
  return menu;
}

interface Shown {
  activity: ShownActivity;
  source: string | null | undefined;
  onRecording(): void;
  menu: ExportMenu;
}

interface OnMapProps extends Shown {
  map: ActivityMap;
  /** Null while it is being read. */
  file: ActivityFile | null;
}

function OnMap({ activity, source, onRecording, menu, map, file }: OnMapProps) {
  // A wide screen puts the panels beside the map at a fixed width, and a narrow one puts them
  // below a map of fixed height. Both use the same tree with other styles, so turning the device
  // doesn't mount the map anew.
  const { isWide, isLow, mapHeight, panelsWidth } = useScreenLayout();
  const [page, scrollTo] = useScrolling();
  // Undefined while the file is being read. Until then the buttons are absent, and placeholders
  // stand where the replay bar and the panels will be.
  const track = file?.track;
  return (
    <View style={[styles.screen, isWide && styles.sideBySide]}>
      <View style={isWide ? styles.wideMap : { height: mapHeight }}>
        <View style={styles.screen}>
          <MapView map={map} style={styles.screen} />
          {track && (
            <View style={styles.floating}>
              <TrackDownloadButton
                map={map}
                points={track.points}
                name={activityTitle(activity)}
                isSmall={isLow}
              />
              <ExportButton menu={menu} isSmall={isLow} />
            </View>
          )}
        </View>
        {track ? <ReplayBar map={map} track={track} /> : <ReplayBarPlace />}
      </View>
      <View style={isWide ? { width: panelsWidth } : styles.screen}>
        {track ? (
          <NeighbourSwipe activityId={activity.id}>
            <ScrollView ref={page} contentContainerStyle={styles.panels}>
              <PanelArea
                activity={activity}
                summary={file.summary}
                source={source}
                hasTimes={track.mode === 'time'}
                onRecording={onRecording}
                onScrollTo={scrollTo}
                map={map}
                gear={<ActivityGear activity={activity} menu={menu} />}
              />
              <DeleteButton activity={activity} />
            </ScrollView>
          </NeighbourSwipe>
        ) : (
          <LoadingFace text={t.loading} />
        )}
      </View>
    </View>
  );
}

/** A ref for a scroll view, and a function that scrolls part of its content to the top. */
function useScrolling() {
  const page = useRef<ScrollView>(null);
  const scrollTo = useCallback((part: View) => {
    // Measures against the scroll view's content and not its visible frame, so `y` is the same
    // wherever the page is scrolled to. The result arrives later, when the scroll view may be
    // gone, hence the second check.
    part.measureLayout(page.current?.getInnerViewNode(), (_, y) =>
      page.current?.scrollTo({ y: y - spacing.small, animated: true }),
    );
  }, []);
  return [page, scrollTo] as const;
}

function ActivityGear({ activity, menu }: { activity: ShownActivity; menu: ExportMenu }) {
  // The picker itself is rendered by `MapScreen`. The two share only the menu's state, so gear can
  // be picked from either layout.
  const isPicking = useStore(menu, (state) => state.isPickingGear);
  return (
    <>
      <GearUsed activity={activity} isPicking={isPicking} onPick={menu.pickGear} />
      <OtherRecordings activity={activity} />
    </>
  );
}

function DeleteButton({ activity }: { activity: ShownActivity }) {
  // `goBack` is handed over without being called, so `askToDelete` decides when the screen is
  // left.
  const navigation = useAppNavigation();
  return (
    <Button
      variant="text"
      tone="alert"
      icon="delete"
      label={either('Delete this activity', 'Supprimer cette activité')}
      onPress={() => askToDelete(activity, navigation.goBack)}
    />
  );
}

/**
 * Stands in for the callbacks that would act on a map. A single function keeps these props the
 * same in each render.
 */
const ignore = () => {};

/**
 * Without a track only the source file is left to export, so the button depends on `source` and
 * can appear once the search has found it. The content ends with extra space, so that the floating
 * button doesn't cover the delete button.
 */
function NoTrack({ activity, source, onRecording, summary, menu }: Shown & { summary: GpxMetadata | null }) {
  const [page, scrollTo] = useScrolling();
  return (
    <>
      <ScrollView ref={page} contentContainerStyle={[styles.panels, styles.narrow, styles.roomForButtons]}>
        <MissingTrack activity={activity} />
        <ActivityPanel
          activity={activity}
          meta={summary}
          hasMap={false}
          mapView={null}
          onRecording={onRecording}
          onHover={ignore}
          onStretch={ignore}
          onColoured={ignore}
          onScrollTo={scrollTo}
        >
          <ActivityGear activity={activity} menu={menu} />
        </ActivityPanel>
        <DeleteButton activity={activity} />
      </ScrollView>
      {ownForm(source) && (
        <View style={styles.floating}>
          <ExportButton menu={menu} />
        </View>
      )}
    </>
  );
}

/**
 * On the web a flex item doesn't shrink below its content by default. The zero minimums lift that
 * limit, so that long panels scroll inside their area and a wide map leaves room for the panels
 * beside it.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, minHeight: 0 },
  sideBySide: { flexDirection: 'row' },
  wideMap: { flex: 1, minWidth: 0 },
  floating: {
    position: 'absolute',
    right: 12,
    bottom: 24,
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    gap: 8,
  },
  panels: { gap: 12, padding: spacing.medium },
  roomForButtons: { paddingBottom: spacing.medium + 72 },
  narrow: { width: '100%', maxWidth: 720, alignSelf: 'center' },
  busy: { position: 'absolute', top: 12, alignSelf: 'center', padding: 8, borderRadius: 20 },
});
