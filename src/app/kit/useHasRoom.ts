import { useWindowDimensions } from 'react-native';

const PHONES_UP_TO = 700;

/** Whether the window is wider than a phone in portrait mode. */
export const useHasRoom = (): boolean => useWindowDimensions().width >= PHONES_UP_TO;
