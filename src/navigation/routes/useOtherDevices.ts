import { useExperimental } from '../../app/experimental.tsx';
import { useStore } from '../../base/store.ts';
import { cardOf, linkedGarmin, ownVolume } from '../../devices/garmin/linkedGarmin.ts';
import type { Destination } from './askWhereToSend.ts';
import type { Device, DeviceSender } from './deviceSending.ts';
import type { RouteDraft } from './routeDraft.ts';

export interface OtherDevice extends Destination {
  device: Device;
}

/** What the draft can go to beside a watch. */
export function useOtherDevices(sender: DeviceSender, draft: RouteDraft): OtherDevice[] {
  const { hasBryton, magene } = useStore(sender);
  const { features } = useExperimental();
  const { info } = useStore(linkedGarmin());
  const card = cardOf(info);
  const devices: OtherDevice[] = [];
  if (hasBryton)
    devices.push({ device: 'bryton', name: 'Bryton', send: () => sender.toBryton(draft.whole()) });
  if (magene && features.magene) {
    devices.push({ device: 'magene', name: 'Magene', send: () => sender.toMagene(magene, draft.whole()) });
  }
  if (info && card) {
    const name = ownVolume(info)?.model || 'Garmin';
    devices.push({ device: 'garmin', name, send: () => sender.toCard(card, draft.whole()) });
  }
  return devices;
}
