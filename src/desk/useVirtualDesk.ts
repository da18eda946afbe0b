import { useEffect, useState } from 'react';
import type { DeskDevice, VirtualDesk } from '../virtual/desk.ts';

export type DeskState = { devices: DeskDevice[] } | 'waiting' | 'absent';

const PATIENCE_MS = 15_000;

/** The devices of the app in the frame, read again each time the app starts. */
export function useVirtualDesk(frame: HTMLIFrameElement | null): DeskState {
  const [state, setState] = useState<DeskState>('waiting');
  useEffect(() => {
    if (!frame) return;
    let desk: VirtualDesk | undefined;
    let unsubscribe = () => {};
    let waitedSince = Date.now();

    // A reload of the app creates a new desk without announcing it.
    const look = () => {
      const current = frame.contentWindow?.virtualDesk;
      if (current === desk) {
        if (!desk && Date.now() - waitedSince > PATIENCE_MS) setState('absent');
        return;
      }
      unsubscribe();
      desk = current;
      if (!current) {
        waitedSince = Date.now();
        return setState('waiting');
      }
      const read = () => setState({ devices: [...current.devices()] });
      unsubscribe = current.subscribe(read);
      read();
    };
    const timer = setInterval(look, 100);
    return () => {
      clearInterval(timer);
      unsubscribe();
    };
  }, [frame]);
  return state;
}
