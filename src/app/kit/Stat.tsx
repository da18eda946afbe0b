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
  /** Additional information, such as the date of the figure. */
  caption?: string;
  /** The colour of the figure. */
  color?: string;
}

/** A figure with its name. Several share a `Row`. */
export function Stat({ icon, label, value, caption, color }: StatProps) {
  const colors = useColors();
  const minWidth = useGrown(84);
  return (
    <View style={[styles.stat, { minWidth, backgroundColor: colors.cardNested }]}>
      {icon && <Icon name={icon} size={18} color={colors.mutedText} />}
      <FitText centered style={[styles.value, { color: color ?? colors.text }]}>
        {value}
      </FitText>
      <Words as="small" tone="muted" align="center">
        {label}
      </Words>
      {caption && (
        <Words tone="muted" align="center" style={styles.caption}>
          {caption}
        </Words>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  stat: {
    // Gives all figures in a row the same size.
    flexGrow: 1,
    flexBasis: 0,
    alignSelf: 'stretch',
    alignItems: 'center',
    gap: 2,
    paddingVertical: 10,
    paddingHorizontal: 4,
    borderRadius: cornerRadius.small + 2,
  },
  value: { fontSize: textSize.title, fontWeight: '700', fontVariant: ['tabular-nums'] },
  caption: { fontSize: textSize.tiny, lineHeight: 14 },
});
