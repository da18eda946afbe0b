import { useState } from 'react';
import type { ServedSettings } from '../phone/serviceAddresses.ts';
import { AppFrame, type FrameKind, frameKinds } from './AppFrame.tsx';
import { DeviceShelf } from './DeviceShelf.tsx';
import { useVirtualDesk } from './useVirtualDesk.ts';

export function Desk() {
  const [kind, setKind] = useFrameKind();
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

/** The address keeps the choice over a reload. */
function useFrameKind(): [FrameKind, (kind: FrameKind) => void] {
  const [kind, setKind] = useState<FrameKind>(location.hash === '#tablet' ? 'tablet' : 'phone');
  const choose = (chosen: FrameKind) => {
    history.replaceState(null, '', `#${chosen}`);
    setKind(chosen);
  };
  return [kind, choose];
}

/** Where the local stand-ins are told what to do; none while the app asks the real services. */
const standInsAddress = (() => {
  const served = document.getElementById('served-settings')?.textContent || '{}';
  const address = (JSON.parse(served) as ServedSettings).addresses?.tilesOsm;
  return address && /^http:\/\/127\.0\.0\.1:/.test(address) ? new URL(address).origin : null;
})();
