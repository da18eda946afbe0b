import { type PointerEvent, useState } from 'react';

/**
 * The place of a drawing that a finger or the mouse points at, and what the view around it needs to know. A finger leaves
 * it behind, so that nothing hides what is told of it.
 */
export function useTouched<Place extends { x: number }>(places: readonly Place[]) {
  const [touched, setTouched] = useState<Place | null>(null);
  const follow = ({ clientX, currentTarget }: PointerEvent) => {
    const x = clientX - currentTarget.getBoundingClientRect().left;
    const distance = (place: Place) => Math.abs(place.x - x);
    setTouched(places.reduce((nearest, place) => (distance(place) < distance(nearest) ? place : nearest)));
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
  return [touched && places.includes(touched) ? touched : null, handlers as object] as const;
}
