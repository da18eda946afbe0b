/*
 * Draws a pressable line with a label and an optional icon, either as a plain action or as one of
 * several choices. Whether `isCurrent` is given at all decides which: undefined means an action
 * with the given role, while true or false makes it a radio and overrides that role.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Icon } from '../Icon.tsx';
import { cornerRadius, textSize, useColors } from '../theme.tsx';

interface MenuRowProps {
  label: string;
  icon?: string;
  /** Shows a tick. For rows that are choices. */
  isCurrent?: boolean;
  color?: string;
  disabled?: boolean;
  /** "menuitem" inside a menu. */
  role?: 'button' | 'menuitem';
  onPress(): void;
}

/** A row of a small menu dialog. */
export function MenuRow(props: MenuRowProps) {
  const { label, icon, isCurrent, color, disabled = false, role = 'button', onPress } = props;
  const colors = useColors();
  // Disabled wins over the caller's colour, which wins over the highlight of the current choice. A
  // current row with its own colour is therefore marked by the tick and bold text alone.
  const ink = disabled ? colors.mutedText : (color ?? (isCurrent ? colors.primaryInk : colors.text));
  return (
    <Pressable
      {...(isCurrent === undefined ? { role } : { role: 'radio', 'aria-checked': isCurrent })}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.row,
        hovered && !disabled && { backgroundColor: `${colors.mutedText}1A` },
        pressed && { backgroundColor: `${colors.primary}26` },
      ]}
    >
      {isCurrent !== undefined && (
        <View style={styles.tick}>{isCurrent && <Icon name="check" size={16} color={colors.primary} />}</View>
      )}
      {icon && <Icon name={icon} size={18} color={ink} />}
      <Text style={[styles.label, { color: ink, fontWeight: isCurrent ? '700' : '400' }]}>{label}</Text>
    </Pressable>
  );
}

/**
 * The tick's width is reserved in unticked choices too, so that their labels line up.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 44,
    marginHorizontal: 6,
    paddingHorizontal: 12,
    borderRadius: cornerRadius.small,
  },
  tick: { width: 16 },
  label: { flexShrink: 1, fontSize: textSize.subtitle },
});
