import type { ScaledSize } from 'react-native';
import { useWindowDimensions as useWebWindow } from 'react-native-web';
import { USUAL_PX } from './styleSheet.ts';

const textSize = () => Number.parseFloat(getComputedStyle(document.documentElement).fontSize) || USUAL_PX;

/** Asking the browser for it costs time, and it changes with the window only. */
let known: { window: ScaledSize; answer: ScaledSize } | undefined;

/** The web's own always answers 1 for `fontScale`: ours tells how much larger than usual people read. */
export function useWindowDimensions(): ScaledSize {
  const window = useWebWindow();
  if (known?.window !== window) {
    known = { window, answer: { ...window, fontScale: textSize() / USUAL_PX } };
  }
  return known.answer;
}
