import { hasScreen } from '../../app/builtScreens.ts';
import { showError } from '../../app/errors.ts';
import { type RoutePoint, useAppNavigation } from '../../app/routes.ts';

/** Opens the screen that forecasts the weather along a route; none while the app has no such screen. */
export function useRouteWeather() {
  const navigation = useAppNavigation();
  if (!hasScreen('RouteWeather')) return null;
  return async (name: string, line: RoutePoint[] | Promise<RoutePoint[]>): Promise<void> => {
    try {
      navigation.navigate('RouteWeather', { name, route: await line });
    } catch (error) {
      showError(error);
    }
  };
}
