import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Icon } from '../Icon.tsx';
import { textSize, useColors } from '../theme.tsx';
import { TouchArea } from './TouchArea.tsx';
import { useGrown } from './useGrown.ts';

interface PickChipProps {
  label: string;
  /** The name for screen readers, if the label is only a symbol. */
  name?: string;
  /** Left out for a chip that isn't a choice but an action. */
  picked?: boolean;
  onPress(): void;
  disabled?: boolean;
  icon?: string;
  /** The colour of a small dot before the label. */
  dot?: string;
  /** "radio" inside a radio group, where exactly one is picked. */
  role?: 'button' | 'radio';
}

/** One of several choices. A tap picks it. */
export function PickChip(props: PickChipProps) {
  const { label, name, picked, onPress, disabled = false, icon, dot, role = 'button' } = props;
  const colors = useColors();
  const maxWidth = useGrown(260);
  const color = picked ? colors.primaryInk : colors.text;
  return (
    <Pressable
      role={role}
      aria-label={name}
      {...(role === 'radio' ? { 'aria-checked': picked } : { 'aria-pressed': picked })}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.chip,
        {
          borderColor: picked ? colors.primary : colors.border,
          backgroundColor: picked
            ? `${colors.primary}1F`
            : hovered && !disabled
              ? colors.cardNested
              : colors.card,
        },
        disabled && styles.disabled,
        pressed && styles.pressed,
      ]}
    >
      <TouchArea y={5} />
      {icon && <Icon name={icon} size={15} color={color} />}
      {dot && <View style={[styles.dot, { backgroundColor: dot }]} />}
      <Text numberOfLines={2} style={[styles.label, { color, maxWidth, fontWeight: picked ? '700' : '500' }]}>
        {label}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 36,
    maxWidth: '100%',
    paddingHorizontal: 13,
    borderWidth: 1,
    borderRadius: 18,
  },
  disabled: { opacity: 0.5 },
  pressed: { opacity: 0.7 },
  dot: { width: 9, height: 9, borderRadius: 5 },
  label: { flexShrink: 1, fontSize: textSize.body },
});
