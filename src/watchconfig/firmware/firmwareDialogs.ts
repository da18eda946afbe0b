import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { showAlert } from '../../phone/dialogs.ts';
import type { FirmwareStatus } from './flashLookup.ts';

/** What is asked before a watch gets firmware, and what is told after it. */

export const askStream = (onStream: () => void) =>
  showAlert(
    either('Stream only (recoverable test)', 'Transfert seul (test réversible)'),
    either(
      'Downloads the firmware, enters the bootloader and streams the whole image but STOPS before committing. The watch is left in BSL and is fully recoverable. Keep the USB cable still. Proceed?',
      'Télécharge le firmware, entre dans le bootloader et transfère toute l’image, mais S’ARRÊTE avant de la valider. La montre reste en BSL et reste entièrement récupérable. Ne bougez pas le câble USB. Continuer ?',
    ),
    [
      { text: t.cancel, style: 'cancel' },
      { text: either('Stream', 'Transférer'), onPress: onStream },
    ],
  );

export const askFlash = ({ latestVersion, model }: FirmwareStatus, onFlash: () => void) =>
  showAlert(
    either('⚠ Flash firmware', '⚠ Flasher le firmware'),
    either(
      `Downloads and writes firmware ${latestVersion} to the ${model}, then reboots it. An interruption can brick the watch (recoverable via SuuntoLink). Keep the cable still. Proceed?`,
      `Télécharge le firmware ${latestVersion}, l’écrit sur la ${model}, puis la redémarre. Une interruption peut bloquer la montre (récupérable avec SuuntoLink). Ne bougez pas le câble. Continuer ?`,
    ),
    [
      { text: t.cancel, style: 'cancel' },
      { text: either('Flash now', 'Flasher'), style: 'destructive', onPress: onFlash },
    ],
  );

export const tellFlashed = () =>
  showAlert(
    either('Flash complete', 'Flash terminé'),
    either(
      'The watch rebooted with the firmware. Verify it powers up normally.',
      'La montre a redémarré avec le firmware. Vérifiez qu’elle s’allume normalement.',
    ),
  );

export const tellStreamed = () =>
  showAlert(
    either('Stream complete', 'Transfert terminé'),
    either(
      'Streamed the whole image without committing. The watch is in BSL — recoverable: run Flash to finish, or power-cycle.',
      'Toute l’image a été transférée sans être validée. La montre est en BSL — récupérable : lancez le flash pour terminer, ou éteignez-la et rallumez-la.',
    ),
  );

export const tellFailure = (error: string) =>
  showAlert(
    either('Flash error', 'Erreur de flash'),
    `${error}\n\n${either(
      'If the watch is stuck in BSL it is recoverable: re-run Flash, or re-flash with SuuntoLink on Windows.',
      'Si la montre est bloquée en BSL, elle est récupérable : relancez le flash, ou reflashez-la avec SuuntoLink sous Windows.',
    )}`,
  );
