import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { createStore, useStore } from '../../base/store.ts';
import type { DeviceInfo } from '../../phone/modules/ambitUsb.ts';
import { perPhone } from '../../phone/phone.ts';

/** The watch that Home keeps linked. Open screens follow it to notice when a watch comes or goes. */
export const linkedWatch = perPhone(() => createStore<{ watch: DeviceInfo | null }>({ watch: null }));

export const useLinkedWatch = (): DeviceInfo | null => useStore(linkedWatch(), ({ watch }) => watch);

/** Calls `read` each time the screen is visited, and when a watch comes or goes while it is shown. */
export function useReadOffWatch(read: (watch: DeviceInfo | null) => void): DeviceInfo | null {
  const watch = useLinkedWatch();
  useFocusEffect(
    useCallback(() => {
      read(watch);
    }, [read, watch]),
  );
  return watch;
}
