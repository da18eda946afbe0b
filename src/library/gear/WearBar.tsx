import { StyleSheet, Text, View } from 'react-native';
import { useV3Theme, v3Type } from '../../app/theme.tsx';

interface WearBarProps {
  /** What wears. */
  label: string;
  /** May go beyond 100. */
  percent: number;
  color: string;
}

export function WearBar({ label, percent, color }: WearBarProps) {
  const colors = useV3Theme();
  const shown = Math.max(0, Math.floor(percent));
  const width = Math.min(100, shown);
  return (
    <View style={styles.row}>
      <View
        role="progressbar"
        aria-label={label}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={width}
        style={[styles.track, { backgroundColor: colors.cardNested }]}
      >
        <View style={[styles.fill, { width: `${width}%`, backgroundColor: color }]} />
      </View>
      <Text style={[styles.percent, { color: colors.mutedText }]}>{shown} %</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  track: { flex: 1, height: 6, borderRadius: 3, overflow: 'hidden' },
  fill: { height: '100%', borderRadius: 3 },
  percent: {
    minWidth: 42,
    textAlign: 'right',
    fontSize: v3Type.label,
    fontVariant: ['tabular-nums'],
  },
});
