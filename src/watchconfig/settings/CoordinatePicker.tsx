/*
 * Fills the screen with a modal that holds a map page in a web view and, below it, a bar with the
 * chosen point in writing. The page runs a script of its own and reports each choice as a text
 * message, which updates the point held here. The caller gets that point only when the user
 * confirms it. Cancelling, or closing the modal through the system, calls onCancel and hands over
 * no place.
 */
import { useMemo, useState } from 'react';
import { Modal, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Button } from '../../app/kit/Button.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { spacing, useColors, useThemeMode } from '../../app/theme.tsx';
import type { Place } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { writtenPlace } from '../../base/typedPlace.ts';
import { buildMapPage, pageTiles } from '../../maps/mapPageKit.ts';
import { useMapProvider } from '../../maps/mapProvider.ts';
import { recordIn } from '../../phone/answers.ts';
import { WebPage } from '../../phone/WebPage.tsx';
import type { CoordinatePageSettings } from './page/coordinatePage.ts';
import script from './page/coordinatePage.ts?page';

interface CoordinatePickerProps {
  initialLat: number;
  initialLon: number;
  onCancel(): void;
  onPick(place: Place): void;
}

/** Lets the user choose a point on a map that fills the screen. */
export function CoordinatePicker({ initialLat, initialLon, onCancel, onPick }: CoordinatePickerProps) {
  const colors = useColors();
  const { isDark } = useThemeMode();
  const { top, bottom } = useSafeAreaInsets();
  const provider = useMapProvider();
  // Seeded once, when the picker mounts, so confirming without touching the map returns the
  // starting point.
  const [point, setPoint] = useState({ lat: initialLat, lon: initialLon });
  // The chosen point is left out of the page's settings and of the dependencies: otherwise each
  // choice would build a new page and load the map afresh under the user's finger. While there is
  // no provider the map area stays empty, but the bar can still be used.
  const html = useMemo(() => {
    if (!provider) return null;
    const settings: CoordinatePageSettings = {
      tiles: pageTiles(),
      provider,
      start: [initialLat, initialLon],
    };
    return buildMapPage({ script, settings, isDark });
  }, [provider, isDark, initialLat, initialLon]);

  // Messages come as plain text from the page, so their fields are checked before use. A message
  // of another type, or one without two numbers, leaves the point as it was.
  const hear = (text: string) => {
    const { type, lat, lon } = recordIn(text);
    if (type === 'PICK' && typeof lat === 'number' && typeof lon === 'number') setPoint({ lat, lon });
  };
  const title = either('Choose a point', 'Choisir un point');
  return (
    <Modal visible aria-label={title} animationType="slide" onRequestClose={onCancel}>
      <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: top }]}>
        <View style={styles.map}>
          {html && (
            <WebPage
              html={html}
              label={either('Map', 'Carte')}
              onMessage={hear}
              style={StyleSheet.absoluteFill}
            />
          )}
        </View>
        <View style={[styles.bar, { paddingBottom: spacing.medium + bottom }]}>
          <Words as="strong" align="center" tabular live>
            {writtenPlace(point)}
          </Words>
          <Row style={styles.buttons}>
            <Button label={t.cancel} variant="text" tone="muted" grow={false} onPress={onCancel} />
            <Button
              label={either('Use this point', 'Utiliser ce point')}
              grow={false}
              onPress={() => onPick(point)}
            />
          </Row>
        </View>
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  map: { flex: 1 },
  bar: { gap: 10, padding: spacing.medium },
  buttons: { justifyContent: 'flex-end' },
});
