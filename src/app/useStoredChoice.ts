import { useReadOnFocus } from './useReadOnFocus.ts';

/** What the user has chosen, and the way to choose anew: that shows at once, also where it can't be stored. */
export function useStoredChoice<T>(
  read: () => Promise<T>,
  store: (value: T) => Promise<void>,
  initial: T,
): [value: T, choose: (value: T) => void] {
  const [value, show] = useReadOnFocus(read, initial);
  const choose = (next: T) => {
    show(next);
    store(next).catch(() => {});
  };
  return [value, choose];
}
