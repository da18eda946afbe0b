import { useEffect, useReducer } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { virtualDesk } from '../../virtual/desk.ts';
import type { IconName } from '../Icon.tsx';
import { ActionTile } from '../kit/ActionTile.tsx';
import { Logo } from '../kit/Logo.tsx';
import { Section } from '../kit/Section.tsx';
import { StatusLine } from '../kit/StatusLine.tsx';
import { type NavItem, NavShell } from '../NavShell.tsx';
import { hasScreen, useAppNavigation } from '../routes.ts';
import { screenTitles } from '../screenTitles.ts';
import { t } from '../texts/texts.ts';
import { v3Spacing } from '../theme.tsx';

const ENTRIES = {
  LogList: 'list',
  Calendar: 'calendar',
  Totals: 'chart',
  Gear: 'cycling',
  Health: 'health',
  Weight: 'weight',
  RacePlan: 'route',
  OfflineMaps: 'map',
  Settings: 'settings',
} as const satisfies Record<string, IconName>;

type Entry = keyof typeof ENTRIES;

/** The start screen while no device can be shown: the ways into the app. */
export function InterimHome() {
  const navigation = useAppNavigation();
  const entries: NavItem[] = (Object.keys(ENTRIES) as Entry[]).filter(hasScreen).map((name) => ({
    id: name,
    label: screenTitles[name],
    icon: ENTRIES[name],
    onPress: () => navigation.navigate(name),
  }));
  const home: NavItem = { id: 'home', label: t.homeNavHome, icon: 'home', onPress: () => {} };
  return (
    <NavShell items={[home, ...entries]} selectedId="home">
      <ScrollView contentContainerStyle={styles.page}>
        <Logo size={96} />
        <View style={styles.tiles}>
          {entries.map(({ id, label, icon, onPress }) => (
            <ActionTile key={id} icon={icon} label={label} onPress={onPress} />
          ))}
        </View>
        <Desk />
      </ScrollView>
    </NavShell>
  );
}

function Desk() {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    // They may have come before this was shown.
    redraw();
    return virtualDesk.subscribe(redraw);
  }, []);
  return virtualDesk.devices().map((device) => (
    <Section key={device.id} title={device.name} description={device.about} style={styles.device}>
      {device.status().map((line) => (
        <StatusLine key={line} text={line} />
      ))}
    </Section>
  ));
}

const styles = StyleSheet.create({
  page: { alignItems: 'center', gap: v3Spacing.large, padding: v3Spacing.medium, paddingTop: 40 },
  device: { width: '100%', maxWidth: 720, marginBottom: 0 },
  tiles: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    gap: v3Spacing.small,
    width: '100%',
    maxWidth: 720,
  },
});
