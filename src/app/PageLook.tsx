import { StatusBar } from 'react-native';
import { useColors, useThemeMode } from './theme.tsx';

/** Styles what surrounds the views: the status bar, scroll bars, the focus ring and what is behind an alert. */
export function PageLook() {
  const { isDark } = useThemeMode();
  const colors = useColors();
  return (
    <>
      <StatusBar barStyle={isDark ? 'light-content' : 'dark-content'} backgroundColor={colors.background} />
      <style>{`
        body { -webkit-tap-highlight-color: transparent; scrollbar-color: ${colors.mutedText} transparent; }
        /* A style without an outline, such as a title's, takes precedence. */
        :where(:focus-visible) { outline: 2px solid ${colors.accent}; outline-offset: 2px; }
        /* The browser scrolls to what takes the focus. This leaves room for the ring. */
        :where(:focus-visible) { scroll-margin: 6px; }
        dialog::backdrop { background: #00000066; }
        @media (prefers-reduced-motion: reduce) { * { transition-duration: 0s !important; } }
      `}</style>
    </>
  );
}
