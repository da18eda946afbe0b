import { showError } from '../../app/errors.ts';
import { type RoutePoint, useAppNavigation } from '../../app/routes.ts';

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
