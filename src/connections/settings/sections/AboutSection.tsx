/*
 * Shows the app's version, a disclaimer and the list of credits, each of which opens its site when
 * tapped. The list is put together once, when the module loads, from fixed entries and the credits
 * of the map providers; a provider without one adds nothing. `AboutSection` turns each entry into
 * a `CreditRow`.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { Words } from '../../../app/kit/Words.tsx';
import { t } from '../../../app/texts/texts.ts';
import { useColors } from '../../../app/theme.tsx';
import { APP_VERSION } from '../../../app/version.ts';
import { either } from '../../../base/language.ts';
import { MAP_PROVIDER_KEYS, mapProviderOf } from '../../../maps/mapProvider.ts';
import { phone } from '../../../phone/phone.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';

interface Credit {
  /**
   * Also serves as the React key of the row, so no two credits may share a name, including those
   * that come from the map providers.
   */
  name: string;
  /**
   * Opened as it is when the row is tapped.
   */
  url: string;
  /**
   * Already in the user's language: `either` picks the text when the list is built, not when the
   * row is drawn.
   */
  description: string;
}

/** The people and projects whose work and data the app uses. */
const CREDITS: Credit[] = [
  {
    name: 'OpenStreetMap contributors',
    url: 'https://www.openstreetmap.org/copyright',
    description: either(
      'The map of the world behind most tiles, and the place names.',
      'La carte du monde derrière la plupart des tuiles, et les noms de lieux.',
    ),
  },
  ...MAP_PROVIDER_KEYS.flatMap((key) => mapProviderOf(key).credit ?? []),
  {
    name: 'Open-Meteo',
    url: 'https://open-meteo.com',
    description: either('Weather forecasts and archives.', 'Prévisions et archives météo.'),
  },
  {
    name: 'timezone-boundary-builder',
    url: 'https://github.com/evansiroky/timezone-boundary-builder',
    description: either(
      'Time zones for race plans, under the Open Database License.',
      'Fuseaux horaires des plans de course, sous licence ODbL.',
    ),
  },
  {
    name: 'Open Food Facts',
    url: 'https://world.openfoodfacts.org/terms-of-use',
    description: either(
      'Packaged foods and their nutrition facts, under the Open Database License.',
      'Aliments emballés et leurs valeurs nutritives, sous licence ODbL.',
    ),
  },
  {
    name: 'USDA FoodData Central',
    url: 'https://fdc.nal.usda.gov',
    description: either(
      'Generic foods and their nutrition facts.',
      'Aliments génériques et leurs valeurs nutritives.',
    ),
  },
  {
    name: 'Leaflet',
    url: 'https://leafletjs.com',
    description: either('The map library inside the map pages.', 'La bibliothèque des pages de cartes.'),
  },
  {
    name: 'React, React Native, React Native for Web, React Navigation',
    url: 'https://reactnative.dev',
    description: either('The framework that the screens are built with.', 'Le socle des écrans.'),
  },
  {
    name: 'SQLite',
    url: 'https://sqlite.org',
    description: either('The database that holds the activity library.', 'La base de données des activités.'),
  },
  {
    name: 'ZXing',
    url: 'https://github.com/zxing/zxing',
    description: either('Barcode reading.', 'Lecture des codes-barres.'),
  },
  {
    name: 'PDF.js',
    url: 'https://mozilla.github.io/pdf.js',
    description: either('Reading roadbooks.', 'Lecture des roadbooks.'),
  },
];

/**
 * `frame` is spread after the title, icon and summary, so a property of the same name in it would
 * win over them.
 */
export function AboutSection(frame: SectionFrame) {
  const colors = useColors();
  // Used twice: as the summary of the section and as the first line of its content.
  const version = t.aboutVersion(APP_VERSION);
  return (
    <SettingsSection title={t.aboutSection} icon="info" summary={version} {...frame}>
      <Words as="strong">{version}</Words>
      <Words tone="muted">{t.aboutDisclaimer}</Words>
      <View style={[styles.rule, { backgroundColor: colors.border }]} />
      <Words as="strong" level={3}>
        {t.aboutCreditsSection}
      </Words>
      <Words tone="muted">{t.aboutCreditsIntro}</Words>
      {CREDITS.map((credit) => (
        <CreditRow key={credit.name} {...credit} />
      ))}
    </SettingsSection>
  );
}

/**
 * The whole row is the link, not just the underlined name. If the address can't be opened, nothing
 * happens: the error is swallowed, because a credit that doesn't open needs no alert.
 */
function CreditRow({ name, url, description }: Credit) {
  return (
    <Pressable
      role="link"
      style={styles.credit}
      onPress={() =>
        phone()
          .links.open(url)
          .catch(() => {})
      }
    >
      <Words style={styles.name}>{name}</Words>
      <Words as="small" tone="muted">
        {description}
      </Words>
    </Pressable>
  );
}

/**
 * The colour of the rule is missing here because it depends on the theme. These styles are created
 * once, while `AboutSection` adds the colour at each render.
 */
const styles = StyleSheet.create({
  rule: { height: 1, marginTop: 6 },
  credit: { gap: 2 },
  name: { fontWeight: '700', textDecorationLine: 'underline' },
});
