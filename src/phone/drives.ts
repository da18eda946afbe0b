import { either } from '../base/language.ts';
import { phone } from './phone.ts';

export type DriveKind = 'garmin' | 'card' | 'bryton';

/** Devices on the cable that show themselves as a drive, where the phone can't see them by itself. */
export interface Drives {
  /**
   * Opens those of last time that are plugged in, or lets the person pick one. It has to follow a tap. Null when they
   * picked none; after that the device modules answer for what was opened.
   */
  open(): Promise<DriveKind | null>;
  /** Whether one of the kind was opened in this way. */
  has(kind: DriveKind): boolean;
  /** Lets the person pick one more, such as a device's memory card. */
  add(): Promise<DriveKind | null>;
}

/** "" for a device that shows itself in another way. */
export const ejectHint = (kind: DriveKind): string =>
  phone().drives?.has(kind)
    ? either(
        'Eject its drive before you unplug it: this computer may still be writing.',
        'Éjectez son lecteur avant de le débrancher : cet ordinateur écrit peut-être encore.',
      )
    : '';

/** Tells that something was written to a device, and what to do before it is unplugged. */
export const withEjectHint = (text: string, kind: DriveKind): string => `${text} ${ejectHint(kind)}`.trim();
