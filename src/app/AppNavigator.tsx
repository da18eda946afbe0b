import { DarkTheme, DefaultTheme, type LinkingOptions, NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { useRef } from 'react';
import { View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { ignoreSecondTap } from '../phone/browser/dialogs.ts';
import { prepareScreen } from './builtScreens.ts';
import type { RouteName, RouteParams } from './routes.ts';
import { ScreenFrame } from './ScreenFrame.tsx';
import { screens } from './screens.ts';
import { screenTitles } from './screenTitles.ts';
import { useThemeMode, useV3Theme, type V3Palette, v3Type } from './theme.tsx';

const Stack = createStackNavigator<RouteParams>();

/** The address stays "/", with a number of its own for each depth: so the browser's Back pops the stack. */
const linking: LinkingOptions<RouteParams> = {
  prefixes: [],
  getPathFromState: ({ routes }) => (routes.length > 1 ? `/?n=${routes.length}` : '/'),
  getStateFromPath: () => undefined,
};

const shownScreens = (Object.keys(screenTitles) as RouteName[]).flatMap((name) => {
  const Screen = screens[name];
  return Screen ? [{ name, Screen }] : [];
});

// The first screen comes while the navigator is still being drawn.
prepareScreen('Home');

const HEADER_HEIGHT = 56;

export function AppNavigator() {
  const { isDark } = useThemeMode();
  const colors = useV3Theme();
  const { top } = useSafeAreaInsets();
  const depth = useRef(1);
  return (
    <NavigationContainer
      linking={linking}
      onStateChange={(state) => {
        const isReplaced = state?.routes.length === depth.current;
        depth.current = state?.routes.length ?? 1;
        // Who leafs from one activity to the next taps fast, and means each tap.
        if (!isReplaced) ignoreSecondTap();
      }}
      theme={navigationTheme(isDark, colors)}
      documentTitle={{ formatter: (options) => (options?.title ? `${options.title} – dravik` : 'dravik') }}
    >
      <Stack.Navigator
        initialRouteName="Home"
        screenLayout={({ children, route }) => (
          <ScreenFrame>
            {route.name === 'Home' ? (
              children
            ) : (
              <View role="main" style={{ flex: 1 }}>
                {children}
              </View>
            )}
          </ScreenFrame>
        )}
        screenOptions={{
          headerStyle: { height: HEADER_HEIGHT + top, backgroundColor: colors.card },
          headerTintColor: colors.text,
          headerTitleStyle: { fontFamily: 'System', fontSize: v3Type.title, fontWeight: '700' },
          headerShadowVisible: false,
          // Keeps the screen as high as the window, so that its own lists scroll and not the page.
          cardStyle: { flex: 1, minHeight: 0, overflow: 'hidden', backgroundColor: colors.background },
        }}
      >
        {shownScreens.map(({ name, Screen }) => (
          <Stack.Screen
            key={name}
            name={name}
            component={Screen}
            options={({ route }) => ({ title: titleOf(name, route.params), headerShown: name !== 'Home' })}
          />
        ))}
      </Stack.Navigator>
    </NavigationContainer>
  );
}

function titleOf(name: RouteName, params: unknown): string {
  const title = screenTitles[name];
  return typeof title === 'string' ? title : (title as (params: unknown) => string)(params);
}

function navigationTheme(isDark: boolean, colors: V3Palette): ReactNavigation.Theme {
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
