/*
 * Draws an icon inside a disc that is smaller than the area that takes the touch. It serves as a
 * plain button or as a toggle whose state the parent keeps.
 */
import type { Ref } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '../Icon.tsx';
import { useColors } from '../theme.tsx';

interface IconButtonProps {
  ref?: Ref<View>;
  icon: IconName;
  label: string;
  onPress(): void;
  /** Whether the button is switched on. */
  pressed?: boolean;
  disabled?: boolean;
  color?: string;
}

/** A round button at the end of a row. */
export function IconButton(props: IconButtonProps) {
  // `pressed` is renamed because the style callback below has its own `pressed`, which means a
  // finger is down. Left undefined, it sets no aria-pressed, so the button isn't announced as a
  // toggle.
  const { ref, icon, label, onPress, pressed: isOn, disabled = false } = props;
  const colors = useColors();
  // Read separately because the default needs both `isOn` and `colors`.
  const { color = isOn ? colors.primary : colors.mutedText } = props;
  return (
    <Pressable
      ref={ref}
      role="button"
      aria-label={label}
      aria-pressed={isOn}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.button, disabled && styles.disabled, pressed && styles.pressed]}
    >
      {({ hovered }) => (
        <View
          style={[
            styles.disc,
            isOn && { backgroundColor: `${colors.primary}1F` },
            hovered && !disabled && { backgroundColor: `${colors.mutedText}1F` },
          ]}
        >
          <Icon name={icon} size={18} color={color} />
        </View>
      )}
    </Pressable>
  );
}

/**
 * The icon of 18 is centred in 44, which leaves (44 - 18) / 2 = 13 on each side, hence the margin
 * of -13.
 */
const styles = StyleSheet.create({
  button: {
    width: 44,
    height: 44,
    // Aligns the icon, and not the space around it, with the texts above and below.
    marginRight: -13,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
  },
  disc: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  disabled: { opacity: 0.4 },
  pressed: { opacity: 0.6 },
});
