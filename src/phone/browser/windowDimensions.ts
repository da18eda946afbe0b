import { useMemo } from 'react';
import type { ScaledSize } from 'react-native';
import { useWindowDimensions as useWebWindow } from 'react-native-web';
import { USUAL_PX } from './styleSheet.ts';

const textSize = () => Number.parseFloat(getComputedStyle(document.documentElement).fontSize) || USUAL_PX;

/** The web's own always answers 1 for `fontScale`: ours tells how much larger than usual people read. */
export function useWindowDimensions(): ScaledSize {
  const window = useWebWindow();
  return useMemo(() => ({ ...window, fontScale: textSize() / USUAL_PX }), [window]);
}
