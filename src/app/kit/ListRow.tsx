import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View, type ViewStyle } from 'react-native';
import { Icon, type IconName } from '../Icon.tsx';
import { cornerRadius, useColors } from '../theme.tsx';
import { useGrown } from './useGrown.ts';
import { Words } from './Words.tsx';

interface ListRowProps {
  title: string;
  /** Cuts off a title with more lines. */
  lines?: number;
  /** A second line. */
  detail?: string;
  icon?: IconName | (string & {});
  iconColor?: string;
  /** The colour of a small dot before the title. */
  dot?: string;
  tone?: 'warning';
  /** Shown at the right edge, such as the current choice. */
  value?: string;
  /** Whether the value is set. An unset one is shown muted. */
  isSet?: boolean;
  /** Without this, the row only shows information. */
  onPress?: () => void;
  disabled?: boolean;
  /** Keeps the arrow even with buttons next to it, for a row that leads to another screen. */
  isLink?: boolean;
  /** Separate buttons at the end of the row. */
  children?: ReactNode;
}

/** A row of a list or of a settings card. */
export function ListRow(props: ListRowProps) {
  const {
    title,
    lines,
    detail,
    icon,
    dot,
    tone,
    value,
    isSet = true,
    onPress,
    disabled = false,
    children,
  } = props;
  const colors = useColors();
  // Buttons that don't fit next to it move below it.
  const grow: ViewStyle = { flexGrow: 1, flexShrink: 1, flexBasis: useGrown(120) };
  const { iconColor = colors.mutedText, isLink = !children } = props;
  const texts = (
    <>
      {icon && <Icon name={icon} size={20} color={iconColor} />}
      {dot && <View style={[styles.dot, { backgroundColor: dot }]} />}
      <View style={styles.texts}>
        <View style={styles.titles}>
          <Words as="body" tone={tone} lines={lines} style={styles.title}>
            {title}
          </Words>
          {!!detail && (
            <Words as="small" tone={tone ?? 'muted'}>
              {detail}
            </Words>
          )}
        </View>
        {value !== undefined && (
          <Words tone={isSet ? 'primary' : 'muted'} align="right" tabular style={styles.value}>
            {value}
          </Words>
        )}
      </View>
    </>
  );
  if (!onPress) {
    return (
      <View style={styles.frame}>
        <View style={[styles.row, grow]}>{texts}</View>
        {children}
      </View>
    );
  }
  return (
    <View style={styles.frame}>
      <Pressable
        role="button"
        disabled={disabled}
        onPress={onPress}
        style={({ pressed, hovered }) => [
          styles.row,
          grow,
          hovered && !disabled && { backgroundColor: colors.cardNested },
          disabled && styles.disabled,
          pressed && styles.pressed,
        ]}
      >
        {texts}
        {isLink && <Icon name="chevronRight" size={16} color={colors.mutedText} />}
      </Pressable>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  frame: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    columnGap: 8,
  },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 44,
    // The highlight extends beyond the texts, which stay aligned with those above.
    marginHorizontal: -8,
    paddingHorizontal: 8,
    paddingVertical: 6,
    borderRadius: cornerRadius.small,
  },
  // A value that doesn't fit next to the title's longest word moves below it.
  texts: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10 },
  titles: { flex: 1, minWidth: 'auto', maxWidth: '100%', gap: 1 },
  title: { fontSize: 14 },
  value: { maxWidth: '60%', marginLeft: 'auto', fontWeight: '600' },
  dot: { width: 10, height: 10, borderRadius: 5 },
  disabled: { opacity: 0.5 },
  pressed: { opacity: 0.7 },
});
