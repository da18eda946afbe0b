import { useLayoutEffect, useRef, useState } from 'react';
import type { LayoutChangeEvent, View } from 'react-native';

/** Returns the width of a drawing in whole points, and the props with which the view around it measures that width. */
export function useDrawingWidth() {
  const [width, setWidth] = useState(300);
  const ref = useRef<View>(null);
  // `onLayout` is called after the first frame, which would show the drawing in the wrong width.
  useLayoutEffect(() => {
    const { offsetWidth } = ref.current as unknown as HTMLElement;
    if (offsetWidth) setWidth(offsetWidth);
  }, []);
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => setWidth(Math.round(nativeEvent.layout.width));
  return [width, { ref, onLayout }] as const;
}
