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
  /** A name for the content below it. */
  caption?: string;
}

/**
 * Arranges its content in a column. The parts of the kit have no margins, so the layout sets the space between them.
 */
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
  /** Moves the first and the last part to the edges. */
  spread?: boolean;
  /** If false, everything stays in one line. */
  wrap?: boolean;
}

/** Arranges its content in a row, which wraps if there is too little room. */
export const Row = ({ gap = 8, spread = false, wrap = true, style, ...view }: RowProps) => (
  <View {...view} style={[styles.row, { gap }, wrap && styles.wrap, spread && styles.spread, style]} />
);

/** About the width of a phone. A tablet has room for two such columns, and even the widest page has none for a third. */
const LEAST_COLUMN = 370;

/** Cards of the same kind, two in a row if there is room. */
export const Cards = ({ children }: { children: ReactNode }) => (
  <View style={[styles.grid, { gridTemplateColumns: useTracks('auto-fill') }]}>{children}</View>
);

/** Contains each `Column` of a page: next to each other if there is room, and below each other on a phone. */
export const Columns = ({ children }: { children: ReactNode }) => (
  <View style={[styles.grid, styles.columns, { gridTemplateColumns: useTracks('auto-fit') }]}>
    {children}
  </View>
);

/** A part of `Columns`. A single one stays narrow enough to read comfortably. */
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
