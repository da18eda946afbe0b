/*
 * Words the questions before a firmware transfer and the messages after it, in English and French.
 * Both questions give askBefore the checked status together with the callback, so that the job
 * works with the lookup that the question was about. The messages afterwards only inform and start
 * nothing.
 */
import { askBefore } from '../../app/askBefore.ts';
import { either } from '../../base/language.ts';
import { watchModel } from '../../devices/watch/models.ts';
import { showAlert } from '../../phone/dialogs.ts';
import type { FirmwareStatus } from './flashLookup.ts';

/** The dialogs before and after a firmware installation. */

type OnYes = (checked: FirmwareStatus) => void;

/**
 * Agreeing has a lasting effect even though nothing is installed: the watch stays in its
 * bootloader, which is why the text says that it can't be used.
 */
export const askStream = (checked: FirmwareStatus, onStream: OnYes) =>
  askBefore(
    checked,
    {
      title: either('Try the transfer?', 'Essayer le transfert ?'),
      message: either(
        'The firmware is sent to your watch but not installed. The watch then can’t be used until you install it. Keep the cable still.',
        'Le firmware est envoyé à votre montre, mais pas installé. Elle est ensuite inutilisable jusqu’à ce que vous l’installiez. Ne bougez pas le câble.',
      ),
      yes: either('Try', 'Essayer'),
    },
    onStream,
  );

export const askFlash = (checked: FirmwareStatus, onFlash: OnYes) => {
  const { latestVersion, model } = checked;
  // A model that isn't in the list is shown by its codename.
  const watch = watchModel(model)?.name ?? model;
  askBefore(
    checked,
    {
      title: either(`Install firmware ${latestVersion}?`, `Installer le firmware ${latestVersion} ?`),
      message: either(
        `Your ${watch} restarts when it is done. Keep the cable still until then: if it is pulled out, the watch can’t be used until you install the firmware again.`,
        `Votre ${watch} redémarre une fois l’installation terminée. Ne bougez pas le câble jusque-là : s’il est débranché, la montre est inutilisable jusqu’à une nouvelle installation.`,
      ),
      yes: either('Install', 'Installer'),
      isDestructive: true,
    },
    onFlash,
  );
};

export const showInstalled = () =>
  showAlert(
    either('Firmware installed', 'Firmware installé'),
    either('Your watch is restarting.', 'Votre montre redémarre.'),
  );

/**
 * Kept apart from the message for an installation, because after a mere transfer the user still
 * has something to do.
 */
export const showTestPassed = () =>
  showAlert(
    either('The transfer works', 'Le transfert fonctionne'),
    either(
      'Your watch is now waiting for its firmware: install it to use the watch again.',
      'Votre montre attend maintenant son firmware : installez-le pour pouvoir l’utiliser à nouveau.',
    ),
  );

/** `hasBegun`: the watch may have received part of the firmware. */
export const showInstallFailure = (error: string, hasBegun: boolean) => {
  // Meant only for a watch that may have lost its firmware. After a refusal that came before the
  // transfer, it would suggest damage that can't have happened.
  const advice = either(
    'If your watch doesn’t start, plug it back in and install the firmware again. SuuntoLink on a computer can do this too.',
    'Si votre montre ne démarre pas, rebranchez-la et installez le firmware encore une fois. SuuntoLink sur un ordinateur peut aussi le faire.',
  );
  // With "The cable was pulled out" and a transfer that had begun, the text is that sentence, an
  // empty line and the advice; otherwise it is the sentence alone.
  showAlert(either('Not installed', 'Firmware non installé'), hasBegun ? `${error}\n\n${advice}` : error);
};
