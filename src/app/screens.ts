import { lazyScreen } from './lazyScreen.tsx';
import { offerScreens } from './prepareScreen.ts';

/** The app's screens, each loaded when it is first shown. Their titles are in `screenTitles.ts`. */
export const screens = offerScreens({
  Route: lazyScreen(() => import('../navigation/routes/RouteScreen.tsx').then((m) => m.RouteScreen)),
  GarminRoute: lazyScreen(() =>
    import('../navigation/garmin/GarminRouteScreen.tsx').then((m) => m.GarminRouteScreen),
  ),
  GarminPoi: lazyScreen(() =>
    import('../navigation/garmin/GarminPoiScreen.tsx').then((m) => m.GarminPoiScreen),
  ),
  Backup: lazyScreen(() => import('../connections/appData/BackupScreen.tsx').then((m) => m.BackupScreen)),
  Poi: lazyScreen(() => import('../navigation/pois/PoiScreen.tsx').then((m) => m.PoiScreen)),
  Home: lazyScreen(() => import('../home/HomeScreen.tsx').then((m) => m.HomeScreen)),
  LogList: lazyScreen(() => import('../library/list/LogListScreen.tsx').then((m) => m.LogListScreen)),
  Map: lazyScreen(() => import('../activity/ActivityMapScreen.tsx').then((m) => m.MapScreen)),
  Totals: lazyScreen(() => import('../library/totals/TotalsScreen.tsx').then((m) => m.TotalsScreen)),
  Weight: lazyScreen(() => import('../health/weight/WeightScreen.tsx').then((m) => m.WeightScreen)),
  Health: lazyScreen(() => import('../health/overview/HealthScreen.tsx').then((m) => m.HealthScreen)),
  Sleep: lazyScreen(() => import('../health/sleep/SleepScreen.tsx').then((m) => m.SleepScreen)),
  OfflineMaps: lazyScreen(() =>
    import('../activity/offline/OfflineMapsScreen.tsx').then((m) => m.OfflineMapsScreen),
  ),
  Calendar: lazyScreen(() => import('../library/calendar/CalendarScreen.tsx').then((m) => m.CalendarScreen)),
  Gear: lazyScreen(() => import('../library/gearScreen/GearScreen.tsx').then((m) => m.GearScreen)),
  Coach: lazyScreen(() => import('../health/coach/CoachScreen.tsx').then((m) => m.CoachScreen)),
  Glimra: lazyScreen(() => import('../health/glimra/GlimraScreen.tsx').then((m) => m.GlimraScreen)),
  RouteWeather: lazyScreen(() =>
    import('../raceplan/routeWeather/RouteWeatherScreen.tsx').then((m) => m.RouteWeatherScreen),
  ),
  Settings: lazyScreen(() =>
    import('../connections/settings/SettingsScreen.tsx').then((m) => m.SettingsScreen),
  ),
  SportModes: lazyScreen(() =>
    import('../watchconfig/sportModes/SportModesScreen.tsx').then((m) => m.SportModesScreen),
  ),
  Bryton: lazyScreen(() => import('../devices/bike/bryton/BrytonScreen.tsx').then((m) => m.BrytonScreen)),
  Magene: lazyScreen(() => import('../devices/bike/magene/MageneScreen.tsx').then((m) => m.MageneScreen)),
  WatchSettings: lazyScreen(() =>
    import('../watchconfig/settings/WatchSettingsScreen.tsx').then((m) => m.WatchSettingsScreen),
  ),
  Firmware: lazyScreen(() =>
    import('../watchconfig/firmware/FirmwareScreen.tsx').then((m) => m.FirmwareScreen),
  ),
  RacePlan: lazyScreen(() => import('../raceplan/screen/RacePlanScreen.tsx').then((m) => m.RacePlanScreen)),
  SmartSensor: lazyScreen(() =>
    import('../watchconfig/smartSensor/SmartSensorScreen.tsx').then((m) => m.SmartSensorScreen),
  ),
  WorkoutCalendar: lazyScreen(() =>
    import('../workouts/calendar/WorkoutCalendarScreen.tsx').then((m) => m.WorkoutCalendarScreen),
  ),
  Apps: lazyScreen(() => import('../workouts/watchapps/AppsScreen.tsx').then((m) => m.AppsScreen)),
  AppZone: lazyScreen(() => import('../workouts/watchapps/AppZoneScreen.tsx').then((m) => m.AppZoneScreen)),
  Intervals: lazyScreen(() =>
    import('../workouts/watchapps/IntervalsScreen.tsx').then((m) => m.IntervalsScreen),
  ),
});

/** Prepares an activity's map, which takes a while to load. */
export const prepareMap = (isDark: boolean): Promise<void> =>
  import('../activity/map/readyMap.ts').then((m) => m.prepareMap(isDark));
