import { StatusBar } from 'react-native';
import { useColors, useThemeMode } from './theme.tsx';

/** What is drawn around the views and over them: the status bar, scroll bars, the ring around the focus. */
export function PageLook() {
  const { isDark } = useThemeMode();
  const colors = useColors();
  return (
    <>
      <StatusBar barStyle={isDark ? 'light-content' : 'dark-content'} backgroundColor={colors.background} />
      <style>{`
        body { -webkit-tap-highlight-color: transparent; scrollbar-color: ${colors.mutedText} transparent; }
        /* A style that wants none, such as a title's, goes before it. */
        :where(:focus-visible) { outline: 2px solid ${colors.accent}; outline-offset: 2px; }
        @media (prefers-reduced-motion: reduce) { * { transition-duration: 0s !important; } }
      `}</style>
    </>
  );
}
