/*
 * Lays out the desk page, with the app in its frame beside the shelf of virtual devices. AppFrame
 * hands over its iframe element, useVirtualDesk finds the app's devices through it, and
 * DeviceShelf shows them. The chosen kind of frame only changes the size of the iframe.
 */
import { useState } from 'react';
import { AppFrame, type FrameKind, frameKinds } from './AppFrame.tsx';
import { DeviceShelf } from './DeviceShelf.tsx';
import { standInsAddress } from './standIns.ts';
import { useVirtualDesk } from './useVirtualDesk.ts';

export function Desk() {
  const [kind, setKind] = useFrameKind();
  // A state and not a ref: the element exists only after the first render, and its arrival has to
  // cause another one for useVirtualDesk to get it.
  const [frame, setFrame] = useState<HTMLIFrameElement | null>(null);
  const desk = useVirtualDesk(frame);
  return (
    <div className="page">
      <header>
        <h1>dravik</h1>
        <fieldset className="choice">
          <legend>Frame</legend>
          {frameKinds.map(({ id, label }) => (
            <label key={id}>
              <input type="radio" name="frame" checked={kind === id} onChange={() => setKind(id)} />
              {label}
            </label>
          ))}
        </fieldset>
        <nav>
          <a href="/" target="_blank" rel="noreferrer">
            App alone
          </a>
          <a href="/sheet.html">Controls and icons</a>
          {standInsAddress && <a href={standInsAddress}>Outside services</a>}
        </nav>
      </header>
      <main>
        <AppFrame kind={kind} onFrame={setFrame} />
        <DeviceShelf desk={desk} />
      </main>
    </div>
  );
}

/** Kept in the address, so that the choice survives a reload. */
function useFrameKind(): [FrameKind, (kind: FrameKind) => void] {
  // Without a hash, or with an unknown one, the frame is a phone.
  const [kind, setKind] = useState<FrameKind>(location.hash === '#tablet' ? 'tablet' : 'phone');
  const choose = (chosen: FrameKind) => {
    // Replaces the history entry, so that the Back button doesn't step through earlier choices.
    history.replaceState(null, '', `#${chosen}`);
    setKind(chosen);
  };
  return [kind, choose];
}
