/*
 * Shows the demo devices as a radio list in a modal card and reports the chosen variant. The
 * picker keeps no state: the parent decides whether it is visible and which variant is current,
 * and learns of a choice through onPick, followed by onClose. Each entry is drawn by DeviceRow,
 * which knows only its own device and whether it is chosen.
 */
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { Icon } from '../../../app/Icon.tsx';
import { ModalCard } from '../../../app/kit/ModalCard.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { t } from '../../../app/texts/texts.ts';
import { textSize, useColors } from '../../../app/theme.tsx';
import { percentText } from '../../../base/figures.ts';
import { DEMO_DEVICES, type DemoDevice } from '../../../devices/watch/demo.tsx';

interface DemoDevicePickerProps {
  /**
   * The picker can't hide itself: the parent has to set this to false when onClose is called.
   */
  visible: boolean;
  /**
   * Compared with each device's variant. If it matches none, no row is checked.
   */
  currentVariant: string;
  onPick(variant: string): void;
  /**
   * Called after a pick, and also handed to the card for closing without one, so it must not be
   * taken as a sign that something was chosen.
   */
  onClose(): void;
}

export function DemoDevicePicker({ visible, currentVariant, onPick, onClose }: DemoDevicePickerProps) {
  return (
    <ModalCard visible={visible} label={t.demoPickTitle} onClose={onClose} style={styles.card}>
      <Words as="caption" tone="muted" level={2} style={styles.title}>
        {t.demoPickTitle}
      </Words>
      <ScrollView role="radiogroup" showsVerticalScrollIndicator={false}>
        {DEMO_DEVICES.map((device) => (
          <DeviceRow
            key={device.variant}
            device={device}
            chosen={device.variant === currentVariant}
            onPress={() => {
              // Reports the choice before closing, so the parent has the new variant by the time
              // it hides the card. Pressing the row that is already chosen does the same.
              onPick(device.variant);
              onClose();
            }}
          />
        ))}
      </ScrollView>
    </ModalCard>
  );
}

/**
 * The aria-label holds only the name, while firmware and battery are in the visible text. The
 * check icon is drawn in the chosen row alone, but its box is there in each row, so the names stay
 * aligned.
 */
function DeviceRow({ device, chosen, onPress }: { device: DemoDevice; chosen: boolean; onPress(): void }) {
  const colors = useColors();
  return (
    <Pressable
      role="radio"
      aria-checked={chosen}
      aria-label={device.name}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && { backgroundColor: colors.cardNested }]}
    >
      <View style={styles.check}>{chosen && <Icon name="check" size={18} color={colors.primary} />}</View>
      <View style={styles.texts}>
        <Text style={[styles.name, { color: chosen ? colors.primaryInk : colors.text }]}>{device.name}</Text>
        <Text style={[styles.details, { color: colors.mutedText }]}>
          {`firmware ${device.fwVersion} · ${percentText(device.battery)}`}
        </Text>
      </View>
      <Icon name="watch" size={22} color={colors.mutedText} />
    </Pressable>
  );
}

/**
 * The check box is 20 wide for an icon of 18, so a row doesn't shift when it becomes chosen. In
 * texts, flex: 1 takes up the free width and pushes the watch icon to the right edge. The card's
 * maxHeight keeps a long list within the screen, where the ScrollView takes over.
 */
const styles = StyleSheet.create({
  card: { maxWidth: 380, maxHeight: '80%', paddingVertical: 12 },
  title: { paddingHorizontal: 16, paddingBottom: 8 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingHorizontal: 16, minHeight: 56 },
  check: { width: 20 },
  texts: { flex: 1, gap: 2 },
  name: { fontSize: textSize.bodyLarge, fontWeight: '600' },
  details: { fontSize: textSize.label },
});
