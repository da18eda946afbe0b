import { useEffect } from 'react';
import type { StatusBarProps } from 'react-native';
import { createStore } from '../../base/store.ts';

/** Whether the app last asked for dark system bars. Null follows the device. */
export const appearance = createStore<{ isDark: boolean | null }>({ isDark: null });

/** Sets the colours of what the browser draws around the app: its bars, scroll bars and fields. */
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
