/*
 * Holds the two colour palettes and the shared sizes, and decides which palette the screens use.
 * The provider combines the stored choice with the colour scheme of the device and hands the
 * result down through a context. Components read it through the hooks, and are drawn again when
 * the choice or, in "system" mode, the device's scheme changes the outcome.
 */
import { createContext, type ReactNode, useContext, useMemo, useSyncExternalStore } from 'react';
import { phone } from '../phone/phone.ts';
import { oneOf, preference } from '../phone/preferences.ts';
import { useLastingChoice } from './storedChoice.ts';

export type ThemeMode = 'light' | 'dark' | 'system';

export interface ThemeModeValue {
  mode: ThemeMode;
  setMode(mode: ThemeMode): void;
  isDark: boolean;
}

/** Each colour is "#RRGGBB", because views append two digits for the opacity. */
export interface Palette {
  background: string;
  surface: string;
  card: string;
  cardNested: string;
  border: string;
  borderStrong: string;
  /** The border that makes an input field recognisable. */
  fieldEdge: string;
  /**
   * Too dark for text in the dark palette, where `primaryInk` is a lighter red; in the light
   * palette both are the same.
   */
  primary: string;
  /** For text in the primary colour. */
  primaryInk: string;
  secondary: string;
  accent: string;
  success: string;
  warning: string;
  hard: string;
  error: string;
  text: string;
  mutedText: string;
}

/**
 * The theme test demands a contrast of 4.5 for the text colours and 3 for `fieldEdge` on all four
 * grounds, so a darker ground may call for darker inks too.
 */
export const lightColors: Palette = {
  background: '#ECEDEF',
  surface: '#F3F4F5',
  card: '#FFFFFF',
  cardNested: '#EFF0F2',
  border: '#DADCE0',
  borderStrong: '#C3C6CC',
  fieldEdge: '#82868F',
  primary: '#A3212D',
  primaryInk: '#A3212D',
  secondary: '#5E626B',
  accent: '#C2343F',
  success: '#36734A',
  warning: '#806414',
  hard: '#9E5524',
  error: '#A61E2A',
  text: '#191B1F',
  mutedText: '#5A5E67',
};

export const darkColors: Palette = {
  background: '#0E0F11',
  surface: '#16181B',
  card: '#1C1E22',
  cardNested: '#25282D',
  border: '#2D3036',
  borderStrong: '#3C4048',
  fieldEdge: '#757A84',
  primary: '#CF3E46',
  primaryInk: '#F0757B',
  secondary: '#B3B8C0',
  accent: '#E5595F',
  success: '#5C9E72',
  warning: '#CB9A45',
  hard: '#CE8258',
  error: '#F0757B',
  text: '#EDEEF0',
  mutedText: '#B6BAC2',
};

export const textSize = {
  tiny: 10,
  caption: 11,
  label: 12,
  body: 13,
  bodyLarge: 14,
  subtitle: 15,
  heading: 16,
  title: 18,
  largeTitle: 20,
  display: 24,
} as const;

export const spacing = { small: 8, medium: 16, large: 24 } as const;

export const cornerRadius = { small: 8, card: 16 } as const;

const themeMode = preference<ThemeMode>('corvell:themeMode', oneOf('light', 'dark', 'system'), 'system');

/**
 * What components get outside the provider: light colours, and a `setMode` that does nothing.
 */
export const ThemeModeContext = createContext<ThemeModeValue>({
  mode: 'system',
  setMode: () => {},
  isDark: false,
});

export function ThemeModeProvider({ children }: { children: ReactNode }) {
  const [mode, setMode] = useLastingChoice(themeMode);
  const scheme = useDeviceScheme();
  // The device counts only in "system" mode: with "light" chosen, a dark device still gives false.
  const isDark = mode === 'system' ? scheme === 'dark' : mode === 'dark';
  // Keeps the same object while nothing in it changes; a new one at each render would redraw every
  // component that reads the context.
  const value = useMemo(() => ({ mode, setMode, isDark }), [mode, setMode, isDark]);
  return <ThemeModeContext value={value}>{children}</ThemeModeContext>;
}

export const useThemeMode = (): ThemeModeValue => useContext(ThemeModeContext);

export const useColors = (): Palette => (useThemeMode().isDark ? darkColors : lightColors);

/**
 * Both functions are defined once, outside the component, because React subscribes anew whenever
 * it is given a different subscribe function.
 */
const useDeviceScheme = () => useSyncExternalStore(onDeviceScheme, deviceScheme);

const deviceScheme = () => phone().surroundings.colorScheme();

/**
 * Has to pass on what `onColorScheme` returns, since React calls it to end the subscription.
 */
const onDeviceScheme = (listener: () => void) => phone().surroundings.onColorScheme(listener);
