/*
 * Draws a round button with just an icon, which can also act as a switch. The label is read out by
 * screen readers, as no text is visible.
 */
import { Pressable, StyleSheet } from 'react-native';
import { Icon, type IconName } from '../../app/Icon.tsx';
import { useV3Theme } from '../../app/theme.tsx';

interface IconButtonProps {
  icon: IconName;
  label: string;
  onPress(): void;
  /** Whether what the button stands for holds now. */
  pressed?: boolean;
}

/**
 * `pressed` is renamed because the style callback has its own `pressed`, which means a finger on
 * the button. Later styles win, so hovering hides the tint of a switched-on button.
 */
export function IconButton({ icon, label, onPress, pressed: isOn }: IconButtonProps) {
  const colors = useV3Theme();
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-pressed={isOn}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.button,
        isOn && { backgroundColor: `${colors.primary}1F` },
        hovered && { backgroundColor: `${colors.mutedText}1F` },
        pressed && styles.pressed,
      ]}
    >
      <Icon name={icon} size={18} color={isOn ? colors.primary : colors.mutedText} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: { width: 40, height: 40, borderRadius: 20, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
});
