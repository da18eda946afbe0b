import { useReadOnFocus } from './useReadOnFocus.ts';

/** Returns the user's choice, and a function that changes it. A change shows at once, even if it can't be stored. */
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
