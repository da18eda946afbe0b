import { type Both, defineTexts } from '../../base/defineTexts.ts';
import { countedBoth } from '../../base/plurals.ts';

/** SuuntoLink doesn't know about these routes, and writes its own list. */
const bySuuntoLink: Both<string> = [
  'A sync with SuuntoLink can erase the routes that you sent from here.',
  'Une synchronisation avec SuuntoLink peut effacer les itinéraires envoyés d’ici.',
];

const makesRoom: Both<string> = [
  'If the watch is full, its other routes lose some direction pins and small bends.',
  'Si la montre est pleine, ses autres itinéraires perdent des repères de direction et de petits virages.',
];

export const routesTexts = defineTexts({
  sortUploaded: ['Last uploaded', 'Derniers envois'],
  sortName: ['Name', 'Nom'],
  sortDistance: ['Distance', 'Distance'],
  sortAscent: ['Ascent', 'Dénivelé +'],
  routeIdle: ['Choose a GPX file…', 'Choisir un fichier GPX…'],
  routeWritingMsg: ['Writing to the watch…', 'Écriture sur la montre…'],
  sendRouteConfirmTitle: ['Send a route', 'Envoyer un itinéraire'],
  sendRouteConfirmMsgKeep: [
    `The route is added to those on the watch. If it is there already, it is replaced. ${makesRoom[0]} ${bySuuntoLink[0]}`,
    `L’itinéraire s’ajoute à ceux de la montre. S’il y est déjà, il est remplacé. ${makesRoom[1]} ${bySuuntoLink[1]}`,
  ],
  sendRouteConfirmMsgApart: [
    `The route is added to those on the watch. ${makesRoom[0]} ${bySuuntoLink[0]}`,
    `L’itinéraire s’ajoute à ceux de la montre. ${makesRoom[1]} ${bySuuntoLink[1]}`,
  ],
  sendRouteConfirmBtn: ['Send', 'Envoyer'],
  routeSendSection: ['Import a route', 'Importer un itinéraire'],
  routePlannerTitle: ['Plan a route', 'Planifier un itinéraire'],
  routeWatchNote: bySuuntoLink,
  routePlannerIntro: [
    'Export a route as GPX from the Suunto app, or draw one with a planner such as these, and import it here:',
    'Exportez un itinéraire en GPX depuis l’app Suunto, ou tracez-en un avec un planificateur comme ceux-ci, puis importez-le ici :',
  ],
  routePlannerOnline: ['(online)', '(en ligne)'],
  routePlannerOfflineWinMac: ['(offline, Win/Mac)', '(hors ligne, Win/Mac)'],
  routePlannerOfflineAll: ['(offline, Linux/Win/Mac)', '(hors ligne, Linux/Win/Mac)'],
  routeOnWatchSection: ['On the watch', 'Sur la montre'],
  routeOnWatchReading: ['Reading routes off the watch…', 'Lecture des itinéraires de la montre…'],
  routeOnWatchEmpty: ['No routes on the watch.', 'Aucun itinéraire sur la montre.'],
  routeOnWatchError: (message: string) => [
    `Couldn't read routes: ${message}`,
    `Impossible de lire les itinéraires : ${message}`,
  ],
  routeItemRemoveBtn: ['Remove', 'Retirer'],
  routeRemoveTitle: ['Remove from the watch', 'Retirer de la montre'],
  routeRemoveConfirm: (name: string) => [
    `Remove “${name}” from the watch? The other routes and the POIs stay.`,
    `Retirer « ${name} » de la montre ? Les autres itinéraires et les POI restent.`,
  ],
  routeRemoved: (name: string) => [`“${name}” removed from the watch.`, `« ${name} » retiré de la montre.`],
  routeRemoveLegacy: [
    'A route can’t be taken off an Ambit or Ambit 2 from here.',
    'Les itinéraires d’une Ambit ou Ambit 2 ne peuvent pas être retirés ici.',
  ],
  routeRemoveNotFound: (name: string) => [
    `“${name}” is no longer on the watch. Read the list again.`,
    `« ${name} » n’est plus sur la montre. Relisez la liste.`,
  ],
  routeRemoveReadFailed: (message: string) => [
    `Couldn't read the routes on the watch, nothing was written: ${message}`,
    `Impossible de lire les itinéraires de la montre, rien n’a été écrit : ${message}`,
  ],
  routeUploadBtn: ['Send to watch', 'Envoyer à la montre'],
  routePinsCount: (count: number) => {
    if (!count) {
      return [
        'No crossing or out-and-back: no direction pins needed.',
        'Aucun croisement ni aller-retour : pas de repère de direction nécessaire.',
      ];
    }
    const [english, french] = countedBoth(count, 'direction pin', 'repère de direction|repères de direction');
    return [
      `${english} (“Left 1.2”) where you have to choose a direction. Follow the route from its start: the watch announces pins in order.`,
      `${french} (« Left 1.2 ») là où il faut choisir son chemin. Suivez l’itinéraire depuis le départ : la montre annonce les repères dans l’ordre.`,
    ];
  },
  routeDiscardBtn: ['Close', 'Fermer'],
});
