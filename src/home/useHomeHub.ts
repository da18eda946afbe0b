import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useState } from 'react';
import { useDemo } from '../devices/watch/demo.tsx';
import { createHomeHub, type HomeHub } from './homeHub.ts';

/** Home's devices and jobs. They keep running while the screen is mounted, even behind other screens. */
export function useHomeHub(): HomeHub {
  const [hub] = useState(createHomeHub);
  useEffect(hub.start, [hub]);
  useFocusEffect(
    useCallback(() => {
      hub.show();
      return hub.hide;
    }, [hub]),
  );
  const { enabled, device } = useDemo();
  useEffect(() => hub.applyDemo(enabled ? device : null), [hub, enabled, device]);
  return hub;
}
