import { StyleSheet, View } from 'react-native';
import { FitText } from '../app/kit/FitText.tsx';
import { useGrown } from '../app/kit/useGrown.ts';
import { Words } from '../app/kit/Words.tsx';
import { cornerRadius, textSize, useColors } from '../app/theme.tsx';

interface FigureTileProps {
  label: string;
  value: string;
  /** Such as the day of the value. */
  caption?: string;
}

/** A figure to read half awake; up to three share a row. */
export function FigureTile({ label, value, caption }: FigureTileProps) {
  const colors = useColors();
  const minWidth = useGrown(84);
  return (
    <View style={[styles.tile, { minWidth, backgroundColor: colors.cardNested }]}>
      <Words as="small" tone="muted">
        {label}
      </Words>
      <View>
        <FitText smallest={0.6} style={[styles.value, { color: colors.text }]}>
          {value}
        </FitText>
        {caption && (
          <Words tone="muted" style={styles.caption}>
            {caption}
          </Words>
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  tile: {
    flexGrow: 1,
    flexBasis: '31%',
    justifyContent: 'space-between',
    gap: 4,
    padding: 8,
    borderRadius: cornerRadius.small + 2,
  },
  value: { fontSize: textSize.display, fontWeight: '700', fontVariant: ['tabular-nums'] },
  caption: { fontSize: textSize.tiny, lineHeight: 14 },
});
