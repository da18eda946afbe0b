import { useLayoutEffect, useRef, useState } from 'react';
import type { LayoutChangeEvent, View } from 'react-native';
import { useGrown } from './useGrown.ts';

/** A narrower drawing has no room for its labels. */
const LEAST_WIDTH = 200;

/**
 * Returns the width of a drawing, the props with which the view around it measures that width, and how much the whole
 * drawing is enlarged. It grows with the reader's text.
 */
export function useDrawingWidth() {
  const [width, setWidth] = useState(300);
  const ref = useRef<View>(null);
  // `onLayout` is called after the first frame, which would show the drawing in the wrong width.
  useLayoutEffect(() => {
    const { offsetWidth } = ref.current as unknown as HTMLElement;
    if (offsetWidth) setWidth(offsetWidth);
  }, []);
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => setWidth(Math.round(nativeEvent.layout.width));
  const scale = Math.max(1, Math.min(useGrown(1), width / LEAST_WIDTH));
  return [width / scale, { ref, onLayout }, scale] as const;
}
