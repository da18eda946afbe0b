import type { ScaledSize } from 'react-native';
import { useWindowDimensions as useWebWindow } from 'react-native-web';
import { textScale } from './textScale.ts';

/** Kept because asking the browser takes time, and the answer changes only with the window. */
let known: { window: ScaledSize; answer: ScaledSize } | undefined;

/**
 * The web version always returns 1 as `fontScale`. This one returns how much larger than usual the reader's text is.
 */
export function useWindowDimensions(): ScaledSize {
  const window = useWebWindow();
  if (known?.window !== window) {
    known = { window, answer: { ...window, fontScale: textScale() } };
  }
  return known.answer;
}
