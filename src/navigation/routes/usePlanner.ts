import { hasScreen } from '../../app/builtScreens.ts';
import { type RoutePoint, useAppNavigation } from '../../app/routes.ts';

/** Opens the screen that forecasts the weather along a route; none while the app has no such screen. */
export function usePlanner() {
  const navigation = useAppNavigation();
  if (!hasScreen('RouteWeather')) return null;
  return (route?: { name: string; points: RoutePoint[] }) =>
    navigation.navigate('RouteWeather', route && { name: route.name, route: route.points });
}
