import { useWindowDimensions } from 'react-native';

/** The space for a text that takes up `px` at the usual text size. People may use a larger one. */
export const useGrown = (px: number): number => px * useWindowDimensions().fontScale;
