import { showError } from '../../app/errors.ts';
import { useAppNavigation } from '../../app/routes.ts';
import type { RoutePoint } from '../../base/geodesy.ts';

/** Opens the screen that forecasts the weather along a route. */
export function useRouteWeather() {
  const navigation = useAppNavigation();
  return async (name: string, line: RoutePoint[] | Promise<RoutePoint[]>): Promise<void> => {
    try {
      navigation.navigate('RouteWeather', { name, route: await line });
    } catch (error) {
      showError(error);
    }
  };
}
