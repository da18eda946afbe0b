/*
 * Lists devices as lines with a coloured dot: a fixed, muted one for the Suunto and a green-lit
 * one for the attached Garmin. The detected device type only chooses the wording of the second
 * line.
 */
import { StyleSheet, Text, View } from 'react-native';
import { textSize, useColors } from '../../../app/theme.tsx';
import { useReadOnFocus } from '../../../app/useReadOnFocus.ts';
import { either } from '../../../base/language.ts';
import { detectAttachedDeviceType } from '../../../devices/watch/connector.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';

/** What the app can read, shown while a Garmin device is attached. */
export function DevicesSection(frame: SectionFrame) {
  const colors = useColors();
  // Starts as 'garmin-storage', so the eTrex wording shows until detection has answered.
  const [attached] = useReadOnFocus(detectAttachedDeviceType, 'garmin-storage');
  // Only 'garmin' means a watch here; each other value, null included, reads as a connected eTrex.
  // The section therefore relies on being rendered only while a Garmin device is attached.
  const connected =
    attached === 'garmin'
      ? either('Garmin watch — connected', 'Montre Garmin — connectée')
      : either('Garmin eTrex — connected', 'Garmin eTrex — connecté');
  return (
    <SettingsSection
      title={either('Compatible devices', 'Appareils compatibles')}
      icon="settings"
      summary={either(
        'What the app can read, and how it connects',
        'Ce que l’appli sait lire et comment elle se connecte',
      )}
      {...frame}
    >
      <Line dot={colors.mutedText} color={colors.mutedText} text="Suunto Ambit 3 (USB)" />
      <Line dot={colors.success} color={colors.text} text={connected} />
    </SettingsSection>
  );
}

/**
 * Dot and text have separate colours, so that the connected line can have a success dot beside
 * text in the normal colour.
 */
const Line = ({ dot, color, text }: { dot: string; color: string; text: string }) => (
  <View style={styles.line}>
    <View style={[styles.dot, { backgroundColor: dot }]} />
    <Text style={[styles.text, { color }]}>{text}</Text>
  </View>
);

/**
 * A borderRadius of half the 8-point side makes the dot round.
 */
const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  text: { fontSize: textSize.label },
});
