/*
 * Plays a firmware update on a virtual watch in timed phases, reporting each one to the caller's
 * `Flasher`. The bootloader object checks the header with the first piece and the whole program at
 * commit, so an unsuitable image makes the flash reject midway. The watch then stays in its
 * bootloader, and a later flash starts from there.
 */
import { either } from '../../base/language.ts';
import { sleep } from '../../phone/clock.ts';
import { phone } from '../../phone/phone.ts';
import { createBootloader } from './bootloader.ts';
import type { VirtualWatch } from './virtualWatch.ts';

export interface Flasher {
  /** Throws if the cable was pulled out. */
  checkLink(): void;
  onPhase(phase: string, message: string): void;
  restart(): void;
}

const CHUNKS = 10;
const STEP_MS = 400;

/**
 * Restarts the watch in its bootloader and sends the image piece by piece. With `commit`, it then installs the image
 * and restarts the watch normally.
 */
export async function flashFirmware(watch: VirtualWatch, path: string, commit: boolean, flasher: Flasher) {
  const { clock, files } = phone();
  const image = await files.readBytes(path);
  // The link is checked after the pause, so a cable pulled out during it stops the flash before
  // the next action.
  const step = async (phase: string, message: string) => {
    flasher.onPhase(phase, message);
    await sleep(clock, STEP_MS);
    flasher.checkLink();
  };
  // The mode is set and `onChange` has finished before the restart, so whatever reconnects finds
  // the new mode.
  const enter = async (inBootloader: boolean) => {
    watch.inBootloader = inBootloader;
    await watch.onChange?.();
    flasher.restart();
  };

  if (!watch.inBootloader) {
    await step(
      'prepare',
      either('The watch is restarting in its bootloader', 'La montre redémarre dans son bootloader'),
    );
    await enter(true);
  }
  await step('bootloader', either('The watch is waiting for its firmware', 'La montre attend son firmware'));
  const bootloader = createBootloader(watch);
  // Rounded up so that ten pieces cover everything: 200,046 bytes make nine pieces of 20,005 and a
  // last one of 20,001. The first piece must hold the bootloader's complete header.
  const size = Math.ceil(image.length / CHUNKS);
  for (let chunk = 0; chunk < CHUNKS; chunk++) {
    bootloader.take(image.subarray(chunk * size, (chunk + 1) * size));
    await step('write', `${((chunk + 1) * 100) / CHUNKS} %`);
  }
  // Without `commit` the watch remains in its bootloader and keeps its old version.
  if (!commit)
    return flasher.onPhase(
      'done',
      either('The image was sent. Nothing was installed.', 'L’image a été envoyée. Rien n’a été installé.'),
    );
  await step('commit', either('The watch is checking the image', 'La montre vérifie l’image'));
  // `commit` throws on a wrong length or checksum, before the version changes or the watch leaves
  // its bootloader.
  watch.fwVersion = bootloader.commit();
  await enter(false);
  flasher.onPhase(
    'done',
    either(`The watch now runs ${watch.fwVersion}`, `La montre utilise maintenant ${watch.fwVersion}`),
  );
}
