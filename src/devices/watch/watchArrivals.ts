import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { onBleLinked, onUsbAttached } from './connector.ts';

/** Hears of each watch that is plugged in or linked over Bluetooth. Answers the function that ends it. */
export function onWatchArrival(hear: () => void): () => void {
  const ends = [onUsbAttached(hear), onBleLinked(hear)];
  return () => {
    for (const end of ends) end();
  };
}

/** `read` runs whenever the screen gets on top, and for each watch that comes while it is there. */
export function useArrivingWatch(read: () => void): void {
  useFocusEffect(
    useCallback(() => {
      read();
      return onWatchArrival(read);
    }, [read]),
  );
}
