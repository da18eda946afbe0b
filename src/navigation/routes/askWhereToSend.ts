import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { reachesWatches } from '../../devices/watch/bleLink.ts';
import { showAlert } from '../../phone/dialogs.ts';

/** What to do if no device is connected. */
export const noDestinationText = () =>
  reachesWatches()
    ? either(
        'Connect a device on Home to send routes to it: a watch, a Bryton or a Garmin handheld with a memory card.',
        'Connectez un appareil sur l’accueil pour lui envoyer des itinéraires : une montre, un Bryton ou un GPS Garmin avec une carte mémoire.',
      )
    : either(
        'On a computer, Chrome and Edge can send routes to a Bryton or a Garmin handheld with a memory card. Open the device on Home.',
        'Sur ordinateur, Chrome et Edge peuvent envoyer des itinéraires à un Bryton ou à un GPS Garmin avec une carte mémoire. Ouvrez l’appareil depuis l’accueil.',
      );

/** Asks which device gets a route. Without any device, says what is missing. */
export function askWhereToSend<Device extends { name: string }>(
  route: string,
  destinations: readonly Device[],
  onChosen: (destination: Device) => void,
  noneText: string = noDestinationText(),
): void {
  const title = either(`Send “${route}”`, `Envoyer « ${route} »`);
  if (!destinations.length) {
    showAlert(title, noneText);
    return;
  }
  showAlert(title, undefined, [
    ...destinations.map((destination) => ({ text: destination.name, onPress: () => onChosen(destination) })),
    { text: t.cancel, style: 'cancel' },
  ]);
}
