import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { useToday } from '../app/useToday.ts';

/**
 * Loads each time the screen is shown, because the user may have changed settings in between, and when a new day
 * begins.
 */
export function useFreshFigures(load: () => unknown): void {
  const day = useToday();
  useFocusEffect(
    useCallback(() => {
      load();
    }, [load, day]),
  );
}
