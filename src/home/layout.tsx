import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { Card } from '../app/kit/Card.tsx';

const ROOMY_FROM = 700;

/** Whether there is room for cards side by side. */
function useIsRoomy(): boolean {
  const { width, height } = useWindowDimensions();
  return width > height && width >= ROOMY_FROM;
}

/** One column, no wider than is comfortable to read. */
export function Column({ children }: { children: ReactNode }) {
  return <View style={[styles.column, useIsRoomy() && styles.roomy]}>{children}</View>;
}

/** The cards of the devices, side by side where there is room. */
export function DeviceCards({ children }: { children: ReactNode }) {
  return <View style={[styles.column, useIsRoomy() && styles.rows]}>{children}</View>;
}

export function DeviceCard({ children, wide = false }: { children: ReactNode; wide?: boolean }) {
  const isRoomy = useIsRoomy();
  return <Card style={isRoomy && (wide ? styles.wholeRow : styles.thirdOfRow)}>{children}</Card>;
}

const styles = StyleSheet.create({
  column: { width: '100%', maxWidth: 560, gap: 12 },
  roomy: { maxWidth: 960 },
  rows: { maxWidth: 960, flexDirection: 'row', flexWrap: 'wrap' },
  wholeRow: { flexBasis: '100%' },
  thirdOfRow: { flexBasis: '31%', minWidth: 250, flexGrow: 1 },
});
