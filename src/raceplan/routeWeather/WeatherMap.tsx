import { useEffect, useMemo, useRef, useState } from 'react';
import { View } from 'react-native';
import { cornerRadius, useThemeMode } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { buildMapPage, pageTilesOf } from '../../maps/mapPageKit.ts';
import type { PagePoi } from '../../maps/page/pois.ts';
import { getCachedPois } from '../../navigation/cachedPois.ts';
import { pageCall } from '../../phone/pageMessages.ts';
import { WebPage, type WebPageHandle } from '../../phone/WebPage.tsx';
import type { PageHour, PageWind, WeatherPageSettings } from './page/weatherPage.ts';
import script from './page/weatherPage.ts?page';
import { LEAST_RAIN_MM } from './rideHours.ts';
import type { Forecast } from './routeForecast.ts';

const HEIGHT = 260;

/** The route in the colours of its temperatures, with the wind and the hours on it. */
export function WeatherMap({ forecast }: { forecast: Forecast }) {
  const { isDark } = useThemeMode();
  const page = useRef<WebPageHandle>(null);
  const pois = useWatchPois();
  const html = useMemo(() => {
    const settings: WeatherPageSettings = { tiles: pageTilesOf('osm') };
    return buildMapPage({ script, settings, isDark });
  }, [isDark]);

  const show = () => {
    const { plan, hours } = forecast;
    const pageHours = hours.map(
      ({ rainMm, ...hour }): PageHour => ({
        ...hour,
        isWet: (rainMm ?? 0) >= LEAST_RAIN_MM,
      }),
    );
    const winds = plan.wind_arrows.flatMap(({ lat, lon, heading_deg, wind_dir_deg, color }): PageWind[] =>
      color === null ? [] : [{ lat, lon, headingDeg: heading_deg, windDirDeg: wind_dir_deg, color }],
    );
    page.current?.run(pageCall('WeatherPage', 'show', plan.segments, winds, pageHours));
    page.current?.run(pageCall('self', 'showPois', pois));
  };
  useEffect(show, [forecast, pois]);

  return (
    <View style={{ height: HEIGHT, borderRadius: cornerRadius.small, overflow: 'hidden' }}>
      <WebPage ref={page} html={html} label={either('Map', 'Carte')} onLoaded={show} style={{ flex: 1 }} />
    </View>
  );
}

/** As last read from the watch. */
function useWatchPois(): readonly PagePoi[] {
  const [pois, setPois] = useState<readonly PagePoi[]>([]);
  useEffect(() => {
    getCachedPois().then((cached) => setPois(cached ?? []));
  }, []);
  return pois;
}
