import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewProps, type ViewStyle } from 'react-native';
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

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  wrap: { flexWrap: 'wrap' },
  spread: { justifyContent: 'space-between' },
});
