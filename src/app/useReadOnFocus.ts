import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useRef, useState } from 'react';
import { useSteady } from './kit/useSteady.ts';

/**
 * A value that is read each time the screen gains focus. A failed read doesn't change it. Neither does a read that was
 * under way when the user made a choice.
 */
export function useReadOnFocus<T>(
  read: () => Promise<T>,
  initial: T,
): [value: T, choose: (value: T) => void, readAgain: () => void] {
  const [value, setValue] = useState(initial);
  const changes = useRef(0);
  const readAgain = useSteady(() => {
    const before = changes.current;
    read().then(
      (found) => {
        if (changes.current === before) setValue(found);
      },
      () => {},
    );
  });
  useFocusEffect(readAgain);
  const choose = useCallback((next: T) => {
    changes.current++;
    setValue(next);
  }, []);
  return [value, choose, readAgain];
}
