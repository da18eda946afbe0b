import { useEffect, useRef } from 'react';

// While something lies over a screen, the browser's history holds one more entry than the navigator knows
// of. Back then removes that entry, and what lies on top closes in place of the screen.
const closers: (() => void)[] = [];
let extra: { id: unknown } | null = null;
let ownSteps = 0;

const isAtExtra = () => extra !== null && history.state?.id === extra.id;

function addExtra() {
  extra = { id: history.state?.id };
  history.pushState({ ...history.state, extra: true }, '');
}

function removeExtra() {
  if (closers.length || !extra) return;
  // Somebody went on to another screen meanwhile: the entry stays behind and is skipped on the way back.
  if (isAtExtra()) {
    ownSteps++;
    history.back();
  }
  extra = null;
}

/** Must be called before the navigator starts, so that it hears of no step that isn't for it. */
export function watchBack(): void {
  addEventListener(
    'popstate',
    (event) => {
      if (ownSteps > 0) {
        ownSteps--;
        event.stopImmediatePropagation();
      } else if (extra && !event.state?.extra) {
        event.stopImmediatePropagation();
        extra = null;
        const close = closers.at(-1);
        if (!close) return history.back();
        addExtra();
        close();
      } else if (event.state?.extra) {
        event.stopImmediatePropagation();
        history.back();
      }
    },
    true,
  );
}

/** While `isOpen`, Back calls `close` and leaves the screen where it is. The last one opened comes first. */
export function useBackCloses(isOpen: boolean, close: (() => void) | undefined): void {
  const latest = useRef(close);
  latest.current = close;
  useEffect(() => {
    if (!isOpen) return;
    const closer = () => latest.current?.();
    closers.push(closer);
    if (!extra) addExtra();
    return () => {
      closers.splice(closers.indexOf(closer), 1);
      setTimeout(removeExtra);
    };
  }, [isOpen]);
}
