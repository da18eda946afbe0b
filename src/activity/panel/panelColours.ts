import { useMemo } from 'react';
import { type Palette, useColors, useThemeMode } from '../../app/theme.tsx';
import type { ChartColours, ZoneColours } from '../charts/chartOptions.ts';
import { ActivityViewConfig } from '../figures/viewConfig.ts';

function zoneColours(isDark: boolean): ZoneColours {
  const { palette } = ActivityViewConfig;
  const zones = isDark ? palette.zones_dark : palette.zones_light;
  return {
    ...Object.fromEntries(zones.map((colour, i) => [`z${i + 1}`, colour])),
    down: isDark ? palette.downhill_dark : palette.downhill_light,
    casing: isDark ? palette.casing_dark : palette.casing_light,
  };
}

const chartColours = (palette: Palette): ChartColours => ({
  text: palette.text,
  muted: palette.mutedText,
  border: palette.border,
  borderStrong: palette.borderStrong,
  card: palette.card,
  cardNested: palette.cardNested,
  background: palette.background,
  primary: palette.primary,
  hard: palette.hard,
  warning: palette.warning,
  secondary: palette.secondary,
  accent: palette.accent,
});

export interface PanelColours {
  zone: ZoneColours;
  colors: ChartColours;
}

/** The theme's colours for zones and charts. */
export function usePanelColours(): PanelColours {
  const { isDark } = useThemeMode();
  const palette = useColors();
  return useMemo(() => ({ zone: zoneColours(isDark), colors: chartColours(palette) }), [isDark, palette]);
}
