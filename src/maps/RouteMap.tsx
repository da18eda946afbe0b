import { useEffect, useMemo, useRef, useState } from 'react';
import { View } from 'react-native';
import { cornerRadius, useThemeMode } from '../app/theme.tsx';
import type { Place } from '../base/geodesy.ts';
import { either } from '../base/language.ts';
import { recordIn } from '../phone/answers.ts';
import { pageCall } from '../phone/pageMessages.ts';
import { WebPage, type WebPageHandle } from '../phone/WebPage.tsx';
import { buildMapPage, pageTiles } from './mapPageKit.ts';
import { isMapProvider, setMapProvider, useMapProvider } from './mapProvider.ts';
import type { PagePoi } from './page/pois.ts';
import script from './page/routePage.ts?page';
import type { TileSettings } from './page/tileLayers.ts';

interface RouteMapProps {
  points: readonly Place[];
  /** Named places on the route. */
  pins: readonly PagePoi[];
  height: number;
}

/** Shows a route on a movable map, inside a screen that scrolls. */
export function RouteMap({ points, pins, height }: RouteMapProps) {
  const { isDark } = useThemeMode();
  const page = useRef<WebPageHandle>(null);
  const known = useMapProvider();
  // A provider that is chosen on the page itself needs no new page.
  const [provider, setProvider] = useState(known);
  if (!provider && known) setProvider(known);
  const html = useMemo(() => {
    if (!provider) return null;
    const settings: TileSettings = { tiles: pageTiles(), provider };
    return buildMapPage({ script, settings, isDark });
  }, [provider, isDark]);

  const show = () => {
    const line = points.map(({ lat, lon }) => [lat, lon]);
    page.current?.run(pageCall('RoutePage', 'show', line));
    page.current?.run(pageCall('self', 'showPois', pins));
  };
  useEffect(show, [points, pins]);

  const hear = (text: string) => {
    const { type, provider: chosen } = recordIn(text);
    if (type === 'MAP_PROVIDER_CHANGE' && isMapProvider(chosen)) setMapProvider(chosen);
  };
  return (
    <View style={{ height, borderRadius: cornerRadius.small, overflow: 'hidden' }}>
      {html && (
        <WebPage
          ref={page}
          html={html}
          label={either('Map', 'Carte')}
          onLoaded={show}
          onMessage={hear}
          style={{ flex: 1 }}
        />
      )}
    </View>
  );
}
