/*
 * Puts all samples on one page twice, once in the light and once in the dark theme. Sheet sets up
 * the safe area and a navigator whose single screen is BothThemes. That screen wraps two copies of
 * Samples in Themed, which fixes the theme for everything below it. The copies are separate
 * component instances, so a toggle switched in one leaves the other as it was.
 */
import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { PageLook } from '../app/PageLook.tsx';
import { spacing, type ThemeMode, ThemeModeContext, textSize, useColors } from '../app/theme.tsx';
import { ChartSamples } from './ChartSamples.tsx';
import { ColourSamples, TypeSamples } from './ColourSamples.tsx';
import {
  ButtonSamples,
  InputSamples,
  MarkSamples,
  MenuSamples,
  RefreshSample,
  TileSamples,
} from './ControlSamples.tsx';
import { IconSamples } from './IconSamples.tsx';
import { FaceSamples, FigureSamples, LayoutSamples, RowSamples, TextSamples } from './RowSamples.tsx';
import { TrackSamples } from './TrackSamples.tsx';

const Stack = createStackNavigator();
/**
 * Window width from which the themes share a row. At 760 each gets about 380, while at 759 they
 * are stacked.
 */
const SIDE_BY_SIDE_FROM = 760;

/** Every shared control and icon in both themes. Look here before you build a screen. */
export function Sheet() {
  return (
    <SafeAreaProvider>
      <PageLook />
      <NavigationContainer documentTitle={{ formatter: () => 'dravik – controls and icons' }}>
        <Stack.Navigator screenOptions={{ headerShown: false, cardStyle: { flex: 1 } }}>
          <Stack.Screen name="Sheet" component={BothThemes} />
        </Stack.Navigator>
      </NavigationContainer>
    </SafeAreaProvider>
  );
}

/**
 * useWindowDimensions renders this again when the window is resized, so the layout follows. Below
 * the limit the style expression is false, which React Native ignores, and the default column
 * remains.
 */
function BothThemes() {
  const { width } = useWindowDimensions();
  return (
    <ScrollView contentContainerStyle={width >= SIDE_BY_SIDE_FROM && styles.sideBySide}>
      <Themed mode="light">
        <Samples title="Light" />
      </Themed>
      <Themed mode="dark">
        <Samples title="Dark" />
      </Themed>
    </ScrollView>
  );
}

/**
 * setMode does nothing, so a control below can't switch the theme and the two halves keep their
 * modes. isDark must agree with mode, which is why it is derived from it here.
 */
function Themed({ mode, children }: { mode: ThemeMode; children: ReactNode }) {
  return (
    <ThemeModeContext value={{ mode, setMode: () => {}, isDark: mode === 'dark' }}>
      {children}
    </ThemeModeContext>
  );
}

/**
 * A component of its own so that useColors is called below the context that Themed provides.
 * Called in BothThemes, it would run outside both themes. The background is painted here because
 * the two halves need different ones.
 */
function Samples({ title }: { title: string }) {
  const colors = useColors();
  return (
    <View role="region" aria-label={title} style={[styles.samples, { backgroundColor: colors.background }]}>
      <Text role="heading" aria-level={1} style={[styles.title, { color: colors.text }]}>
        {title}
      </Text>
      <ColourSamples />
      <TypeSamples />
      <TextSamples />
      <ButtonSamples />
      <TileSamples />
      <InputSamples />
      <MarkSamples />
      <RowSamples />
      <FigureSamples />
      <LayoutSamples />
      <FaceSamples />
      <MenuSamples />
      <RefreshSample />
      <TrackSamples />
      <ChartSamples />
      <IconSamples />
    </View>
  );
}

/**
 * minWidth: 0 lets a half become narrower than its content in a browser. Without it, a wide sample
 * could push the two halves out of their equal shares.
 */
const styles = StyleSheet.create({
  sideBySide: { flexDirection: 'row' },
  samples: { flex: 1, minWidth: 0, gap: spacing.medium, padding: spacing.medium },
  title: { marginVertical: spacing.small, fontSize: textSize.display, fontWeight: '700' },
});
