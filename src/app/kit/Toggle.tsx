/*
 * Draws a switch as a track with a knob at one of its ends. It keeps no state, so after a press
 * the knob moves only once the caller passes the new value back. That changes the knob's `left`,
 * and the transition in its style makes it slide.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { useColors } from '../theme.tsx';
import { TouchArea } from './TouchArea.tsx';

interface ToggleProps {
  value: boolean;
  onValueChange(value: boolean): void;
  disabled?: boolean;
  /**
   * The switch contains no text, so without this it has no name for screen readers.
   */
  accessibilityLabel?: string;
  /** Read out after the label. */
  accessibilityHint?: string;
}

/** Shows the given value, and calls `onValueChange` with the opposite when pressed. */
export function Toggle(props: ToggleProps) {
  const { value, onValueChange, disabled = false, accessibilityLabel, accessibilityHint } = props;
  const colors = useColors();
  return (
    <Pressable
      role="switch"
      aria-label={accessibilityLabel}
      accessibilityHint={accessibilityHint}
      aria-checked={value}
      disabled={disabled}
      onPress={() => onValueChange(!value)}
      style={({ pressed }) => [
        styles.track,
        value
          ? { backgroundColor: colors.primary }
          : { backgroundColor: colors.card, borderWidth: 1, borderColor: colors.mutedText },
        disabled && styles.disabled,
        pressed && styles.pressed,
      ]}
    >
      <TouchArea x={8} y={12} />
      <View
        style={[
          styles.knob,
          value ? { left: 18, backgroundColor: colors.card } : { left: 1, backgroundColor: colors.mutedText },
        ]}
      />
    </Pressable>
  );
}

/**
 * The knob keeps the same distance from both ends. When on, it covers 18 to 34 of the 36, which
 * leaves 2. When off, `left` counts from inside the border, so 1 of border and 1 of offset also
 * make 2.
 */
const styles = StyleSheet.create({
  track: { width: 36, height: 20, borderRadius: 10, justifyContent: 'center', flexShrink: 0 },
  disabled: { opacity: 0.5 },
  pressed: { opacity: 0.8 },
  knob: {
    position: 'absolute',
    width: 16,
    height: 16,
    borderRadius: 8,
    transitionProperty: 'left',
    transitionDuration: '120ms',
  },
});
