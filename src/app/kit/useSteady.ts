import { useRef, useState } from 'react';

/**
 * Returns a function that never changes but always calls the latest one. A component that gets it doesn't have to be
 * redrawn.
 */
export function useSteady<Args extends unknown[]>(latest: (...args: Args) => void): (...args: Args) => void {
  const held = useRef(latest);
  held.current = latest;
  return useState(
    () =>
      (...args: Args) =>
        held.current(...args),
  )[0];
}
