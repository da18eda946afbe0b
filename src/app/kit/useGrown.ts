import { useWindowDimensions } from 'react-native';

/** Scales the space that a text takes up at the usual text size, because people may read larger text. */
export const useGrown = (px: number): number => px * useWindowDimensions().fontScale;
