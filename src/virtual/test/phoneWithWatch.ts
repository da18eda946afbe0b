/*
 * Sets up a test phone whose USB and Bluetooth watch modules are both served by one virtual port.
 * Watches are created and attached later through `plugIn`, which returns the watch so that a test
 * can inspect or change it.
 */
import { installTestPhone, type TestPhone, type TestPhoneOptions } from '../../phone/test/testPhone.ts';
import type { Codename } from '../watch/models.ts';
import { createVirtualWatch, type VirtualWatch, type WatchOptions } from '../watch/virtualWatch.ts';
import { createWatchPort, type PortOptions, type WatchPort } from '../watch/watchPort.ts';

export interface PhoneWithWatch {
  phone: TestPhone;
  port: WatchPort;
  /** Plugs in a watch. */
  plugIn(codename?: Codename, options?: WatchOptions): VirtualWatch;
}

/** A fresh phone with a cable and Bluetooth for virtual watches. None is attached yet. */
export function phoneWithWatch(options: TestPhoneOptions & PortOptions = {}): PhoneWithWatch {
  const phone = installTestPhone(options);
  const port = createWatchPort(options);
  // Replaces just these two entries; the other modules stay as the test phone installed them.
  Object.assign(phone.native.modules, { AmbitUsbModule: port.usb, AmbitBleModule: port.ble });
  return {
    phone,
    port,
    plugIn(codename, watchOptions) {
      const watch = createVirtualWatch(codename, watchOptions);
      port.plugIn(watch);
      return watch;
    },
  };
}
