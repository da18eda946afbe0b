import type { ComponentType } from 'react';
import type { RouteName } from './routes.ts';

/** The screens that the app has, each loaded when it is first shown. Their titles stand in `screenTitles.ts`. */
export const screens: Partial<Record<RouteName, () => Promise<ComponentType>>> = {
  Home: () => import('../devices/watch/home/HomeScreen.tsx').then((m) => m.HomeScreen),
  LogList: () => import('../library/list/LogListScreen.tsx').then((m) => m.LogListScreen),
  Map: () => import('../activity/ActivityMapScreen.tsx').then((m) => m.MapScreen),
  Totals: () => import('../library/totals/TotalsScreen.tsx').then((m) => m.TotalsScreen),
  OfflineMaps: () => import('../activity/offline/OfflineMapsScreen.tsx').then((m) => m.OfflineMapsScreen),
  Calendar: () => import('../library/calendar/CalendarScreen.tsx').then((m) => m.CalendarScreen),
  Gear: () => import('../library/gear/GearScreen.tsx').then((m) => m.GearScreen),
  Settings: () => import('../connections/settings/SettingsScreen.tsx').then((m) => m.SettingsScreen),
};
