import { Pressable, StyleSheet, View } from 'react-native';
import { Toggle } from './Toggle.tsx';
import { Words } from './Words.tsx';

interface SwitchLineProps {
  value: boolean;
  onValueChange(value: boolean): void;
  label: string;
  /** Read out before the label. */
  a11yLabel?: string;
  /** Colours the label according to the state. */
  accent?: boolean;
}

/** A toggle with a text next to it. Tapping the text switches it too. */
export function SwitchLine({ value, onValueChange, label, a11yLabel, accent = false }: SwitchLineProps) {
  const accentTone = value ? 'primary' : 'muted';
  return (
    <View style={styles.line}>
      <Toggle
        value={value}
        onValueChange={onValueChange}
        accessibilityLabel={a11yLabel ?? label}
        accessibilityHint={a11yLabel && label}
      />
      <Pressable aria-hidden tabIndex={-1} style={styles.grow} onPress={() => onValueChange(!value)}>
        <Words tone={accent ? accentTone : 'text'}>{label}</Words>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  line: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 32 },
  grow: { flex: 1 },
});
