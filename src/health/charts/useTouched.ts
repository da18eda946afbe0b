import { type PointerEvent, useState } from 'react';

/**
 * Which of a drawing's places a finger or the mouse points at, and what the view around it needs to know. A finger leaves
 * it behind, so that nothing hides what is told of it.
 */
export function useTouched(places: readonly { x: number }[]) {
  const [touched, setTouched] = useState<number | null>(null);
  const follow = ({ clientX, currentTarget }: PointerEvent) => {
    const x = clientX - currentTarget.getBoundingClientRect().left;
    const distances = places.map((place) => Math.abs(place.x - x));
    setTouched(distances.indexOf(Math.min(...distances)));
  };
  const leave = ({ pointerType }: PointerEvent) => {
    if (pointerType === 'mouse') setTouched(null);
  };
  // Up and down, a finger still scrolls the page.
  const handlers = {
    onPointerDown: follow,
    onPointerMove: follow,
    onPointerLeave: leave,
    style: { touchAction: 'pan-y' },
  };
  return [touched !== null && touched < places.length ? touched : null, handlers as object] as const;
}
