import { useEffect } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { AppNavigator } from './AppNavigator.tsx';
import { ExperimentalProvider } from './experimental.tsx';
import { takeLinks } from './linkIntake.ts';
import { PageLook } from './PageLook.tsx';
import { ThemeModeProvider } from './theme.tsx';

export function App() {
  return (
    <ThemeModeProvider>
      <ExperimentalProvider>
        <AppShell />
      </ExperimentalProvider>
    </ThemeModeProvider>
  );
}

function AppShell() {
  useEffect(takeLinks, []);
  return (
    <SafeAreaProvider>
      <PageLook />
      <AppNavigator />
    </SafeAreaProvider>
  );
}
