import { chooseTexts, defineTexts } from '../../base/defineTexts.ts';
import { isFrench, speakFor } from '../../base/language.ts';
import { countedBoth } from '../../base/plurals.ts';

/** What the phone itself says. */
const table = defineTexts({
  ok: ['OK', 'OK'],
  cancel: ['Cancel', 'Annuler'],
  keepsNothingTitle: ['Nothing is kept here', 'Rien n’est conservé ici'],
  keepsNothing: [
    'This browser keeps no data for this page: it is in private mode, blocks site data, or the page came over plain http. You can look around, but what you add is gone when you close the page. In a normal window, over https or on localhost, everything stays.',
    'Ce navigateur ne conserve aucune donnée pour cette page : navigation privée, données de site bloquées ou page ouverte en simple http. Vous pouvez explorer l’app, mais ce que vous ajoutez disparaît à la fermeture. Dans une fenêtre normale, en https ou sur localhost, tout est conservé.',
  ],
  fullTitle: ['Storage is full', 'Stockage plein'],
  full: [
    'The browser says that this device has no room left, so the last change was not saved. Free some space, then try again.',
    'Selon le navigateur, cet appareil n’a plus de place : la dernière modification n’a pas été enregistrée. Libérez de l’espace, puis réessayez.',
  ],
  waitsTitle: ['The library can’t be opened', 'La bibliothèque ne s’ouvre pas'],
  waits: [
    'At the moment the browser doesn’t let the app read what it keeps. The app goes on trying. If this stays, close other windows of the app, or restart the browser.',
    'Pour l’instant, le navigateur ne laisse pas l’app lire ce qu’elle conserve. L’app continue d’essayer. Si cela dure, fermez ses autres fenêtres ou redémarrez le navigateur.',
  ],
  waitsForRoom: [
    'This device has no room left, and without any the library can’t be opened. Free some space: the app goes on by itself.',
    'Cet appareil n’a plus de place, et sans place la bibliothèque ne s’ouvre pas. Libérez de l’espace : l’app continue d’elle-même.',
  ],
  goneTitle: ['The browser has cleared the app’s data', 'Le navigateur a vidé les données de l’app'],
  gone: [
    'It did so while the app was open, and nothing more can be saved here. Load the app again: it then shows what brings your library back.',
    'Il l’a fait pendant que l’app était ouverte, et plus rien ne peut être enregistré ici. Rechargez l’app : elle montre alors ce qui ramène votre bibliothèque.',
  ],
  reload: ['Load the app again', 'Recharger l’app'],
  browserTooOld: [
    'This browser can’t keep files for the app. Update it, or use a current Chrome, Edge, Firefox or Safari.',
    'Ce navigateur ne peut pas conserver de fichiers pour l’app. Mettez-le à jour ou utilisez une version récente de Chrome, Edge, Firefox ou Safari.',
  ],
  elsewhereTitle: ['Already open in another tab', 'Déjà ouvert dans un autre onglet'],
  elsewhere: [
    'The app already runs in another tab or window of this browser. Use it here? The other one then pauses, and nothing is lost. If this question comes back, close the other one.',
    'L’app est déjà ouverte dans un autre onglet ou une autre fenêtre de ce navigateur. L’utiliser ici ? L’autre se met alors en pause et rien n’est perdu. Si cette question revient, fermez l’autre.',
  ],
  useHere: ['Use it here', 'Utiliser ici'],
  damagedTitle: ['The library was damaged', 'La bibliothèque était endommagée'],
  damaged: (rows: number) => {
    const [english, french] = countedBoth(
      rows,
      'entry was recovered|entries were recovered',
      'entrée a été récupérée|entrées ont été récupérées',
    );
    return [
      `Its file could no longer be read as a whole. ${english}, and the damaged file is kept as a copy. If something is missing, a backup brings it back.`,
      `Son fichier n’était plus lisible en entier. ${french}, et le fichier endommagé est conservé en copie. S’il manque quelque chose, une sauvegarde le ramène.`,
    ];
  },
  fileReadyTitle: ['The file is ready', 'Le fichier est prêt'],
  fileReady: (name: string) => [
    `Save it now. You then find ${name} in your downloads.`,
    `Enregistrez-le maintenant. Vous trouverez ensuite ${name} dans vos téléchargements.`,
  ],
  fileReadyToShare: (name: string) => [
    `Save it now: choose “Save to Files” for ${name}.`,
    `Enregistrez-le maintenant : choisissez « Enregistrer dans Fichiers » pour ${name}.`,
  ],
  notSaved: ['The file was not saved.', 'Le fichier n’a pas été enregistré.'],
  cannotSave: [
    'This system can’t save files out of an app on the home screen. Update it, then try again.',
    'Ce système ne peut pas enregistrer de fichiers depuis une app de l’écran d’accueil. Mettez-le à jour, puis réessayez.',
  ],
  saveNow: ['Save', 'Enregistrer'],
  saveCopy: ['Save the copy', 'Enregistrer la copie'],
  databaseFailed: ['The library could not be opened.', 'La bibliothèque n’a pas pu être ouverte.'],
  offline: ['No network connection.', 'Pas de connexion réseau.'],
  unreachable: (host: string) => [`${host} could not be reached.`, `${host} est injoignable.`],
  unreadable: (host: string) => [
    `${host} gave an answer that can’t be read.`,
    `${host} a donné une réponse illisible.`,
  ],
  lacksKey: [
    'This device lacks the app’s key. Enter it on the start screen.',
    'Il manque à cet appareil la clé de l’app. Saisissez-la sur l’écran d’accueil.',
  ],
  wrongKey: ['This isn’t the key.', 'Ce n’est pas la bonne clé.'],
  openOutsideTitle: ['Open this page?', 'Ouvrir cette page ?'],
  open: ['Open', 'Ouvrir'],
  notAWebAddress: (address: string) => [
    `This isn’t a web address: ${address}`,
    `Ce n’est pas une adresse web : ${address}`,
  ],
  driveGone: [
    'The device is no longer there. Plug it in and open it again.',
    'L’appareil n’est plus là. Branchez-le et ouvrez-le à nouveau.',
  ],
  driveFull: ['The device has no room left.', 'L’appareil n’a plus de place.'],
  driveRefused: [
    'The browser doesn’t let this page use the device. Open it again and allow it.',
    'Le navigateur n’autorise pas cette page à utiliser l’appareil. Ouvrez-le à nouveau et autorisez-la.',
  ],
  noDeviceDrive: [
    'This folder isn’t the drive of a Garmin device or of a Bryton Aero 60. Pick the drive itself, not a folder on it.',
    'Ce dossier n’est pas le lecteur d’un appareil Garmin ni d’un Bryton Aero 60. Choisissez le lecteur lui-même, pas un de ses dossiers.',
  ],
  noCard: ['Only a memory card can be written to.', 'Seule une carte mémoire peut être écrite.'],
  noStrap: ['No heart-rate strap found', 'Aucune ceinture cardio trouvée'],
  noBluetooth: [
    'No heart-rate strap found. This browser can’t reach Bluetooth devices; Chrome and Edge can, on a computer or an Android phone.',
    'Aucune ceinture cardio trouvée. Ce navigateur n’atteint pas les appareils Bluetooth ; Chrome et Edge le font, sur un ordinateur ou un téléphone Android.',
  ],
  sensorLost: ['The connection to the sensor was lost.', 'La connexion au capteur est perdue.'],
  sensorSilent: [
    'The sensor doesn’t answer. Is it worn, and near this device?',
    'Le capteur ne répond pas. Est-il porté, et près de cet appareil ?',
  ],
  noCamera: ['No camera was found.', 'Aucune caméra trouvée.'],
  cameraStarts: ['Starting the camera…', 'La caméra démarre…'],
  pointAtBarcode: ['Point at the barcode.', 'Visez le code-barres.'],
  cameraRefused: [
    'Camera access is off - allow it in the system settings, or type the barcode.',
    'L’accès à la caméra est coupé : autorisez-le dans les réglages du système, ou saisissez le code-barres.',
  ],
  cameraFailed: ['The camera could not be started.', 'La caméra n’a pas pu démarrer.'],
});

export let texts = chooseTexts(table, 0);

/** The phone speaks before the app is loaded: of its storage, for instance. */
export function settlePhoneTexts(locales: readonly string[]): void {
  speakFor(locales);
  texts = chooseTexts(table, isFrench ? 1 : 0);
}
