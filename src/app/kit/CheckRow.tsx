/*
 * Draws a pressable label followed by a tick or an empty ring. It holds no state: a press only
 * calls the handler, and the mark changes once the parent passes a new value for it.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Icon } from '../Icon.tsx';
import { cornerRadius, textSize, useColors } from '../theme.tsx';

interface CheckRowProps {
  label: string;
  checked: boolean;
  /**
   * Gets no argument, so the caller derives the new state from the one it passed in.
   */
  onPress(): void;
}

export function CheckRow({ label, checked, onPress }: CheckRowProps) {
  const colors = useColors();
  return (
    <Pressable
      role="checkbox"
      aria-checked={checked}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.row,
        checked && { backgroundColor: `${colors.primary}14` },
        hovered && !checked && { backgroundColor: `${colors.mutedText}1A` },
        pressed && styles.pressed,
      ]}
    >
      <Text style={[styles.label, { color: colors.text }]}>{label}</Text>
      {checked ? (
        <Icon name="check" size={22} color={colors.primary} />
      ) : (
        <View style={[styles.ring, { borderColor: colors.fieldEdge }]} />
      )}
    </Pressable>
  );
}

/**
 * The ring takes 18 + 2 × 2 = 22 across, the same as the tick's size, so toggling doesn't shift
 * the label.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 44,
    paddingHorizontal: 10,
    borderRadius: cornerRadius.small,
  },
  pressed: { opacity: 0.7 },
  // As wide as the icon's ring.
  ring: { width: 18, height: 18, margin: 2, borderWidth: 1.5, borderRadius: 9 },
  label: { flex: 1, fontSize: textSize.bodyLarge },
});
