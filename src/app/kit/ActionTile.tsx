import {
  ActivityIndicator,
  type DimensionValue,
  Pressable,
  StyleSheet,
  Text,
  useWindowDimensions,
  type ViewStyle,
} from 'react-native';
import { Icon, type IconName } from '../Icon.tsx';
import { cornerRadius, textSize, useColors } from '../theme.tsx';

interface ActionTileProps {
  icon: IconName;
  label: string;
  /** The progress of a running job. */
  progress?: string;
  onPress?: () => void;
  onLongPress?: () => void;
  disabled?: boolean;
  busy?: boolean;
  /** The tile's share of its row, such as "30%". By default, it depends on the window. */
  basis?: DimensionValue;
  grow?: boolean;
}

export function ActionTile({
  icon,
  label,
  progress,
  onPress,
  onLongPress,
  disabled = false,
  busy = false,
  basis,
  grow = false,
}: ActionTileProps) {
  const colors = useColors();
  const window = useWindowDimensions();
  const width: ViewStyle = grow
    ? { flexGrow: 1, flexShrink: 1, flexBasis: 0 }
    : { flexGrow: 0, flexShrink: 1, flexBasis: basis ?? tileShare(window.width, window.height) };
  return (
    <Pressable
      role="button"
      aria-label={progress ? `${label}, ${progress}` : label}
      aria-busy={busy}
      disabled={disabled}
      onPress={onPress}
      onLongPress={onLongPress}
      style={({ pressed, hovered }) => [
        styles.tile,
        width,
        {
          backgroundColor: hovered && !disabled ? colors.cardNested : colors.card,
          borderColor: busy ? colors.primary : colors.border,
          borderWidth: busy ? 1.4 : 1,
        },
        disabled && !busy && styles.disabled,
        pressed && styles.pressed,
      ]}
    >
      {busy ? (
        <ActivityIndicator size="small" color={colors.primary} />
      ) : (
        <Icon name={icon} size={20} color={colors.text} />
      )}
      <Text numberOfLines={2} style={[styles.label, { color: colors.text }]}>
        {label}
      </Text>
      {!!progress && (
        <Text numberOfLines={1} style={[styles.progress, { color: colors.mutedText }]}>
          {progress}
        </Text>
      )}
    </Pressable>
  );
}

function tileShare(windowWidth: number, windowHeight: number): `${number}%` {
  if (windowWidth > windowHeight && windowWidth >= 700) return '18%';
  return windowWidth < 480 ? '48%' : '30%';
}

const styles = StyleSheet.create({
  tile: {
    minWidth: 84,
    // The same height with and without a progress line.
    minHeight: 90,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    paddingVertical: 14,
    paddingHorizontal: 6,
    borderRadius: cornerRadius.card - 2,
  },
  disabled: { opacity: 0.5 },
  pressed: { opacity: 0.75 },
  // Leaves room for accents on capitals.
  label: {
    fontSize: textSize.tiny,
    lineHeight: 16,
    fontWeight: '700',
    letterSpacing: 0.3,
    textAlign: 'center',
  },
  progress: { fontSize: textSize.tiny - 1 },
});
