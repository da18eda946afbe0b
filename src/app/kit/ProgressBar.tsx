/*
 * Draws a horizontal bar filled from the left, and gives screen readers the same number that sets
 * the width.
 */
import { StyleSheet, View } from 'react-native';
import { useColors } from '../theme.tsx';

interface ProgressBarProps {
  /** What the bar measures. */
  label: string;
  /** May go beyond 100. */
  percent: number;
  color?: string;
}

export function ProgressBar({ label, percent, color }: ProgressBarProps) {
  const colors = useColors();
  // Rounds down, so 99.9 shows as 99 and the bar is full only once 100 is reached. The limits keep
  // the fill inside the track: 130 becomes 100 and -5 becomes 0.
  const width = Math.min(100, Math.max(0, Math.floor(percent)));
  return (
    <View
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={width}
      style={[styles.track, { backgroundColor: colors.cardNested }]}
    >
      <View style={[styles.fill, { width: `${width}%`, backgroundColor: color ?? colors.primary }]} />
    </View>
  );
}

const styles = StyleSheet.create({
  track: { height: 6, borderRadius: 3, overflow: 'hidden' },
  fill: { height: '100%', borderRadius: 3, transitionProperty: 'width', transitionDuration: '250ms' },
});
