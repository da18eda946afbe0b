import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useMemo } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useThemeMode } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { WebPage } from '../../phone/WebPage.tsx';
import type { ActivityMap } from './activityMap.ts';
import { buildActivityMapHtml } from './activityMapPage.ts';

/** The map itself, as a separate web page. */
export function MapView({ map, style }: { map: ActivityMap; style?: StyleProp<ViewStyle> }) {
  const { isDark } = useThemeMode();
  const pageId = useStore(map, (state) => state.pageId);
  useFocusEffect(
    useCallback(() => {
      map.readProvider();
    }, [map]),
  );
  // A map chosen on the page itself needs no new page. `pageId` changes only when the page is outdated.
  const html = useMemo(() => {
    const { provider } = map.get();
    return pageId && provider ? buildActivityMapHtml(provider, isDark) : null;
  }, [map, pageId, isDark]);

  return (
    <View style={style}>
      {html && (
        <WebPage
          key={pageId}
          ref={map.attach}
          html={html}
          label={either('Map', 'Carte')}
          onLoaded={map.loaded}
          onMessage={map.hear}
          style={{ flex: 1 }}
        />
      )}
    </View>
  );
}
