import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { watchModel } from '../../devices/watch/models.ts';
import { showAlert } from '../../phone/dialogs.ts';
import type { FirmwareStatus } from './flashLookup.ts';

/** What is asked before a watch gets firmware, and what is told after it. */

export const askStream = (onStream: () => void) =>
  showAlert(
    either('Try the transfer?', 'Essayer le transfert ?'),
    either(
      'The firmware goes to your watch, but isn’t installed. The watch then waits until you install it. Keep the cable still.',
      'Le firmware est envoyé à votre montre, mais pas installé. La montre attend ensuite que vous l’installiez. Ne bougez pas le câble.',
    ),
    [
      { text: t.cancel, style: 'cancel' },
      { text: either('Try', 'Essayer'), onPress: onStream },
    ],
  );

export const askFlash = ({ latestVersion, model }: FirmwareStatus, onFlash: () => void) => {
  const watch = watchModel(model)?.name ?? model;
  showAlert(
    either(`Install firmware ${latestVersion}?`, `Installer le firmware ${latestVersion} ?`),
    either(
      `Your ${watch} starts again when it is done. Keep the cable still until then: if it is pulled out, the watch can’t be used until you install the firmware once more.`,
      `Votre ${watch} redémarre une fois l’installation terminée. Ne bougez pas le câble jusque-là : s’il est débranché, la montre est inutilisable jusqu’à une nouvelle installation.`,
    ),
    [
      { text: t.cancel, style: 'cancel' },
      { text: either('Install', 'Installer'), style: 'destructive', onPress: onFlash },
    ],
  );
};

export const tellFlashed = () =>
  showAlert(
    either('Firmware installed', 'Firmware installé'),
    either('Your watch is starting again.', 'Votre montre redémarre.'),
  );

export const tellStreamed = () =>
  showAlert(
    either('The transfer works', 'Le transfert fonctionne'),
    either(
      'Your watch now waits for its firmware: install it to use the watch again.',
      'Votre montre attend maintenant son firmware : installez-le pour pouvoir l’utiliser à nouveau.',
    ),
  );

export const tellFailure = (error: string) =>
  showAlert(
    either('Not installed', 'Installation interrompue'),
    `${error}\n\n${either(
      'If your watch doesn’t start, plug it in again and install the firmware once more. SuuntoLink on a computer can do it, too.',
      'Si votre montre ne démarre pas, rebranchez-la et installez le firmware encore une fois. SuuntoLink sur un ordinateur peut aussi le faire.',
    )}`,
  );
