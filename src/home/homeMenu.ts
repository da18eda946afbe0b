/*
 * Turns the state of the linked devices and the switched-on features into the list of menu
 * entries. A few facts are derived first, such as whether the watch takes apps; then each place in
 * the list holds either an entry or false, and the false ones are dropped. The order in the list
 * is therefore the order on the screen.
 */
import type { IconName } from '../app/Icon.tsx';
import type { MenuFeatures } from '../app/menuFeatures.ts';
import type { RouteName, RouteParams } from '../app/routes.ts';
import { screenTitles } from '../app/screenTitles.ts';
import { t } from '../app/texts/texts.ts';
import { watchFamily } from '../devices/watch/models.ts';
import { awaitsFirmware, type HomeState, isGarminStorageLinked, isWatchLinked } from './homeState.ts';

/**
 * A union with one member per screen, so a name can only be paired with its own parameters.
 */
export type MenuRoute = {
  [Name in RouteName]: { name: Name; params: RouteParams[Name] };
}[RouteName];

export interface MenuEntry {
  id: string;
  label: string;
  icon: IconName;
  /** Missing for Home itself. */
  route?: MenuRoute;
}

export interface MenuFacts {
  state: HomeState;
  features: MenuFeatures;
  /** The address of the bike computer whose card is shown. */
  magene: string | null;
}

/** The entries of Home's menu, in order, for what is linked and switched on. */
export function homeMenu({ state, features, magene }: MenuFacts): MenuEntry[] {
  const model = state.watch?.model ?? '';
  const family = watchFamily(model);
  const isConnected = state.status === 'connected';
  // A watch without firmware counts as linked but not as usable, which leaves it the firmware
  // entry alone among the watch entries.
  const isWatch = isWatchLinked(state) && !awaitsFirmware(state);
  const isDedozev = family === 'dedozev';
  const isBryton = state.hasBryton;
  const garmin = isGarminStorageLinked(state) ? state.garmin : null;
  // A model without a known family is treated like an Ambit3 here.
  const takesApps = isWatch && (family === null || family === 'ambit3');
  const takesWorkouts = takesApps && features.workoutCalendar;

  // Shared by two entries: a watch that takes workouts shows it as "workoutCalendar". Otherwise a
  // bike computer shows it as "bikeWorkouts", so the two never appear together.
  const workouts: MenuEntry = {
    ...to('workoutCalendar', 'workout', 'WorkoutCalendar'),
    route: { name: 'WorkoutCalendar', params: { watch: takesWorkouts, bryton: isBryton, magene } },
  };

  // A mounted Garmin device swaps the targets of "pois" and "routes" for its own screens but keeps
  // their ids. Firmware needs a cable, so it is missing over Bluetooth.
  const entries: (MenuEntry | false)[] = [
    { id: 'home', label: t.homeNavHome, icon: 'home' },
    to('activities', 'list', 'LogList'),
    garmin
      ? { ...to('pois', 'poi', 'Poi'), route: { name: 'GarminPoi', params: { info: garmin } } }
      : isConnected && !awaitsFirmware(state) && !isDedozev && to('pois', 'poi', 'Poi'),
    garmin
      ? { ...to('routes', 'route', 'Route'), route: { name: 'GarminRoute', params: { info: garmin } } }
      : to('routes', 'route', 'Route'),
    features.racePlan && to('racePlan', 'flag', 'RacePlan'),
    to('health', 'health', 'Health'),
    features.glimra && to('glimra', 'glimra', 'Glimra'),
    to('weight', 'weight', 'Weight'),
    features.coach && to('coach', 'coach', 'Coach'),
    takesWorkouts && workouts,
    !takesWorkouts && (isBryton || magene !== null) && { ...workouts, id: 'bikeWorkouts' },
    to('gear', 'windsurf', 'Gear'),
    to('calendar', 'calendar', 'Calendar'),
    to('totals', 'chart', 'Totals'),
    (features.intervals || features.appZone) && takesApps && to('apps', 'apps', 'Apps'),
    isWatch && to('watchSettings', 'watch', 'WatchSettings'),
    isBryton && to('brytonProfile', 'bryton', 'Bryton'),
    magene !== null && to('magene', 'magene', 'Magene'),
    isWatchLinked(state) && !state.overBle && to('firmware', 'sync', 'Firmware'),
    isWatch && !isDedozev && to('sportModes', 'running', 'SportModes'),
    features.smartSensor && to('smartSensor', 'link', 'SmartSensor'),
    to('settings', 'settings', 'Settings'),
  ];
  return entries.filter((entry) => entry !== false);
}

/** The screens that need no parameters. */
type FreeRoute = {
  /**
   * Keeps a name only if its parameters may be undefined; the others become never and vanish from
   * the union.
   */
  [Name in RouteName]: undefined extends RouteParams[Name] ? Name : never;
}[RouteName];

/** An entry with the same name as the screen's header. */
const to = (id: string, icon: IconName, name: FreeRoute): MenuEntry => ({
  id,
  label: screenTitles[name],
  icon,
  route: { name, params: undefined } as MenuRoute,
});
