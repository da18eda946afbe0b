import type { Ref } from 'react';
import { ScrollView, type ScrollViewProps, StyleSheet } from 'react-native';
import { useHasRoom } from './useHasRoom.ts';

interface ScrollRowProps
  extends Pick<ScrollViewProps, 'role' | 'aria-label' | 'onContentSizeChange' | 'children'> {
  ref?: Ref<ScrollView>;
  /** From the edges of the screen, for a row that reaches them. */
  inset?: number;
}

/**
 * Many choices side by side: they wrap where there is room. On a phone they stand in one line that a finger pushes along,
 * and a mouse finds the browser's scroll bar below them.
 */
export function ScrollRow({ inset, ...row }: ScrollRowProps) {
  const wraps = useHasRoom();
  return (
    <ScrollView
      horizontal
      style={[styles.row, inset === undefined && styles.within]}
      contentContainerStyle={[styles.choices, { paddingHorizontal: inset ?? RING }, wraps && styles.wrapped]}
      {...row}
    />
  );
}

/** What scrolls cuts off whatever stands out of it, such as the ring around the focus. */
const RING = 5;

const styles = StyleSheet.create({
  row: { flexGrow: 0, flexShrink: 0, scrollbarWidth: 'thin' },
  within: { marginHorizontal: -RING },
  choices: { alignItems: 'center', gap: 8, paddingVertical: RING },
  wrapped: { flexWrap: 'wrap', width: '100%' },
});
