import { useNavigation } from '@react-navigation/native';
import type { StackNavigationProp } from '@react-navigation/stack';
import type { RoutePoint } from '../base/geodesy.ts';
import type { GarminConnection } from '../phone/modules/garmin.ts';

/** What the screen "Map" reads of an activity; list items and database rows both have it. */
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
  /** `mode`: the position of the one that the editor shows; the list of all of them without. */
  SportModes: { mode?: number } | undefined;
  Firmware: undefined;
  Totals: undefined;
  Weight: undefined;
  Health: undefined;
  Sleep: undefined;
  Coach: undefined;
  Glimra: undefined;
  /** `paceKmh`: how fast somebody goes there; a usual ride without it. */
  RouteWeather: { route?: RoutePoint[]; name?: string; paceKmh?: number } | undefined;
  RacePlan: undefined;
  OfflineMaps: undefined;
  Calendar: undefined;
  SmartSensor: undefined;
  AppZone: undefined;
  Apps: undefined;
  WatchSettings: undefined;
  Intervals: undefined;
  /** `magene`: the bike computer's Bluetooth address. */
  WorkoutCalendar: { watch?: boolean; bryton?: boolean; magene?: string | null } | undefined;
  Bryton: undefined;
  Magene: undefined;
  Gear: undefined;
};

export type RouteName = keyof RouteParams;

export const useAppNavigation = () => useNavigation<StackNavigationProp<RouteParams>>();
