import { Pressable, StyleSheet, Text } from 'react-native';
import { useV3Theme, v3Radius, v3Type } from '../theme.tsx';

interface TextLinkProps {
  label: string;
  onPress(): void;
  color?: string;
  /** Where the label alone doesn't tell what is meant. */
  accessibilityLabel?: string;
}

export function TextLink({ label, onPress, color, accessibilityLabel = label }: TextLinkProps) {
  const colors = useV3Theme();
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.link,
        hovered && { backgroundColor: `${colors.mutedText}14` },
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
  pressed: { opacity: 0.6 },
  label: { fontSize: v3Type.body, fontWeight: '600' },
});
