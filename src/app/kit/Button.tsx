import {
  ActivityIndicator,
  Pressable,
  type StyleProp,
  StyleSheet,
  Text,
  View,
  type ViewStyle,
} from 'react-native';
import { Icon, type IconName } from '../Icon.tsx';
import { cornerRadius, type Palette, textSize, useColors } from '../theme.tsx';

type Variant = 'filled' | 'outline' | 'text';
type Tone = 'default' | 'alert' | 'muted' | 'primary';

interface ButtonProps {
  label: string;
  onPress?: () => void;
  disabled?: boolean;
  loading?: boolean;
  icon?: IconName;
  /** "outline" is a less prominent alternative to "filled". */
  variant?: Variant;
  tone?: Tone;
  /** Whether the button grows to fill its row. */
  grow?: boolean;
  style?: StyleProp<ViewStyle>;
  /** For labels that don't say what the button is for. */
  accessibilityLabel?: string;
}

export function Button({
  label,
  onPress,
  disabled = false,
  loading = false,
  icon,
  variant = 'filled',
  tone = 'default',
  grow = true,
  style,
  accessibilityLabel = label,
}: ButtonProps) {
  const colors = useColors();
  const blocked = disabled || loading;
  const color = labelColor(tone, blocked, colors);
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel}
      aria-busy={loading}
      disabled={blocked}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.button,
        grow && styles.grow,
        look(variant, tone, colors),
        hovered && !blocked && { backgroundColor: hoverFill(variant, colors) },
        blocked && styles.blocked,
        pressed && styles.pressed,
        style,
      ]}
    >
      {/* The label keeps its space while the spinner shows, so that the button doesn't change its width. */}
      <View style={[styles.content, loading && styles.hidden]}>
        {icon && <Icon name={icon} size={16} color={color} />}
        {/* Many fonts don't have the wide plus sign. */}
        <Text style={[styles.label, { color }]}>{label.replace('＋', '+')}</Text>
      </View>
      {loading && <ActivityIndicator size="small" color={color} style={StyleSheet.absoluteFill} />}
    </Pressable>
  );
}

function labelColor(tone: Tone, blocked: boolean, colors: Palette): string {
  if (tone === 'alert') return colors.error;
  if (blocked || tone === 'muted') return colors.mutedText;
  return tone === 'primary' ? colors.primaryInk : colors.text;
}

function look(variant: Variant, tone: Tone, colors: Palette): ViewStyle {
  if (variant === 'text') return { paddingVertical: 9 };
  const alert = tone === 'alert';
  const border = { paddingVertical: 10, borderWidth: 1 };
  return variant === 'filled'
    ? { ...border, backgroundColor: colors.card, borderColor: alert ? colors.error : colors.mutedText }
    : { ...border, borderColor: alert ? `${colors.error}66` : colors.borderStrong };
}

const hoverFill = (variant: Variant, colors: Palette) =>
  variant === 'filled' ? colors.cardNested : `${colors.mutedText}14`;

const styles = StyleSheet.create({
  button: {
    justifyContent: 'center',
    minHeight: 44,
    // In a wrapping row, a long label wraps too instead of overflowing.
    maxWidth: '100%',
    paddingHorizontal: 16,
    borderRadius: cornerRadius.small,
  },
  content: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 6 },
  hidden: { opacity: 0 },
  grow: { flexGrow: 1 },
  blocked: { opacity: 0.5 },
  pressed: { opacity: 0.75 },
  label: { fontSize: textSize.bodyLarge, fontWeight: '600', textAlign: 'center', flexShrink: 1 },
});
