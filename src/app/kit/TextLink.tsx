import { Pressable, StyleSheet, Text } from 'react-native';
import { useV3Theme, v3Radius, v3Type } from '../theme.tsx';

interface TextLinkProps {
  label: string;
  onPress(): void;
  disabled?: boolean;
  color?: string;
  /** Where the label alone doesn't tell what is meant. */
  accessibilityLabel?: string;
}

export function TextLink(props: TextLinkProps) {
  const { label, onPress, disabled, color, accessibilityLabel = label } = props;
  const colors = useV3Theme();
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
      {/* Many fonts lack the wide plus sign. */}
      <Text style={[styles.label, { color: color ?? colors.primaryInk }]}>{label.replace('＋', '+')}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  link: { justifyContent: 'center', minHeight: 44, paddingHorizontal: 8, borderRadius: v3Radius.small },
  disabled: { opacity: 0.5 },
  pressed: { opacity: 0.6 },
  label: { fontSize: v3Type.body, fontWeight: '600' },
});
