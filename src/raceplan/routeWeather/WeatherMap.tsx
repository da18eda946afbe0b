/*
 * Shows the forecast on a map inside a web page. The page is built once for each theme, and
 * forecasts are sent into it as calls, so a new forecast does not reload the map.
 */
import { useEffect, useMemo, useRef } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { cornerRadius, useThemeMode } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { buildMapPage, pageTilesOf } from '../../maps/mapPageKit.ts';
import { showWatchPois } from '../../navigation/watchPois.ts';
import { pageCall } from '../../phone/pageMessages.ts';
import { WebPage, type WebPageHandle } from '../../phone/WebPage.tsx';
import type { PageHour, PageWind, WeatherPageSettings } from './page/weatherPage.ts';
import script from './page/weatherPage.ts?page';
import { LEAST_RAIN_MM } from './rideHours.ts';
import type { Forecast } from './routeForecast.ts';

/** The route coloured by temperature, with wind arrows and times. */
export function WeatherMap({ forecast }: { forecast: Forecast }) {
  const { isDark } = useThemeMode();
  const page = useRef<WebPageHandle>(null);
  // If the map filled the window, there would be no room for a finger to scroll the page.
  const maxHeight = 0.6 * useWindowDimensions().height;
  const html = useMemo(() => {
    const settings: WeatherPageSettings = { tiles: pageTilesOf('osm') };
    return buildMapPage({ script, settings, isDark });
  }, [isDark]);

  // Runs after each new forecast and again whenever the page has loaded. Both are needed: a page
  // that loads after the forecast arrived, or is rebuilt for another theme, starts without any
  // data.
  const show = () => {
    const { plan, hours } = forecast;
    // The amount of rain is replaced by a yes or no, with the same threshold as in the hour table.
    // An unknown amount counts as 0 mm.
    const pageHours = hours.map(
      ({ rainMm, ...hour }): PageHour => ({
        ...hour,
        isWet: (rainMm ?? 0) >= LEAST_RAIN_MM,
      }),
    );
    // Arrows without a colour are dropped, and the others are renamed to the page's field names.
    const winds = plan.wind_arrows.flatMap(({ lat, lon, heading_deg, wind_dir_deg, color }): PageWind[] =>
      color === null ? [] : [{ lat, lon, headingDeg: heading_deg, windDirDeg: wind_dir_deg, color }],
    );
    page.current?.run(pageCall('WeatherPage', 'show', plan.segments, winds, pageHours));
  };
  useEffect(show, [forecast]);

  return (
    <View style={[styles.map, { maxHeight }]}>
      <WebPage
        ref={page}
        html={html}
        label={either('Map', 'Carte')}
        onLoaded={() => {
          show();
          showWatchPois(page.current);
        }}
        style={{ flex: 1 }}
      />
    </View>
  );
}

/**
 * A map 360 wide would be 270 high, unless the limit from the window is lower. Hiding the overflow
 * lets the rounded corners clip the page.
 */
const styles = StyleSheet.create({
  map: { aspectRatio: 4 / 3, borderRadius: cornerRadius.small, overflow: 'hidden' },
});
