import { useRef, useState } from 'react';

/** The same function for good, which does what the latest one does: a part that is given it needn't be drawn anew. */
export function useSteady<Args extends unknown[]>(latest: (...args: Args) => void): (...args: Args) => void {
  const held = useRef(latest);
  held.current = latest;
  return useState(
    () =>
      (...args: Args) =>
        held.current(...args),
  )[0];
}
