import { CommonActions } from '@react-navigation/native';
import { useExperimental } from '../app/experimental.tsx';
import type { NavItem } from '../app/NavMenu.tsx';
import { prepareScreen } from '../app/prepareScreen.ts';
import { useAppNavigation } from '../app/routes.ts';
import { isSmartSensorAvailable } from '../watchconfig/smartSensor/smartSensor.ts';
import { homeMenu } from './homeMenu.ts';
import type { HomeState } from './homeState.ts';

export function useHomeMenu(state: HomeState, magene: string | null): NavItem[] {
  const navigation = useAppNavigation();
  const { features } = useExperimental();
  const shown = { ...features, smartSensor: features.smartSensor && isSmartSensorAvailable() };
  return homeMenu({ state, features: shown, magene }).map(({ route, ...entry }) => ({
    ...entry,
    // The screen's code comes while the finger is still down.
    onPressIn: () => route && prepareScreen(route.name),
    onPress: () => {
      if (route) navigation.dispatch(CommonActions.navigate(route.name, route.params));
    },
  }));
}
