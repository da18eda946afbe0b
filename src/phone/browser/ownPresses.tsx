import { type MouseEvent, type ReactNode, useRef } from 'react';

/**
 * For what comes up over the app: a long press that brought it up ends on it, and lifting the finger is no answer there.
 */
export function useOwnPresses() {
  const wasTouched = useRef(false);
  return {
    onPointerDown() {
      wasTouched.current = true;
    },
    onClickCapture(event: MouseEvent) {
      // Keys have no detail.
      if (event.detail > 0 && !wasTouched.current) event.stopPropagation();
    },
  };
}

export const OwnPresses = ({ children }: { children: ReactNode }) => (
  <div {...useOwnPresses()} style={{ display: 'contents' }}>
    {children}
  </div>
);
