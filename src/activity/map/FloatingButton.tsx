import { Pressable, StyleSheet, Text } from 'react-native';
import { Icon, type IconName } from '../../app/Icon.tsx';
import { textSize, useColors } from '../../app/theme.tsx';

interface FloatingButtonProps {
  icon: IconName;
  label: string;
  /** Replaces the label while the button's work is running, during which it can't be pressed. */
  busyText?: string | null;
  /** Shows only the icon, for a map without much room. */
  isSmall?: boolean;
  onPress(): void;
}

/** A button that floats over the map. */
export function FloatingButton({ icon, label, busyText, isSmall, onPress }: FloatingButtonProps) {
  const colors = useColors();
  const isBusy = !!busyText;
  return (
    <Pressable
      role="button"
      aria-label={label.replace('\n', ' ')}
      aria-busy={isBusy}
      disabled={isBusy}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.button,
        { backgroundColor: hovered ? colors.cardNested : colors.card },
        isBusy && styles.busy,
        pressed && styles.pressed,
      ]}
    >
      <Icon name={icon} size={18} color={colors.primaryInk} />
      {(!isSmall || isBusy) && (
        <Text style={[styles.label, { color: colors.text }]}>{busyText || label}</Text>
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minWidth: 44,
    minHeight: 44,
    paddingHorizontal: 14,
    borderRadius: 22,
    boxShadow: '0 2px 8px rgba(0, 0, 0, 0.28)',
  },
  label: { fontSize: textSize.label, lineHeight: 15, fontWeight: '600' },
  busy: { opacity: 0.75 },
  pressed: { opacity: 0.7 },
});
