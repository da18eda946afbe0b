import type { ComponentType } from 'react';
import type { RouteName } from './routes.ts';

/** The screens that the app has, each loaded when it is first shown. Their titles stand in `screenTitles.ts`. */
export const screens: Partial<Record<RouteName, () => Promise<ComponentType>>> = {
  Home: () => import('./home/InterimHome.tsx').then((m) => m.InterimHome),
  Settings: () => import('../connections/settings/SettingsScreen.tsx').then((m) => m.SettingsScreen),
};
