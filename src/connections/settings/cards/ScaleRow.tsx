import { useState, useSyncExternalStore } from 'react';
import { useReadOnFocus } from '../../../app/useReadOnFocus.ts';
import { either } from '../../../base/language.ts';
import { ScaleSetupModal } from '../../../health/scale/ScaleSetupModal.tsx';
import { getScaleAddress } from '../../../health/scale/savedScale.ts';
import { onScaleChange, scaleStatus } from '../../../health/scale/scaleService.ts';
import { ConnectionRow } from './ConnectionRow.tsx';

const isListening = () => scaleStatus().listening;

/** The Bluetooth scale among the connections. */
export function ScaleRow() {
  const [address, , readAgain] = useReadOnFocus(getScaleAddress, null);
  const [isOpen, setOpen] = useState(false);
  const listening = useSyncExternalStore(onScaleChange, isListening);
  const state = listening ? either('listening', 'à l’écoute') : either('not listening', 'pas à l’écoute');
  return (
    <>
      <ConnectionRow
        name={either('Bluetooth scale', 'Balance Bluetooth')}
        connected={address !== null}
        isLit={address !== null && listening}
        status={address ? state : either('not set up', 'non configurée')}
        onPress={() => setOpen(true)}
      />
      <ScaleSetupModal visible={isOpen} onClose={() => setOpen(false)} onChanged={readAgain} />
    </>
  );
}
