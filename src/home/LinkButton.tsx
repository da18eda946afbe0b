import { Pressable, StyleSheet, Text } from 'react-native';
import { Icon, type IconName } from '../app/Icon.tsx';
import { useGrown } from '../app/kit/useGrown.ts';
import { textSize, useColors } from '../app/theme.tsx';

interface LinkButtonProps {
  icon: IconName;
  label: string;
  onPress(): void;
  disabled?: boolean;
  /** Whether it leads out of the app. */
  outside?: boolean;
}

/** A quiet action inside a card. It turns green with the icon "check", once it is done. */
export function LinkButton({ icon, label, onPress, disabled = false, outside = false }: LinkButtonProps) {
  const colors = useColors();
  const minWidth = useGrown(120);
  const color = icon === 'check' ? colors.success : colors.primaryInk;
  return (
    <Pressable
      role={outside ? 'link' : 'button'}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.link,
        { minWidth },
        hovered && !disabled && { backgroundColor: `${color}14` },
        { opacity: disabled ? 0.5 : pressed ? 0.7 : 1 },
      ]}
    >
      <Icon name={icon} size={15} color={color} />
      <Text style={[styles.label, { color }]}>{label}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  link: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    // Two to a row, so that a changing label doesn't move the others.
    flexGrow: 1,
    flexBasis: '46%',
    maxWidth: '100%',
    minHeight: 44,
    paddingHorizontal: 8,
    borderRadius: 8,
  },
  label: { flexShrink: 1, fontSize: textSize.body, fontWeight: '600' },
});
