import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '../Icon.tsx';
import { cornerRadius, textSize, useColors } from '../theme.tsx';
import { FitText } from './FitText.tsx';
import { useGrown } from './useGrown.ts';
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
  // Beside others, all have the same size.
  const shared = { flexGrow: 1, flexBasis: 0, minWidth: useGrown(84), alignSelf: 'stretch' } as const;
  return (
    <View style={[styles.stat, !large && shared, { backgroundColor: colors.cardNested }]}>
      {icon && <Icon name={icon} size={18} color={colors.mutedText} />}
      <FitText centered style={[styles.value, large && styles.large, { color: color ?? colors.text }]}>
        {value}
      </FitText>
      <Words as="small" tone="muted" align="center" lines={2}>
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
  value: { fontSize: textSize.title, fontWeight: '700', fontVariant: ['tabular-nums'] },
  large: { fontSize: 40, fontWeight: '800' },
});
