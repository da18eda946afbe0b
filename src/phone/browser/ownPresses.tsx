import { type MouseEvent, type ReactNode, useRef } from 'react';

/**
 * For anything that appears over the app. A long press that opened it ends on it, and lifting the finger must not count
 * as a tap there.
 */
export function useOwnPresses() {
  const wasTouched = useRef(false);
  return {
    onPointerDown() {
      wasTouched.current = true;
    },
    onClickCapture(event: MouseEvent) {
      // Clicks made with a key have a `detail` of 0.
      if (event.detail > 0 && !wasTouched.current) event.stopPropagation();
    },
  };
}

export const OwnPresses = ({ children }: { children: ReactNode }) => (
  <div {...useOwnPresses()} style={{ display: 'contents' }}>
    {children}
  </div>
);
