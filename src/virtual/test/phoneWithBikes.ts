import { installTestPhone, type TestPhone, type TestPhoneOptions } from '../../phone/test/testPhone.ts';
import { createBryton, type VirtualBryton } from '../bike/bryton.ts';
import { createMagene, type MageneOptions, type VirtualMagene } from '../bike/magene.ts';

export interface PhoneWithBikes {
  phone: TestPhone;
  bryton: VirtualBryton;
  magene: VirtualMagene;
  /** Moves the phone's clock until the work is done. */
  during<T>(work: Promise<T>): Promise<T>;
}

/** A fresh phone with a Bryton on its cable and a Magene in range. */
export function phoneWithBikes({
  magene: mageneOptions,
  ...options
}: TestPhoneOptions & { magene?: MageneOptions } = {}): PhoneWithBikes {
  const phone = installTestPhone(options);
  const bryton = createBryton();
  const magene = createMagene(mageneOptions);
  Object.assign(phone.native.modules, { BrytonUsb: bryton.module, MageneBle: magene.module });
  bryton.plugIn();
  magene.switchOn();
  return { phone, bryton, magene, during: phone.clock.during };
}
