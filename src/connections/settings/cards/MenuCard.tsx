import type { LayoutChangeEvent } from 'react-native';
import { useExperimental } from '../../../app/experimental.tsx';
import { Section } from '../../../app/kit/Section.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import type { MenuFeature } from '../../../app/menuFeatures.ts';
import { useAppNavigation } from '../../../app/routes.ts';
import { t } from '../../../app/texts/texts.ts';
import { spacing } from '../../../app/theme.tsx';
import { either } from '../../../base/language.ts';
import { isBrytonUsbAvailable } from '../../../devices/bike/bryton/brytonUsb.ts';
import { isMageneAvailable } from '../../../devices/bike/magene/transport.ts';
import { reachesWatches } from '../../../devices/watch/bleLink.ts';
import { isSmartSensorAvailable } from '../../../watchconfig/smartSensor/smartSensor.ts';
import { SidebarSwitch } from './SidebarSwitch.tsx';

/** Both features share one entry in Home's menu. */
const underApps = () =>
  either(
    'In the menu under “Apps” when the watch is connected.',
    'Dans le menu sous « Apps » quand la montre est connectée.',
  );

type FeatureScreen = 'Intervals' | 'AppZone' | 'SmartSensor' | 'Coach' | 'WorkoutCalendar';

const MENU_FEATURE_SWITCHES: {
  flag: MenuFeature;
  title: string;
  description: string;
  /** The screen that opens when the feature is switched on. */
  screen?: FeatureScreen;
  /** Absent for features that are always available. */
  isAvailable?: () => boolean;
}[] = [
  {
    flag: 'racePlan',
    title: either('Race plan', 'Plan de course'),
    description: either(
      'Plans a long ride from its GPX: when you reach each control, the time to spare, weather, sleep and supplies.',
      'Prépare une longue sortie à partir de son GPX : heure à chaque contrôle, marge, météo, sommeil et ravitaillement.',
    ),
  },
  {
    flag: 'glimra',
    title: 'Glimra',
    description: either(
      'A log of fasts, meals and drinks, with charts.',
      'Un journal des jeûnes, des repas et des boissons, avec des graphiques.',
    ),
  },
  {
    flag: 'intervals',
    title: t.intervalsScreenTitle,
    description: either(
      `Times intervals on a Suunto watch. ${underApps()}`,
      `Chronomètre des intervalles sur une montre Suunto. ${underApps()}`,
    ),
    screen: 'Intervals',
    isAvailable: reachesWatches,
  },
  {
    flag: 'appZone',
    title: t.appZoneScreenTitle,
    description: either(
      `Small programs for sport modes: make them, and put them on a Suunto watch. ${underApps()}`,
      `De petits programmes pour les modes sport, à créer et à installer sur une montre Suunto. ${underApps()}`,
    ),
    screen: 'AppZone',
    isAvailable: reachesWatches,
  },
  {
    flag: 'smartSensor',
    title: 'Smart Sensor',
    description: either(
      'The Suunto heart-rate strap, over Bluetooth.',
      'La ceinture cardio Suunto, en Bluetooth.',
    ),
    screen: 'SmartSensor',
    isAvailable: isSmartSensorAvailable,
  },
  {
    flag: 'coach',
    title: 'Coach',
    description: either(
      'Says how ready you are to train today, and answers questions.',
      'Dit si vous êtes prêt à vous entraîner aujourd’hui, et répond à vos questions.',
    ),
    screen: 'Coach',
  },
  {
    flag: 'workoutCalendar',
    title: t.experimentalWorkoutCalendar,
    description: t.experimentalWorkoutCalendarDesc,
    screen: 'WorkoutCalendar',
    isAvailable: () => reachesWatches() || isBrytonUsbAvailable(),
  },
];

/** Which features the home menu shows. */
export function MenuCard({ onLayout }: { onLayout(event: LayoutChangeEvent): void }) {
  const navigation = useAppNavigation();
  const { features, setFeature } = useExperimental();

  return (
    <Section title={either('Show in the menu', 'Afficher dans le menu')} onLayout={onLayout}>
      {MENU_FEATURE_SWITCHES.filter(({ isAvailable }) => isAvailable?.() ?? true).map(
        ({ flag, title, description, screen }) => (
          <SidebarSwitch
            key={flag}
            title={title}
            description={description}
            value={features[flag]}
            onValueChange={(on) => {
              setFeature(flag, on);
              if (on && screen) navigation.navigate(screen);
            }}
            onOpen={screen && (() => navigation.navigate(screen))}
          />
        ),
      )}
      {isMageneAvailable() && (
        <>
          <Words as="strong" level={3} style={{ marginTop: spacing.small }}>
            {either('Devices', 'Appareils')}
          </Words>
          <Words as="small" tone="muted">
            {either(
              'A device that you switch on here gets a card on Home, where you can pair it over Bluetooth. Plugged-in devices always show.',
              'Un appareil activé ici a sa carte sur l’accueil, où vous pouvez l’associer en Bluetooth. Les appareils branchés s’affichent toujours.',
            )}
          </Words>
          <SidebarSwitch
            title="Magene C406"
            description={either('A bike computer, over Bluetooth.', 'Un compteur, en Bluetooth.')}
            value={features.magene}
            onValueChange={(on) => setFeature('magene', on)}
          />
        </>
      )}
      <Words tone="muted">{t.experimentalToggleDesc}</Words>
    </Section>
  );
}
