import { type RefObject, useEffect, useRef } from 'react';
import type { Text, View } from 'react-native';

/** Keyboards and screen readers start over at the top of the page when the focus is nowhere. These keep it in place. */

type Place = RefObject<View | null>;
const elementOf = (place: RefObject<View | Text | null>) => place.current as unknown as HTMLElement | null;

function moveFocus(element: HTMLElement | null | undefined) {
  if (element && !element.hasAttribute('tabindex')) element.tabIndex = -1;
  element?.focus({ preventScroll: true });
}

export const focusOn = (place: RefObject<View | Text | null>): void => moveFocus(elementOf(place));

/** When what has the focus goes away, the nearest part around it takes it. */
export function useKeptFocus(place: Place): void {
  useEffect(() => {
    const whole = elementOf(place);
    if (!whole) return;
    let around: HTMLElement[] = [];
    const remember = ({ target }: FocusEvent) => {
      around = [];
      for (let at = target as HTMLElement | null; at && at !== whole; at = at.parentElement) around.push(at);
    };
    const observer = new MutationObserver(() => {
      if (!around[0] || around[0].isConnected || document.activeElement !== document.body) return;
      moveFocus(around.find((part) => part.isConnected) ?? whole);
    });
    whole.addEventListener('focusin', remember);
    observer.observe(whole, { childList: true, subtree: true });
    return () => {
      whole.removeEventListener('focusin', remember);
      observer.disconnect();
    };
  }, [place]);
}

/** For what stands above the next step: it takes the focus each time that the step changes. */
export function useFocusOnChange(step: unknown): Place {
  const place = useRef<View>(null);
  const last = useRef(step);
  useEffect(() => {
    if (last.current === step) return;
    last.current = step;
    focusOn(place);
  }, [step]);
  return place;
}
