import { type RouteProp, useRoute } from '@react-navigation/native';
import { type ComponentType, useCallback, useEffect, useRef, useState } from 'react';
import { type LayoutChangeEvent, ScrollView, StyleSheet, View } from 'react-native';
import { AccessKeyCard } from '../../app/AccessKeyCard.tsx';
import { useExperimental } from '../../app/experimental.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { type RouteParams, useAppNavigation } from '../../app/routes.ts';
import { spacing, useColors } from '../../app/theme.tsx';
import { useReadOnFocus } from '../../app/useReadOnFocus.ts';
import { reachesWatches } from '../../devices/watch/bleLink.ts';
import { detectAttachedDeviceType } from '../../devices/watch/connector.ts';
import { phone } from '../../phone/phone.ts';
import { isCatalogAvailable } from '../../workouts/watchapps/catalogue.ts';
import { createAimedScroll, SECTIONS_CARD } from './aimedScroll.ts';
import { AppearanceCard } from './cards/AppearanceCard.tsx';
import { BackupCard } from './cards/BackupCard.tsx';
import { ConnectionsCard } from './cards/ConnectionsCard.tsx';
import { ImportCard } from './cards/ImportCard.tsx';
import { MenuCard } from './cards/MenuCard.tsx';
import {
  COLLAPSIBLE_SECTION_IDS,
  isSectionId,
  loadOpenSections,
  type SectionId,
  toggled,
} from './openSections.ts';
import type { SectionFrame } from './SettingsSection.tsx';
import { AboutSection } from './sections/AboutSection.tsx';
import { ActivitiesSection } from './sections/ActivitiesSection.tsx';
import { CatalogSection } from './sections/CatalogSection.tsx';
import { CoachSection } from './sections/CoachSection.tsx';
import { DatabaseSection } from './sections/DatabaseSection.tsx';
import { ExperimentalSection } from './sections/ExperimentalSection.tsx';
import { FirmwareSection } from './sections/FirmwareSection.tsx';
import { GlimraSection } from './sections/GlimraSection.tsx';
import { HealthSection } from './sections/HealthSection.tsx';
import { MapsSection } from './sections/MapsSection.tsx';
import { TestingSection } from './sections/TestingSection.tsx';
import { WeatherSection } from './sections/WeatherSection.tsx';

const SECTIONS: Record<SectionId, ComponentType<SectionFrame>> = {
  activities: ActivitiesSection,
  health: HealthSection,
  maps: MapsSection,
  weather: WeatherSection,
  glimra: GlimraSection,
  coach: CoachSection,
  database: DatabaseSection,
  catalog: CatalogSection,
  experimental: ExperimentalSection,
  testing: TestingSection,
  firmware: FirmwareSection,
  about: AboutSection,
};

/** The sections that suit this app and the attached devices, in order. */
function useShownSections() {
  const [hasGarmin] = useReadOnFocus(isGarminAttached, false);
  const { features } = useExperimental();
  const isShown: Partial<Record<SectionId, boolean>> = {
    glimra: features.glimra,
    coach: features.coach,
    catalog: isCatalogAvailable() && reachesWatches(),
    experimental: reachesWatches(),
    testing: reachesWatches(),
    firmware: !hasGarmin && reachesWatches(),
  };
  return COLLAPSIBLE_SECTION_IDS.filter((id) => isShown[id] !== false);
}

/** Whether a Garmin watch is attached, or a handheld that appears as a drive. */
const isGarminAttached = async (): Promise<boolean> =>
  !['none', 'ambit'].includes(await detectAttachedDeviceType());

export function SettingsScreen() {
  const colors = useColors();
  const scrollView = useRef<ScrollView>(null);
  const [scroll] = useState(() =>
    createAimedScroll(phone().clock, (y) => scrollView.current?.scrollTo({ y, animated: true })),
  );
  const [openSections, toggle] = useOpenSections();
  useRequestedSection(
    useCallback(
      (id) => {
        if (isSectionId(id)) toggle(id, true);
        scroll.aimAt(id);
      },
      [toggle, scroll],
    ),
  );
  const shown = useShownSections();
  const card = (id: string) => (event: LayoutChangeEvent) =>
    scroll.cardLaidOut(id, event.nativeEvent.layout.y);

  return (
    <View
      style={[styles.screen, { backgroundColor: colors.background }]}
      onPointerDown={scroll.release}
      onWheel={scroll.release}
    >
      <ScrollView ref={scrollView} keyboardShouldPersistTaps="handled" contentContainerStyle={styles.page}>
        <ImportCard />
        <AccessKeyCard />
        <ConnectionsCard onLayout={card('connections')} />
        <AppearanceCard onLayout={card('appearance')} />
        <MenuCard onLayout={card('sidebar')} />
        <BackupCard onLayout={card('backup')} />
        <View onLayout={card(SECTIONS_CARD)}>
          <Card padding={0} style={styles.sections}>
            {shown.map((id, at) => {
              const Section = SECTIONS[id];
              const open = openSections.includes(id);
              return (
                <Section
                  key={id}
                  open={open}
                  onToggle={() => toggle(id, !open)}
                  last={at === shown.length - 1}
                  onLayout={(event) => scroll.sectionLaidOut(id, event.nativeEvent.layout.y)}
                />
              );
            })}
          </Card>
        </View>
      </ScrollView>
    </View>
  );
}

/** The open sections, remembered between visits. */
function useOpenSections(): [readonly string[], (id: SectionId, open: boolean) => void] {
  const [open, setOpen] = useState<readonly string[]>([]);
  const current = useRef(open);
  const update = useCallback((next: readonly string[]) => {
    current.current = next;
    setOpen(next);
  }, []);
  useEffect(() => {
    loadOpenSections(() => current.current).then(update);
  }, [update]);
  const toggle = useCallback(
    (id: SectionId, isOpen: boolean) => update(toggled(current.current, id, isOpen)),
    [update],
  );
  return [open, toggle];
}

/** Handles each request from another screen once, and then clears the parameter. */
function useRequestedSection(onRequest: (id: string) => void): void {
  const navigation = useAppNavigation();
  const section = useRoute<RouteProp<RouteParams, 'Settings'>>().params?.section;
  useEffect(() => {
    if (!section) return;
    onRequest(section);
    navigation.setParams({ section: undefined });
  }, [section, onRequest, navigation]);
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  page: {
    width: '100%',
    maxWidth: 760,
    alignSelf: 'center',
    padding: spacing.medium,
    gap: spacing.medium,
  },
  sections: { overflow: 'hidden' },
});
