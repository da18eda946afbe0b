import { sleep } from '../../phone/clock.ts';
import { phone } from '../../phone/phone.ts';
import { textBytes } from './byteParts.ts';
import type { VirtualWatch } from './virtualWatch.ts';

const MAGIC = textBytes('SFI2ST');

export interface Flasher {
  isPlugged(): boolean;
  onPhase(phase: string, message: string): void;
  restart(): void;
}

/** An image: the magic, the version as text, a zero byte, and the program. */
export function firmwareImage(version: string, size = 4096): Uint8Array {
  const image = new Uint8Array(size);
  image.set(MAGIC);
  image.set(textBytes(version), MAGIC.length);
  return image;
}

function versionOf(image: Uint8Array): string | null {
  if (image.length <= 32 || MAGIC.some((byte, i) => image[i] !== byte)) return null;
  const end = image.indexOf(0, MAGIC.length);
  const text = String.fromCharCode(...image.subarray(MAGIC.length, end < 0 ? MAGIC.length : end));
  return /^\d+\.\d+\.\d+$/.test(text) ? text : null;
}

/** Into the bootloader, write, and back out of it when the image is to stay. */
export async function flashFirmware(watch: VirtualWatch, path: string, commit: boolean, flasher: Flasher) {
  const { clock, files } = phone();
  const version = versionOf(await files.readBytes(path));
  if (!version) throw new Error('The file holds no firmware for this watch');
  const step = async (phase: string, message: string) => {
    flasher.onPhase(phase, message);
    await sleep(clock, 700);
    if (!flasher.isPlugged()) throw new Error('The watch left the cable');
  };

  await step('prepare', `Firmware ${version}`);
  if (!watch.inBootloader) {
    watch.inBootloader = true;
    await watch.onChange?.();
    flasher.restart();
  }
  await step('bootloader', 'The watch waits in its bootloader');
  for (const share of [25, 50, 75, 100]) await step('write', `${share} %`);
  if (commit) {
    watch.fwVersion = version;
    watch.inBootloader = false;
    await watch.onChange?.();
    flasher.restart();
  }
  flasher.onPhase('done', commit ? `The watch runs ${version}` : 'The image was sent, nothing was changed');
}
