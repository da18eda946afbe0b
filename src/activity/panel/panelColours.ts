/*
 * Builds the colours for zones and charts from the current theme and the configured palette. The
 * result is memoised, so its objects change only with the theme and can serve as dependencies of
 * other hooks.
 */
import { useMemo } from 'react';
import { useColors, useThemeMode } from '../../app/theme.tsx';
import type { ChartColours, ZoneColours } from '../charts/chartOptions.ts';
import { ActivityViewConfig } from '../figures/viewConfig.ts';

function zoneColours(isDark: boolean): ZoneColours {
  const { palette } = ActivityViewConfig;
  // The position in the list gives the name: the first colour becomes z1, the second z2.
  const zones = isDark ? palette.zones_dark : palette.zones_light;
  return {
    ...Object.fromEntries(zones.map((colour, i) => [`z${i + 1}`, colour])),
    down: isDark ? palette.downhill_dark : palette.downhill_light,
    casing: isDark ? palette.casing_dark : palette.casing_light,
  };
}

export interface PanelColours {
  zone: ZoneColours;
  colors: ChartColours;
}

/** The theme's colours for zones and charts. */
export function usePanelColours(): PanelColours {
  const { isDark } = useThemeMode();
  const palette = useColors();
  return useMemo(
    () => ({ zone: zoneColours(isDark), colors: { ...palette, muted: palette.mutedText } }),
    [isDark, palette],
  );
}
