import { type PointerEvent, useState } from 'react';

/**
 * Returns which point of a drawing a finger or the mouse points at, and the props that the view around it needs. The
 * point stays selected after a finger is lifted, so that the finger doesn't hide its values. `scale` is how much the
 * drawing is enlarged.
 */
export function useTouched(places: readonly { x: number }[], scale: number) {
  const [touched, setTouched] = useState<number | null>(null);
  const follow = ({ clientX, currentTarget }: PointerEvent) => {
    const x = (clientX - currentTarget.getBoundingClientRect().left) / scale;
    const distances = places.map((place) => Math.abs(place.x - x));
    setTouched(distances.indexOf(Math.min(...distances)));
  };
  const leave = ({ pointerType }: PointerEvent) => {
    if (pointerType === 'mouse') setTouched(null);
  };
  // Vertical swipes still scroll the page.
  const handlers = {
    onPointerDown: follow,
    onPointerMove: follow,
    onPointerLeave: leave,
    style: { touchAction: 'pan-y' },
  };
  return [touched !== null && touched < places.length ? touched : null, handlers as object] as const;
}
