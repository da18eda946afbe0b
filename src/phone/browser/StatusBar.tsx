import { useEffect } from 'react';
import type { StatusBarProps } from 'react-native';
import { createStore } from '../../base/store.ts';

/** Light or dark, as the app last asked of the phone's own surfaces. None: as the device. */
export const appearance = createStore<{ isDark: boolean | null }>({ isDark: null });

/** Colours what the browser draws around the app: its bars, scroll bars and fields. */
export function StatusBar({ barStyle, backgroundColor }: StatusBarProps) {
  useEffect(() => {
    const isDark = barStyle === 'light-content';
    appearance.set({ isDark });
    document.documentElement.style.colorScheme = isDark ? 'dark' : 'light';
    if (typeof backgroundColor !== 'string') return;
    document.body.style.backgroundColor = backgroundColor;
    document.querySelector('meta[name="theme-color"]')?.setAttribute('content', backgroundColor);
  }, [barStyle, backgroundColor]);
  return null;
}
