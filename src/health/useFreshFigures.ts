import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { useToday } from '../app/useToday.ts';

/** Loads whenever the screen comes up, as its user may have been to the settings meanwhile, and when a day begins. */
export function useFreshFigures(load: () => unknown): void {
  const day = useToday();
  useFocusEffect(
    useCallback(() => {
      load();
    }, [load, day]),
  );
}
