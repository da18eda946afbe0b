import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '../Icon.tsx';
import { cornerRadius, textSize, useColors } from '../theme.tsx';
import { FitText } from './FitText.tsx';
import { Words } from './Words.tsx';

interface StatProps {
  icon?: IconName;
  label: string;
  value: string;
  /** Under the label, such as the change since yesterday. */
  note?: string;
  /** Of the figure. */
  color?: string;
  /** For the one figure that a screen is about. */
  large?: boolean;
}

/** One figure with its name; several share a `Row`. */
export function Stat({ icon, label, value, note, color, large = false }: StatProps) {
  const colors = useColors();
  return (
    <View style={[styles.stat, !large && styles.shared, { backgroundColor: colors.cardNested }]}>
      {icon && <Icon name={icon} size={18} color={colors.mutedText} />}
      <FitText centered style={[styles.value, large && styles.large, { color: color ?? colors.text }]}>
        {value}
      </FitText>
      <Words as="small" tone="muted" lines={1}>
        {label}
      </Words>
      {!!note && (
        <Words as="small" tone="muted" lines={1}>
          {note}
        </Words>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  stat: {
    alignItems: 'center',
    gap: 2,
    paddingVertical: 10,
    paddingHorizontal: 4,
    borderRadius: cornerRadius.small + 2,
  },
  // Beside others, all have the same width.
  shared: { flexGrow: 1, flexBasis: 0, minWidth: 84 },
  value: { fontSize: textSize.title, fontWeight: '700', fontVariant: ['tabular-nums'] },
  large: { fontSize: 40, fontWeight: '800' },
});
