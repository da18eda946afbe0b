import type { Ref } from 'react';
import { ScrollView, type ScrollViewProps, StyleSheet } from 'react-native';
import { useHasRoom } from './useHasRoom.ts';

interface ScrollRowProps
  extends Pick<ScrollViewProps, 'role' | 'aria-label' | 'onContentSizeChange' | 'children'> {
  ref?: Ref<ScrollView>;
  /** The distance from the edges of the screen, for a row that spans its width. */
  inset?: number;
}

/**
 * Many choices next to each other. In a wide window they wrap. On a phone they are in one line that a finger can move,
 * with the browser's scroll bar below for a mouse.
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

/** A scrolling view cuts off whatever extends beyond it, such as the focus ring. */
const RING = 5;

const styles = StyleSheet.create({
  row: { flexGrow: 0, flexShrink: 0, scrollbarWidth: 'thin' },
  within: { marginHorizontal: -RING },
  choices: { alignItems: 'center', gap: 8, paddingVertical: RING },
  wrapped: { flexWrap: 'wrap', width: '100%' },
});
