import { type RefObject, useEffect, useRef } from 'react';
import type { Text, View } from 'react-native';

/** Keeps the focus in place. Without a focus, keyboards and screen readers would start again at the top of the page. */

type Place = RefObject<View | null>;
const elementOf = (place: RefObject<View | Text | null>) => place.current as unknown as HTMLElement | null;

function moveFocus(element: HTMLElement | null | undefined) {
  if (element && !element.hasAttribute('tabindex')) element.tabIndex = -1;
  element?.focus({ preventScroll: true });
}

export const focusOn = (place: RefObject<View | Text | null>): void => moveFocus(elementOf(place));

/** When the focused element is removed, the nearest remaining part around it takes the focus. */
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

/** For the element above the steps of a task. It takes the focus each time the step changes. */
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
