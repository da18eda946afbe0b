import { useLayoutEffect, useRef, useState } from 'react';
import type { LayoutChangeEvent, View } from 'react-native';

/** The width that a drawing gets, in whole points, and what the view around it needs to tell it. */
export function useDrawingWidth() {
  const [width, setWidth] = useState(300);
  const ref = useRef<View>(null);
  // `onLayout` comes after the first frame, which would show the drawing in another width.
  useLayoutEffect(() => {
    const { offsetWidth } = ref.current as unknown as HTMLElement;
    if (offsetWidth) setWidth(offsetWidth);
  }, []);
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => setWidth(Math.round(nativeEvent.layout.width));
  return [width, { ref, onLayout }] as const;
}
