/*
 * Shows a web page with a map on which an area is framed, and keeps what the rest of the screen
 * needs to know about it. The page is built as soon as the provider and a track to start from have
 * been read. After that, control goes both ways: calls into the page change its provider or move
 * it to a saved area, and its messages report the framed bounds. The state lives in the hook, so
 * that the screen can share it between the map, the form and the list.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { textSize, useThemeMode } from '../../app/theme.tsx';
import type { Place } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { loadThumbnail } from '../../library/outings/thumbnails.ts';
import { isIndoorSport } from '../../library/sports/sportNames.ts';
import { getAllActivities } from '../../library/store/activityStore.ts';
import { getMapProvider, type MapProviderKey, mayDownload } from '../../maps/mapProvider.ts';
import { showWatchPois } from '../../navigation/watchPois.ts';
import { numberOr0, recordIn } from '../../phone/answers.ts';
import { pageCall } from '../../phone/pageMessages.ts';
import { WebPage, type WebPageHandle } from '../../phone/WebPage.tsx';
import type { MapBounds } from '../panel/mapHooks.ts';
import { type AreaStart, buildAreaMapHtml, INSET } from './areaMapPage.ts';
import type { Area } from './offlineRegions.ts';

/** The chosen map, and the track of the latest activity. */
async function findStart(): Promise<AreaStart> {
  // A failure to find a track gives an empty one, so the map still opens.
  const [provider, track] = await Promise.all([getMapProvider(), latestTrack().catch(() => [])]);
  return { provider, track };
}

const LOOKS_THROUGH = 20;

/** An activity's file may have no positions, so this looks for one that has some. */
async function latestTrack(): Promise<readonly Place[]> {
  // Indoor sports are left out before the limit is applied, so they don't use up the 20 tries.
  const withFile = (await getAllActivities()).filter(
    ({ gpx_path, activity_type }) => gpx_path && !isIndoorSport(activity_type),
  );
  // The files are read one after another, to stop at the first with positions: if that is the
  // third, three are read and not twenty.
  for (const { gpx_path } of withFile.slice(0, LOOKS_THROUGH)) {
    const track = await loadThumbnail(gpx_path, () => true);
    if (track.length) return track;
  }
  return [];
}

/** The map on which an area is framed, and the area in its frame. */
export function useAreaMap() {
  const page = useRef<WebPageHandle>(null);
  const [start, setStart] = useState<AreaStart | null>(null);
  const [provider, setProvider] = useState<MapProviderKey | null>(null);
  useEffect(() => {
    findStart().then((found) => {
      setStart(found);
      setProvider(found.provider);
    });
  }, []);
  // Stays null until the page first reports its bounds. Until then, no download can be started.
  const [box, setBox] = useState<MapBounds | null>(null);
  // `start` stays as it was, because the page's HTML is made from it. Changing it would load the
  // page anew and lose the place the user has moved to.
  const show = (key: MapProviderKey) => {
    setProvider(key);
    page.current?.run(pageCall('AreaPage', 'setProvider', key));
  };
  return {
    page,
    start,
    provider,
    box,
    setProvider: show,
    /** Shows an area on the map and at the position with which it was saved. */
    showArea({ provider, bbox: { minLat, minLon, maxLat, maxLon } }: Area) {
      show(provider);
      page.current?.run(pageCall('AreaPage', 'flyToBox', minLat, minLon, maxLat, maxLon));
    },
    hear(text: string) {
      const { type, minLat, minLon, maxLat, maxLon } = recordIn(text);
      // A message of another type leaves the last box in place.
      if (type !== 'BOUNDS') return;
      setBox({
        minLat: numberOr0(minLat),
        minLon: numberOr0(minLon),
        maxLat: numberOr0(maxLat),
        maxLon: numberOr0(maxLon),
      });
    },
  };
}

interface AreaMapProps {
  map: ReturnType<typeof useAreaMap>;
  style: StyleProp<ViewStyle>;
}

export function AreaMap({ map: { page, start, provider, hear }, style }: AreaMapProps) {
  const { isDark } = useThemeMode();
  const html = useMemo(() => start && buildAreaMapHtml(start, isDark), [start, isDark]);
  return (
    <View style={style}>
      {html && (
        <WebPage
          ref={page}
          html={html}
          label={either('Map', 'Carte')}
          onLoaded={() => showWatchPois(page.current)}
          onMessage={hear}
          style={StyleSheet.absoluteFill}
        />
      )}
      {provider && mayDownload(provider) && (
        <View style={styles.hint}>
          <Text style={styles.hintText}>
            {either('Frame the area inside the box', 'Placez la zone dans le cadre')}
          </Text>
        </View>
      )}
    </View>
  );
}

/**
 * Touches go through the hint to the map below it.
 */
const styles = StyleSheet.create({
  hint: {
    position: 'absolute',
    top: `${INSET * 100}%`,
    marginTop: 10,
    alignSelf: 'center',
    paddingVertical: 5,
    paddingHorizontal: 12,
    borderRadius: 14,
    backgroundColor: '#000000A6',
    pointerEvents: 'none',
  },
  hintText: { color: '#FFFFFF', fontSize: textSize.label, fontWeight: '600' },
});
