import { useWindowDimensions } from 'react-native';

/** The room that a text needs which takes `px` in letters of the usual size: people may read larger ones. */
export const useGrown = (px: number): number => px * useWindowDimensions().fontScale;
