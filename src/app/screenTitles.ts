/*
 * Supplies the titles of the screens and of single activities. Nearly all are plain texts, chosen
 * once when this module loads. The title of `Map` is a function instead, because it depends on the
 * activity that the screen is opened with.
 */
import { fmtDate } from '../base/dates.ts';
import { either } from '../base/language.ts';
import type { RouteName, RouteParams, ShownActivity } from './routes.ts';
import { sportTitle } from './texts/sportTitles.ts';
import { t } from './texts/texts.ts';

/**
 * Leaving out only `Map` makes the compiler demand a title for each new route.
 */
type Titles = Record<Exclude<RouteName, 'Map'>, string> & { Map(params: RouteParams['Map']): string };

/** The title of a bike computer's settings. */
export function settingsOf(maker: 'Bryton' | 'Magene'): string {
  return either(`${maker} settings`, `Réglages du ${maker}`);
}

/** The title of each screen, in the order in which the navigator lists them. */
export const screenTitles: Titles = {
  Home: '',
  LogList: t.logListTitle,
  Map: ({ activity }) => activityTitle(activity),
  Settings: t.settingsTitle,
  Poi: t.poiScreenTitle,
  Route: t.routeScreenTitle,
  GarminRoute: t.garminRouteScreenTitle,
  GarminPoi: t.garminPoiScreenTitle,
  Backup: t.backupScreenTitle,
  SportModes: t.sportModesScreenTitle,
  Firmware: 'Firmware',
  Totals: t.totalsScreenTitle,
  Weight: either('Weight', 'Poids'),
  Health: either('Health', 'Santé'),
  Sleep: either('Sleep & Recovery', 'Sommeil et récupération'),
  Coach: 'Coach',
  Glimra: 'Glimra',
  RouteWeather: either('Weather along the route', 'Météo sur l’itinéraire'),
  RacePlan: either('Race plan', 'Plan de course'),
  OfflineMaps: either('Offline maps', 'Cartes hors ligne'),
  Calendar: t.calendarScreenTitle,
  SmartSensor: t.smartSensorScreenTitle,
  AppZone: t.appZoneScreenTitle,
  Apps: 'Apps',
  WatchSettings: t.ambitSettingsSection,
  Intervals: t.intervalsScreenTitle,
  WorkoutCalendar: t.experimentalWorkoutCalendar,
  Bryton: settingsOf('Bryton'),
  Magene: settingsOf('Magene'),
  Gear: t.gearScreenTitle,
};

/**
 * Empty or missing parts are filtered out before joining, so no separator is left over: a run on 7
 * May 2024 gives "Running · 07/05/2024", without a sport just "07/05/2024". If nothing remains,
 * the joined text is empty and the fallback applies.
 */
export const activityTitle = ({ activity_type, date }: Partial<ShownActivity>): string =>
  [activity_type && sportTitle(activity_type), date && fmtDate(date)].filter(Boolean).join(' · ') ||
  t.mapFallback;
