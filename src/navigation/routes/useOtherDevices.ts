import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { useExperimental } from '../../app/experimental.tsx';
import { useStore } from '../../base/store.ts';
import { cardsOf, linkedGarmin } from '../../devices/garmin/linkedGarmin.ts';
import { phone } from '../../phone/phone.ts';
import type { Device, DeviceSender, FullRoute } from './deviceSending.ts';

export interface OtherDevice {
  device: Device;
  name: string;
  send(route: FullRoute): Promise<void>;
}

const BIKE_CHECK_MS = 4000;

/** The devices, apart from a watch, to which a route can be sent. Checks for them while the screen is shown. */
export function useOtherDevices(sender: DeviceSender): OtherDevice[] {
  useFocusEffect(
    useCallback(() => {
      sender.findBikes();
      return phone().clock.every(BIKE_CHECK_MS, sender.findBikes);
    }, [sender]),
  );
  const { hasBryton, magene } = useStore(sender);
  const { features } = useExperimental();
  const { info } = useStore(linkedGarmin());
  const devices: OtherDevice[] = [];
  if (hasBryton) devices.push({ device: 'bryton', name: 'Bryton', send: sender.toBryton });
  if (magene && features.magene) {
    devices.push({ device: 'magene', name: 'Magene', send: (route) => sender.toMagene(magene, route) });
  }
  for (const card of cardsOf(info)) {
    const { volumeIndex, name } = card;
    devices.push({
      device: `garmin ${volumeIndex}`,
      name,
      send: (route) => sender.toCard(card, route),
    });
  }
  return devices;
}
