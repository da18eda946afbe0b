import { useEffect, useRef } from 'react';

// What lies over a screen adds an entry to the browser's history, so that Back has something to take away
// before the screen. The entry stays when the cover closes, for the next one, and a step back passes over it.
const closers: (() => void)[] = [];

/** Our entry is the current one. */
let isOnOurs = false;

function addOurs() {
  history.pushState({ ...history.state, isCover: true }, '');
  isOnOurs = true;
}

/** Must be called before the navigator starts, so that it hears of no step that isn't for it. */
export function watchBack(): void {
  // The browser tells of no entry that is added, and its count of them ends at 50.
  const pushState = history.pushState.bind(history);
  history.pushState = (...entry) => {
    isOnOurs = false;
    pushState(...entry);
  };
  addEventListener(
    'popstate',
    (event) => {
      const wasOnOurs = isOnOurs;
      isOnOurs = false;
      if (!wasOnOurs && !event.state?.isCover) return;
      event.stopImmediatePropagation();
      const close = closers.at(-1);
      if (!wasOnOurs || !close) return history.back();
      addOurs();
      close();
    },
    true,
  );
  // Sheets and alerts hear Escape before, and keep it from here.
  addEventListener('keydown', ({ key }) => {
    if (key === 'Escape') closers.at(-1)?.();
  });
}

/** While `isOpen`, Back calls `close` and leaves the screen where it is. The last one opened comes first. */
export function useBackCloses(isOpen: boolean, close: (() => void) | undefined): void {
  const latest = useRef(close);
  latest.current = close;
  useEffect(() => {
    if (!isOpen) return;
    const closer = () => latest.current?.();
    closers.push(closer);
    if (!isOnOurs) addOurs();
    return () => void closers.splice(closers.indexOf(closer), 1);
  }, [isOpen]);
}
