import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useState } from 'react';
import { useDemo } from '../devices/watch/demo.tsx';
import { createHomeHub, type HomeHub } from './homeHub.ts';

/** Home's devices and jobs, for as long as the screen is mounted; that is behind other screens too. */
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
