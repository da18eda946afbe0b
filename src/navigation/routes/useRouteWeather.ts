import { hasScreen } from '../../app/builtScreens.ts';
import { type RoutePoint, useAppNavigation } from '../../app/routes.ts';

/** Opens the screen that forecasts the weather along a route; none while the app has no such screen. */
export function useRouteWeather() {
  const navigation = useAppNavigation();
  if (!hasScreen('RouteWeather')) return null;
  return ({ name, points }: { name: string; points: RoutePoint[] }) =>
    navigation.navigate('RouteWeather', { name, route: points });
}
