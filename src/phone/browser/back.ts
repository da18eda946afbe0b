import { useEffect, useRef } from 'react';

// Anything that covers a screen adds an entry to the browser's history, so that Back closes it before it leaves the
// screen. The entry stays when the cover closes and serves the next one; a step back skips it.
const closers: (() => void)[] = [];

/** Whether our entry is the current one. */
let isOnOurs = false;

function addOurs() {
  history.pushState({ ...history.state, isCover: true }, '');
  isOnOurs = true;
}

/** Call this before the navigator starts, so that it doesn't see steps that aren't meant for it. */
export function watchBack(): void {
  // The browser doesn't report added entries, and its count of them stops at 50.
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
  // Sheets and alerts receive Escape first and stop it from getting here.
  addEventListener('keydown', ({ key }) => {
    if (key === 'Escape') closers.at(-1)?.();
  });
}

/** While `isOpen`, Back calls `close` and leaves the screen as it is. What was opened last is closed first. */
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
