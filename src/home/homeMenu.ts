import type { IconName } from '../app/Icon.tsx';
import type { MenuFeatures } from '../app/menuFeatures.ts';
import type { RouteName, RouteParams } from '../app/routes.ts';
import { settingsOf } from '../app/screenTitles.ts';
import { t } from '../app/texts/texts.ts';
import { either } from '../base/language.ts';
import { watchFamily } from '../devices/watch/models.ts';
import { awaitsFirmware, type HomeState, isGarminStorageLinked, isWatchLinked } from './homeState.ts';

export type MenuRoute = {
  [Name in RouteName]: { name: Name; params: RouteParams[Name] };
}[RouteName];

export interface MenuEntry {
  id: string;
  label: string;
  icon: IconName;
  /** None for Home itself. */
  route?: MenuRoute;
}

export interface MenuFacts {
  state: HomeState;
  features: MenuFeatures;
  /** The address of the bike computer whose card is shown. */
  magene: string | null;
}

/** What Home's menu offers, in its order, by what is linked and switched on. */
export function homeMenu({ state, features, magene }: MenuFacts): MenuEntry[] {
  const model = state.watch?.model ?? '';
  const family = watchFamily(model);
  const isConnected = state.status === 'connected';
  const isWatch = isWatchLinked(state) && !awaitsFirmware(state);
  const isDedozev = family === 'dedozev';
  const isBryton = state.hasBryton;
  const garmin = isGarminStorageLinked(state) ? state.garmin : null;
  const takesApps = isWatch && (family === null || family === 'ambit3');
  const takesWorkouts = takesApps && features.workoutCalendar;

  const routes: MenuRoute = garmin
    ? { name: 'GarminRoute', params: { info: garmin } }
    : { name: 'Route', params: undefined };
  const workouts: MenuRoute = {
    name: 'WorkoutCalendar',
    params: { watch: takesWorkouts, bryton: isBryton, magene },
  };

  const entries: (MenuEntry | false)[] = [
    { id: 'home', label: t.homeNavHome, icon: 'home' },
    to('activities', t.viewActivities, 'list', { name: 'LogList', params: undefined }),
    garmin
      ? to('pois', t.homePoisBtn, 'poi', { name: 'GarminPoi', params: { info: garmin } })
      : isConnected &&
        !awaitsFirmware(state) &&
        !isDedozev &&
        to('pois', t.homePoisBtn, 'poi', { name: 'Poi', params: undefined }),
    to('routes', t.homeRoutesBtn, 'route', routes),
    features.racePlan &&
      to('racePlan', either('Race plan', 'Plan de course'), 'flag', { name: 'RacePlan', params: undefined }),
    to('health', either('Health', 'Santé'), 'health', { name: 'Health', params: undefined }),
    features.glimra && to('glimra', 'Glimra', 'glimra', { name: 'Glimra', params: undefined }),
    to('weight', either('Weight', 'Poids'), 'weight', { name: 'Weight', params: undefined }),
    features.coach && to('coach', 'Coach', 'coach', { name: 'Coach', params: undefined }),
    takesWorkouts && to('workoutCalendar', t.experimentalWorkoutCalendar, 'workout', workouts),
    !takesWorkouts &&
      (isBryton || magene !== null) &&
      to('bikeWorkouts', t.experimentalWorkoutCalendar, 'workout', workouts),
    to('gear', t.gearButton, 'windsurf', { name: 'Gear', params: undefined }),
    to('calendar', either('Calendar', 'Calendrier'), 'calendar', { name: 'Calendar', params: undefined }),
    to('totals', either('Totals', 'Totaux'), 'chart', { name: 'Totals', params: undefined }),
    (features.intervals || features.appZone) &&
      takesApps &&
      to('apps', 'Apps', 'apps', { name: 'Apps', params: undefined }),
    isWatch &&
      to('watchSettings', t.ambitSettingsSection, 'watch', { name: 'WatchSettings', params: undefined }),
    isBryton &&
      to('brytonProfile', settingsOf('Bryton'), 'bryton', {
        name: 'Bryton',
        params: undefined,
      }),
    magene !== null && to('magene', settingsOf('Magene'), 'magene', { name: 'Magene', params: undefined }),
    isWatchLinked(state) &&
      !state.overBle &&
      to('firmware', 'Firmware', 'sync', { name: 'Firmware', params: undefined }),
    isWatch &&
      !isDedozev &&
      to('sportModes', t.sportModesButton, 'running', { name: 'SportModes', params: undefined }),
    features.smartSensor &&
      to('smartSensor', t.experimentalSmartSensor, 'link', { name: 'SmartSensor', params: undefined }),
    to('settings', t.settingsTitle, 'settings', { name: 'Settings', params: undefined }),
  ];
  return entries.filter((entry) => entry !== false);
}

const to = (id: string, label: string, icon: IconName, route: MenuRoute): MenuEntry => ({
  id,
  label,
  icon,
  route,
});
