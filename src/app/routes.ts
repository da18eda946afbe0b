import { useNavigation } from '@react-navigation/native';
import type { StackNavigationProp } from '@react-navigation/stack';
import type { RoutePoint } from '../base/geodesy.ts';
import type { GarminConnection } from '../phone/modules/garmin.ts';

/** The fields of an activity that the screen "Map" needs. List items and database rows both have them. */
export interface ShownActivity {
  id: string;
  gpx_path: string;
  date: string;
  activity_type: string;
  distance_m: number;
  duration_s: number;
  d_plus: number;
  energy_kcal?: number;
}

/** The parameters of each screen; a screen reads its own with `useRoute`. */
export type RouteParams = {
  Home: undefined;
  LogList: undefined;
  Map: { activity: ShownActivity };
  Settings: { section?: string } | undefined;
  Poi: undefined;
  Route: { send?: { name: string; points: RoutePoint[] } } | undefined;
  GarminRoute: { info: GarminConnection };
  GarminPoi: { info: GarminConnection };
  Backup: { deviceModel?: string } | undefined;
  /** `mode` is the position of the mode to edit. Without it, the screen lists all modes. */
  SportModes: { mode?: number } | undefined;
  Firmware: undefined;
  Totals: undefined;
  Weight: undefined;
  Health: undefined;
  Sleep: undefined;
  Coach: undefined;
  Glimra: undefined;
  /** `paceKmh` is the speed on the route. Without it, the speed of a usual ride applies. */
  RouteWeather: { route?: RoutePoint[]; name?: string; paceKmh?: number } | undefined;
  RacePlan: undefined;
  OfflineMaps: undefined;
  Calendar: undefined;
  SmartSensor: undefined;
  AppZone: undefined;
  Apps: undefined;
  WatchSettings: undefined;
  Intervals: undefined;
  /** `magene` is the bike computer's Bluetooth address. */
  WorkoutCalendar: { watch?: boolean; bryton?: boolean; magene?: string | null } | undefined;
  Bryton: undefined;
  Magene: undefined;
  Gear: undefined;
};

export type RouteName = keyof RouteParams;

export const useAppNavigation = () => useNavigation<StackNavigationProp<RouteParams>>();
