/*
 * Turns the entries of homeMenu into menu items that open their screens, with the app's navigation
 * and the experimental features filled in.
 */
import { CommonActions } from '@react-navigation/native';
import { useExperimental } from '../app/experimental.tsx';
import type { NavItem } from '../app/NavMenu.tsx';
import { prepareScreen } from '../app/prepareScreen.ts';
import { useAppNavigation } from '../app/routes.ts';
import { homeMenu } from './homeMenu.ts';
import type { HomeState } from './homeState.ts';

export function useHomeMenu(state: HomeState, magene: string | null): NavItem[] {
  const navigation = useAppNavigation();
  const { features } = useExperimental();
  return homeMenu({ state, features, magene }).map(({ route, ...entry }) => ({
    ...entry,
    // The screen's code loads while the finger is still down.
    onPressIn: () => route && prepareScreen(route.name),
    // An entry without a route does nothing here. The route itself is taken out of the item, which
    // gets the two handlers instead.
    onPress: () => {
      if (route) navigation.dispatch(CommonActions.navigate(route.name, route.params));
    },
  }));
}
