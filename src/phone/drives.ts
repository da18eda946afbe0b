import { either } from '../base/language.ts';
import { phone } from './phone.ts';

export type DriveKind = 'garmin' | 'card' | 'bryton';

/** Devices on a cable that appear as drives. For phones that can't find them without the person's help. */
export interface Drives {
  /**
   * Opens drives from earlier visits that are plugged in, or lets the person pick one. Must follow a tap. Returns null
   * if they picked none. Afterwards the device modules answer for the opened drives.
   */
  open(): Promise<DriveKind | null>;
  /** Whether a drive of this kind was opened in this way. */
  has(kind: DriveKind): boolean;
  /** Lets the person pick another drive, such as a device's memory card. */
  add(): Promise<DriveKind | null>;
}

/** "" for a device that isn't connected as a drive. */
export const ejectHint = (kind: DriveKind): string =>
  phone().drives?.has(kind)
    ? either(
        'Eject its drive before you unplug it: this computer may still be writing.',
        'Éjectez son lecteur avant de le débrancher : cet ordinateur écrit peut-être encore.',
      )
    : '';

/** Adds to a message about something written to a device what to do before unplugging it. */
export const withEjectHint = (text: string, kind: DriveKind): string => `${text} ${ejectHint(kind)}`.trim();
