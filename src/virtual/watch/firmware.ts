import { sleep } from '../../phone/clock.ts';
import { phone } from '../../phone/phone.ts';
import { createBootloader } from './bootloader.ts';
import type { VirtualWatch } from './virtualWatch.ts';

export interface Flasher {
  /** Throws once the cable was pulled. */
  checkLink(): void;
  onPhase(phase: string, message: string): void;
  restart(): void;
}

const CHUNKS = 10;
const STEP_MS = 400;

/** Into the bootloader, piece by piece to it, and out again when the image is to stay. */
export async function flashFirmware(watch: VirtualWatch, path: string, commit: boolean, flasher: Flasher) {
  const { clock, files } = phone();
  const image = await files.readBytes(path);
  const step = async (phase: string, message: string) => {
    flasher.onPhase(phase, message);
    await sleep(clock, STEP_MS);
    flasher.checkLink();
  };
  const enter = async (inBootloader: boolean) => {
    watch.inBootloader = inBootloader;
    await watch.onChange?.();
    flasher.restart();
  };

  if (!watch.inBootloader) {
    await step('prepare', 'The watch restarts into its bootloader');
    await enter(true);
  }
  await step('bootloader', 'The watch waits for its firmware');
  const bootloader = createBootloader(watch);
  const size = Math.ceil(image.length / CHUNKS);
  for (let chunk = 0; chunk < CHUNKS; chunk++) {
    bootloader.take(image.subarray(chunk * size, (chunk + 1) * size));
    await step('write', `${((chunk + 1) * 100) / CHUNKS} %`);
  }
  if (!commit) return flasher.onPhase('done', 'The image was sent, nothing was changed');
  await step('commit', 'The watch checks the image');
  watch.fwVersion = bootloader.commit();
  await enter(false);
  flasher.onPhase('done', `The watch runs ${watch.fwVersion}`);
}
