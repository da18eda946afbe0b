import { DarkTheme, DefaultTheme, type LinkingOptions, NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { useCallback, useEffect, useRef } from 'react';
import { useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { either } from '../base/language.ts';
import { ignoreSecondTap } from '../phone/browser/dialogs.ts';
import { keepScreens, keptScreens } from '../phone/browser/keptScreens.ts';
import { Icon } from './Icon.tsx';
import { prepareScreen } from './prepareScreen.ts';
import type { RouteName, RouteParams } from './routes.ts';
import { ScreenBody } from './ScreenBody.tsx';
import { ScreenFrame } from './ScreenFrame.tsx';
import { ScreenTitle } from './ScreenTitle.tsx';
import { prepareMap, screens } from './screens.ts';
import { screenTitles } from './screenTitles.ts';
import { type Palette, useColors, useThemeMode } from './theme.tsx';

const Stack = createStackNavigator<RouteParams>();

/**
 * The address stays "/", with a number for the depth of the stack. The browser's Back then leaves a screen, and a
 * reload restores the stack.
 */
const linking: LinkingOptions<RouteParams> = {
  prefixes: [],
  getPathFromState: ({ routes }) => (routes.length > 1 ? `/?n=${routes.length}` : '/'),
  getStateFromPath(path) {
    const depth = Number(/[?]n=(\d+)$/.exec(path)?.[1] ?? 1);
    const routes = keptScreens(depth)?.filter(({ name }) => Object.hasOwn(screenTitles, name));
    return routes?.length === depth ? { routes } : undefined;
  },
};

const shownScreens = Object.keys(screenTitles) as RouteName[];

// Loads the first screen while the navigator is still being drawn.
prepareScreen('Home');

/** Has room for a title of two lines, even in large text. */
const headerHeight = (fontScale: number) => Math.max(56, Math.round(48 * fontScale));

export function AppNavigator() {
  const { isDark } = useThemeMode();
  const colors = useColors();
  const { top } = useSafeAreaInsets();
  const { fontScale } = useWindowDimensions();
  const depth = useRef(1);
  const readyMap = useReadyMap(isDark);
  return (
    <NavigationContainer
      linking={linking}
      onStateChange={(state) => {
        const isReplaced = state?.routes.length === depth.current;
        depth.current = state?.routes.length ?? 1;
        readyMap(state?.routes.at(-1)?.name);
        keepScreens((state?.routes ?? []) as Parameters<typeof keepScreens>[0]);
        // Paging through activities takes fast taps, which all count.
        if (!isReplaced) ignoreSecondTap();
      }}
      theme={navigationTheme(isDark, colors)}
      documentTitle={{ formatter: (options) => (options?.title ? `${options.title} – dravik` : 'dravik') }}
    >
      <Stack.Navigator
        initialRouteName="Home"
        screenLayout={({ children, route }) => (
          <ScreenFrame>
            {/* The home screen's main part is inside it, next to the menu. */}
            <ScreenBody role={route.name === 'Home' ? undefined : 'main'}>{children}</ScreenBody>
          </ScreenFrame>
        )}
        screenOptions={{
          headerStyle: { height: headerHeight(fontScale) + top, backgroundColor: colors.card },
          headerTintColor: colors.text,
          headerTitle: ({ children }) => <ScreenTitle>{children}</ScreenTitle>,
          headerShadowVisible: false,
          headerBackAccessibilityLabel: either('Go back', 'Retour'),
          headerBackImage: BackArrow,
          headerLeftContainerStyle: { marginLeft: -6 },
          // Limits the screen to the window's height, so that its lists scroll and not the page.
          cardStyle: { flex: 1, minHeight: 0, overflow: 'hidden', backgroundColor: colors.background },
        }}
      >
        {shownScreens.map((name) => (
          <Stack.Screen
            key={name}
            name={name}
            component={screens[name]}
            options={({ route }) => ({ title: titleOf(name, route.params), headerShown: name !== 'Home' })}
          />
        ))}
      </Stack.Navigator>
    </NavigationContainer>
  );
}

/** Gives priority to what is on the screen. */
const PREPARE_AFTER_MS = 500;

/**
 * Returns a function to call whenever a screen is shown. It keeps a map page ready as long as the screen isn't a map.
 */
function useReadyMap(isDark: boolean): (shown: string | undefined) => void {
  const waiting = useRef(0);
  const shown = useCallback(
    (name: string | undefined) => {
      clearTimeout(waiting.current);
      if (name === 'Map') return;
      waiting.current = window.setTimeout(() => prepareMap(isDark).catch(() => {}), PREPARE_AFTER_MS);
    },
    [isDark],
  );
  useEffect(() => shown(undefined), [shown]);
  return shown;
}

/** Large enough for a finger. */
const BackArrow = ({ tintColor }: { tintColor: string }) => (
  <View style={{ width: 44, height: 44, alignItems: 'center', justifyContent: 'center' }}>
    <Icon name="chevronLeft" size={24} color={tintColor} />
  </View>
);

function titleOf(name: RouteName, params: unknown): string {
  const title = screenTitles[name];
  return typeof title === 'string' ? title : (title as (params: unknown) => string)(params);
}

function navigationTheme(isDark: boolean, colors: Palette): ReactNavigation.Theme {
  const base = isDark ? DarkTheme : DefaultTheme;
  return {
    ...base,
    colors: {
      primary: colors.primary,
      background: colors.background,
      card: colors.card,
      text: colors.text,
      border: colors.border,
      notification: colors.accent,
    },
  };
}
