import { useThemeMode, useV3Theme } from './theme.tsx';

/** What the browser draws around and over the views: status bar, scroll bars, the ring around the focus. */
export function PageLook() {
  const { isDark } = useThemeMode();
  const colors = useV3Theme();
  return (
    <>
      <meta name="theme-color" content={colors.background} />
      <style>{`
        :root { color-scheme: ${isDark ? 'dark' : 'light'}; background: ${colors.background}; }
        body { -webkit-tap-highlight-color: transparent; }
        :focus-visible { outline: 2px solid ${colors.accent}; outline-offset: 2px; }
        @media (prefers-reduced-motion: reduce) { * { transition-duration: 0s !important; } }
      `}</style>
    </>
  );
}
