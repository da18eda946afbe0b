import { StyleSheet, View } from 'react-native';
import { FitText } from '../app/kit/FitText.tsx';
import { Words } from '../app/kit/Words.tsx';
import { useV3Theme, v3Radius, v3Type } from '../app/theme.tsx';

interface FigureTileProps {
  label: string;
  value: string;
  /** Such as the day of the value. */
  caption?: string;
}

/** A figure to read half awake; up to three share a row. */
export function FigureTile({ label, value, caption }: FigureTileProps) {
  const colors = useV3Theme();
  return (
    <View style={[styles.tile, { backgroundColor: colors.cardNested }]}>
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
    borderRadius: v3Radius.small + 2,
  },
  value: { fontSize: v3Type.display, fontWeight: '700', fontVariant: ['tabular-nums'] },
  caption: { fontSize: v3Type.tiny, lineHeight: 14 },
});
