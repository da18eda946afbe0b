/*
 * Draws a box and its label inside one button, so tapping the text switches it as well. It keeps
 * no state: a press passes the opposite of `checked` to `onChange`, and the mark appears or goes
 * once the caller passes the new value back.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useColors } from '../theme.tsx';
import { Words } from './Words.tsx';

interface TickProps {
  label: string;
  checked: boolean;
  onChange(checked: boolean): void;
}

/** A checkbox with its label. */
export function Tick({ label, checked, onChange }: TickProps) {
  const colors = useColors();
  // Only the colours differ. The border width is the same in both states, so the label doesn't
  // shift when the box is ticked.
  const box = checked
    ? { backgroundColor: colors.primary, borderColor: colors.primary }
    : { borderColor: colors.mutedText };
  return (
    <Pressable
      role="checkbox"
      aria-checked={checked}
      onPress={() => onChange(!checked)}
      style={({ pressed }) => [styles.tick, pressed && styles.pressed]}
    >
      <View style={[styles.box, box]}>
        {checked && <Text style={[styles.mark, { color: colors.card }]}>✓</Text>}
      </View>
      <Words as="small" style={styles.label}>
        {label}
      </Words>
    </Pressable>
  );
}

/**
 * The box is only 18 wide, but the whole row reacts to a press and is at least 44 high.
 */
const styles = StyleSheet.create({
  tick: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 44, flexShrink: 1 },
  box: {
    width: 18,
    height: 18,
    borderWidth: 1.5,
    borderRadius: 4,
    alignItems: 'center',
    justifyContent: 'center',
  },
  mark: { fontSize: 12, lineHeight: 14, fontWeight: '800' },
  label: { flexShrink: 1 },
  pressed: { opacity: 0.7 },
});
