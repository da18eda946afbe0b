/*
 * Draws a button that looks like coloured text, with a background only while the pointer is over
 * it and it isn't disabled. The shown label and the name for screen readers can differ.
 */
import { Pressable, StyleSheet, Text } from 'react-native';
import { cornerRadius, textSize, useColors } from '../theme.tsx';

interface TextLinkProps {
  label: string;
  onPress(): void;
  disabled?: boolean;
  color?: string;
  /** For labels that don't say enough by themselves. */
  accessibilityLabel?: string;
}

export function TextLink(props: TextLinkProps) {
  // Falls back to the label as it was passed, before the plus sign is replaced for display.
  const { label, onPress, disabled, color, accessibilityLabel = label } = props;
  // The hover tint appends two hex digits for the opacity to `mutedText`, so that colour has to be
  // written as `#RRGGBB`.
  const colors = useColors();
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.link,
        hovered && !disabled && { backgroundColor: `${colors.mutedText}14` },
        disabled && styles.disabled,
        pressed && styles.pressed,
      ]}
    >
      {/* Many fonts don't have the wide plus sign. */}
      <Text style={[styles.label, { color: color ?? colors.primaryInk }]}>{label.replace('＋', '+')}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  link: { justifyContent: 'center', minHeight: 44, paddingHorizontal: 8, borderRadius: cornerRadius.small },
  disabled: { opacity: 0.5 },
  pressed: { opacity: 0.6 },
  label: { fontSize: textSize.body, fontWeight: '600' },
});
