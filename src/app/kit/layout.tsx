import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewProps, type ViewStyle } from 'react-native';
import { useGrown } from './useGrown.ts';
import { Words } from './Words.tsx';

interface LayoutProps extends Pick<ViewProps, 'role' | 'aria-label' | 'onLayout'> {
  gap?: number;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

interface StackProps extends LayoutProps {
  /** Names what stands below it. */
  caption?: string;
}

/** Things one below the other. The parts of the kit have no margins: what holds them sets them apart. */
export const Stack = ({ gap = 10, caption, style, children, ...view }: StackProps) => (
  <View {...view} style={[{ gap }, style]}>
    {caption && (
      <Words as="small" tone="muted">
        {caption}
      </Words>
    )}
    {children}
  </View>
);

interface RowProps extends LayoutProps {
  /** Pushes the first and the last to the edges. */
  spread?: boolean;
  /** False keeps everything in one line. */
  wrap?: boolean;
}

/** Things side by side, wrapping where there is no room. */
export const Row = ({ gap = 8, spread = false, wrap = true, style, ...view }: RowProps) => (
  <View {...view} style={[styles.row, { gap }, wrap && styles.wrap, spread && styles.spread, style]} />
);

/** About as wide as on a phone, so that a tablet has room for two and the widest page for no third. */
const LEAST_COLUMN = 370;

/** Cards of one kind, two in a row where there is room. */
export const Cards = ({ children }: { children: ReactNode }) => (
  <View style={[styles.grid, { gridTemplateColumns: useTracks('auto-fill') }]}>{children}</View>
);

/** Holds each `Column` of a page: side by side where there is room, on a phone one below the other. */
export const Columns = ({ children }: { children: ReactNode }) => (
  <View style={[styles.grid, styles.columns, { gridTemplateColumns: useTracks('auto-fit') }]}>
    {children}
  </View>
);

/** One that stands alone stays as wide as reads well. */
export const Column = ({ children }: { children: ReactNode }) => (
  <View style={[styles.column, { maxWidth: useGrown(720) }]}>{children}</View>
);

function useTracks(repeat: 'auto-fill' | 'auto-fit'): string {
  const least = useGrown(LEAST_COLUMN);
  return `repeat(${repeat}, minmax(min(100%, ${least}px), 1fr))`;
}

const styles = StyleSheet.create({
  grid: { display: 'grid', gap: 12 },
  columns: { alignItems: 'flex-start' },
  column: { width: '100%', gap: 12, marginHorizontal: 'auto' },
  row: { flexDirection: 'row', alignItems: 'center' },
  wrap: { flexWrap: 'wrap' },
  spread: { justifyContent: 'space-between' },
});
