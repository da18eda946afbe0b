import { useMemo, useRef, useState } from 'react';
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { useThemeMode, v3Type } from '../../app/theme.tsx';
import type { MapProviderKey } from '../../maps/mapProvider.ts';
import { showWatchPois } from '../../navigation/watchPois.ts';
import { numberOr0 } from '../../phone/answers.ts';
import { pageCall, pageMessage } from '../../phone/pageMessages.ts';
import { WebPage, type WebPageHandle } from '../../phone/WebPage.tsx';
import { buildAreaMapHtml, INSET } from './areaMapPage.ts';
import type { AreaBox } from './offlineRegions.ts';

/** The map in which an area is framed, and what its frame holds. */
export function useAreaMap() {
  const page = useRef<WebPageHandle>(null);
  const provider = useRef<MapProviderKey>('osm');
  const [box, setBox] = useState<AreaBox | null>(null);
  return {
    page,
    provider,
    box,
    setProvider(key: MapProviderKey) {
      provider.current = key;
      page.current?.run(pageCall('AreaPage', 'setProvider', key));
    },
    flyToBox({ minLat, minLon, maxLat, maxLon }: AreaBox) {
      page.current?.run(pageCall('AreaPage', 'flyToBox', minLat, minLon, maxLat, maxLon));
    },
    hear(text: string) {
      const { type, minLat, minLon, maxLat, maxLon } = pageMessage(text);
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

export function AreaMap({ map: { page, provider, hear }, style }: AreaMapProps) {
  const { isDark } = useThemeMode();
  const html = useMemo(() => buildAreaMapHtml(provider.current, isDark), [provider, isDark]);
  return (
    <View style={style}>
      <WebPage
        ref={page}
        html={html}
        label="Map"
        onLoaded={() => showWatchPois(page.current)}
        onMessage={hear}
        style={StyleSheet.absoluteFill}
      />
      <View style={styles.hint}>
        <Text style={styles.hintText}>Frame the area inside the box</Text>
      </View>
    </View>
  );
}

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
  hintText: { color: '#FFFFFF', fontSize: v3Type.label, fontWeight: '600' },
});
