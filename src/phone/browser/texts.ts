/*
 * Holds the messages that the browser code shows, in English and French. An entry in the table is
 * a pair with English at index 0 and French at index 1, or a function that builds such a pair
 * around a name, a host or a count. `chooseTexts` narrows the table to one language, so callers
 * read `texts.reload` or call `texts.unreachable(host)` without knowing which one is in use. The
 * choice is made twice: English while the module loads, then the reader's language once
 * `settlePhoneTexts` gets the locales.
 */
import { chooseTexts, defineTexts } from '../../base/defineTexts.ts';
import { isFrench, speakFor } from '../../base/language.ts';
import { countedBoth } from '../../base/plurals.ts';

/** The phone's own texts. */
const table = defineTexts({
  ok: ['OK', 'OK'],
  cancel: ['Cancel', 'Annuler'],
  keepsNothingTitle: ['Nothing is kept here', 'Rien n’est conservé ici'],
  keepsNothing: [
    'This browser keeps no data for this page: it is in private mode, blocks site data, or opened the page over plain http. You can look around, but what you add is lost when you close the page. In a normal window, over https or on localhost, everything is kept.',
    'Ce navigateur ne conserve aucune donnée pour cette page : navigation privée, données de site bloquées ou page ouverte en simple http. Vous pouvez explorer l’app, mais ce que vous ajoutez disparaît à la fermeture. Dans une fenêtre normale, en https ou sur localhost, tout est conservé.',
  ],
  fullTitle: ['Storage is full', 'Stockage plein'],
  full: [
    'The browser says that this device has no space left, so the last change was not saved. Free some space, then try again.',
    'Selon le navigateur, cet appareil n’a plus de place : la dernière modification n’a pas été enregistrée. Libérez de l’espace, puis réessayez.',
  ],
  waitsTitle: ['The library can’t be opened', 'La bibliothèque ne s’ouvre pas'],
  waits: [
    'At the moment, the browser doesn’t let the app read its data. The app keeps trying. If that doesn’t help, close other windows of the app or restart the browser.',
    'Pour l’instant, le navigateur ne laisse pas l’app lire ses données. L’app continue d’essayer. Si cela dure, fermez ses autres fenêtres ou redémarrez le navigateur.',
  ],
  waitsForRoom: [
    'This device has no space left, so the library can’t be opened. Free some space: the app then continues by itself.',
    'Cet appareil n’a plus de place : la bibliothèque ne peut pas s’ouvrir. Libérez de l’espace et l’app continuera d’elle-même.',
  ],
  goneTitle: ['The browser has cleared the app’s data', 'Le navigateur a effacé les données de l’app'],
  gone: [
    'It did so while the app was open, so nothing more can be saved here. Load the app again: it then shows how to get your library back.',
    'Il l’a fait pendant que l’app était ouverte : plus rien ne peut être enregistré ici. Rechargez l’app : elle vous montrera comment retrouver votre bibliothèque.',
  ],
  reload: ['Load the app again', 'Recharger l’app'],
  browserTooOld: [
    'This browser can’t keep files for the app. Update it, or use a current Chrome, Edge, Firefox or Safari.',
    'Ce navigateur ne peut pas conserver de fichiers pour l’app. Mettez-le à jour ou utilisez une version récente de Chrome, Edge, Firefox ou Safari.',
  ],
  elsewhereTitle: ['Already open in another tab', 'Déjà ouvert dans un autre onglet'],
  elsewhere: [
    'The app is already open in another tab or window of this browser. Use it here? The other one then pauses, and nothing is lost. If this question comes back, close the other one.',
    'L’app est déjà ouverte dans un autre onglet ou une autre fenêtre de ce navigateur. L’utiliser ici ? L’autre se met alors en pause et rien n’est perdu. Si cette question revient, fermez l’autre.',
  ],
  useHere: ['Use it here', 'Utiliser ici'],
  damagedTitle: ['The library was damaged', 'La bibliothèque était endommagée'],
  damaged: (rows: number) => {
    // Each string holds the singular and the plural, split by `|`. The verb is part of both forms
    // because it changes with the number: for 1 row “entry was recovered”, for 3 rows “entries
    // were recovered”. In French the participle changes too.
    const [english, french] = countedBoth(
      rows,
      'entry was recovered|entries were recovered',
      'entrée a été récupérée|entrées ont été récupérées',
    );
    // Each counted phrase opens a sentence and runs on after a comma, so its forms have to stay
    // whole clauses without a final period.
    return [
      `Part of its file could no longer be read. ${english}, and the damaged file is kept as a copy. If something is missing, restore a backup.`,
      `Son fichier n’était plus entièrement lisible. ${french}, et une copie du fichier endommagé est conservée. S’il manque quelque chose, restaurez une sauvegarde.`,
    ];
  },
  fileReadyTitle: ['The file is ready', 'Le fichier est prêt'],
  // For a file that goes to the browser's downloads. The name is inserted as it is, without
  // quotes.
  fileReady: (name: string) => [
    `Save it now. You will then find ${name} in your downloads.`,
    `Enregistrez-le maintenant. Vous trouverez ensuite ${name} dans vos téléchargements.`,
  ],
  // The quoted words stand for a choice in the system's share menu, not for a button of the app.
  // They have to match the system's label in each language, or the reader won't find it.
  fileReadyToShare: (name: string) => [
    `Save it now: choose “Save to Files” for ${name}.`,
    `Enregistrez-le maintenant : choisissez « Enregistrer dans Fichiers » pour ${name}.`,
  ],
  notSaved: ['The file was not saved.', 'Le fichier n’a pas été enregistré.'],
  cannotSave: [
    'This system can’t save files from an app on the home screen. Update it, then try again.',
    'Ce système ne peut pas enregistrer de fichiers depuis une app de l’écran d’accueil. Mettez-le à jour, puis réessayez.',
  ],
  saveNow: ['Save', 'Enregistrer'],
  saveCopy: ['Save the copy', 'Enregistrer la copie'],
  databaseFailed: ['The library could not be opened.', 'La bibliothèque n’a pas pu être ouverte.'],
  offline: ['No network connection.', 'Pas de connexion réseau.'],
  // `enterKey` passes `location.host`, which includes a port that isn't the default:
  // `localhost:8080` gives “localhost:8080 could not be reached.” It uses this text only when
  // `fetch` itself rejects. A server that answers with an error status was reached, and leads to
  // `wrongKey` unless the answer was redirected.
  unreachable: (host: string) => [`${host} could not be reached.`, `${host} est injoignable.`],
  // Unlike `unreachable`, this is for a host that did answer, but with content that makes no sense
  // to the app.
  unreadable: (host: string) => [
    `${host} gave an answer that can’t be read.`,
    `${host} a envoyé une réponse illisible.`,
  ],
  lacksKey: [
    'This device doesn’t have the app’s key. Enter it on the start screen.',
    'Cet appareil n’a pas la clé de l’app. Saisissez-la sur l’écran d’accueil.',
  ],
  wrongKey: ['This isn’t the right key.', 'Ce n’est pas la bonne clé.'],
  openOutsideTitle: ['Open this page?', 'Ouvrir cette page ?'],
  open: ['Open', 'Ouvrir'],
  // The address comes last, after a colon, so even a long or odd one leaves the sentence readable.
  notAWebAddress: (address: string) => [
    `This isn’t a web address: ${address}`,
    `Ce n’est pas une adresse web : ${address}`,
  ],
  driveGone: [
    'The device is no longer there. Plug it in and open it again.',
    'L’appareil n’est plus là. Branchez-le et ouvrez-le à nouveau.',
  ],
  driveFull: ['The device has no space left.', 'L’appareil n’a plus de place.'],
  driveRefused: [
    'The browser doesn’t let this page use the device. Open it again and allow it.',
    'Le navigateur n’autorise pas cette page à utiliser l’appareil. Ouvrez-le à nouveau et autorisez-la.',
  ],
  noDeviceDrive: [
    'This folder isn’t the drive of a Garmin device or of a Bryton Aero 60. Pick the drive itself, not a folder on it.',
    'Ce dossier n’est pas le lecteur d’un appareil Garmin ni d’un Bryton Aero 60. Choisissez le lecteur lui-même, pas un de ses dossiers.',
  ],
  noCard: ['The app can write only to a memory card.', 'L’app ne peut écrire que sur une carte mémoire.'],
  noStrap: ['No heart-rate strap found', 'Aucune ceinture cardio trouvée'],
  noBluetooth: [
    'No heart-rate strap found. This browser can’t reach Bluetooth devices; Chrome and Edge can, on a computer or an Android phone.',
    'Aucune ceinture cardio trouvée. Ce navigateur ne peut pas communiquer avec les appareils Bluetooth ; Chrome et Edge le peuvent, sur un ordinateur ou un téléphone Android.',
  ],
  sensorLost: ['The connection to the sensor was lost.', 'La connexion au capteur est perdue.'],
  sensorSilent: [
    'The sensor doesn’t answer. Are you wearing it, and is it near this device?',
    'Le capteur ne répond pas. Le portez-vous, et est-il près de cet appareil ?',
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

/**
 * Importers see the new value after a reassignment, as long as they read `texts` at the moment of
 * use. A text copied into a constant while modules load would stay English. `fullStorage` also
 * finds its open alert by comparing titles with `texts.fullTitle`, so the language should be
 * settled before alerts appear.
 */
export let texts = chooseTexts(table, 0);

/**
 * Sets the language before the app is loaded: the phone may already have to say something, for instance about its
 * storage.
 */
export function settlePhoneTexts(locales: readonly string[]): void {
  // Has to come first: the locales go nowhere else, and the next line reads `isFrench` to pick the
  // column.
  speakFor(locales);
  // Readers of any language other than French get English. The whole object is replaced, so no
  // mixture of languages can remain in `texts`, but an alert that is already open keeps the
  // strings it was given.
  texts = chooseTexts(table, isFrench ? 1 : 0);
}
