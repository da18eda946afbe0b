import { defineTexts } from '../../base/defineTexts.ts';

export const routesTexts = defineTexts({
  sortUploaded: ['Last uploaded', 'Derniers envois'],
  sortName: ['Name', 'Nom'],
  sortDistance: ['Distance', 'Distance'],
  sortAscent: ['Ascent', 'Dénivelé'],
  routeIdle: ['Upload GPX…', 'Charger un GPX…'],
  routeWritingMsg: ['Writing to the watch…', 'Écriture sur la montre…'],
  sendRouteConfirmTitle: ['Send a route', 'Envoyer une route'],
  sendRouteConfirmMsgKeep: [
    "The route is added to the ones already on the watch; your routes and POIs are kept. A route with the same name is replaced. A SuuntoLink sync may still replace routes it doesn't know.",
    'La route s’ajoute à celles déjà sur la montre ; vos routes et vos POI sont conservés. Une route du même nom est remplacée. Une synchronisation SuuntoLink peut encore remplacer les routes qu’il ne connaît pas.',
  ],
  sendRouteConfirmMsgApart: [
    "The route is added to the ones already on the watch; your routes and POIs are kept. A SuuntoLink sync may still replace routes it doesn't know.",
    'La route s’ajoute à celles déjà sur la montre ; vos routes et vos POI sont conservés. Une synchronisation SuuntoLink peut encore remplacer les routes qu’il ne connaît pas.',
  ],
  sendRouteConfirmBtn: ['Send', 'Envoyer'],
  routeSendSection: ['Import a route', 'Importer une route'],
  routePlannerTitle: ['Plan a route', 'Planifier une route'],
  routeWatchNote: [
    'Routes that are sent to the watch will be erased by SuuntoLink and not pushed to the Suunto app.',
    'Les routes envoyées à la montre seront effacées par SuuntoLink et ne seront pas transmises à l’app Suunto.',
  ],
  routePlannerIntro: [
    'You can export your routes from Suunto App to gpx and import them here, or you can use any of these or others:',
    'Vous pouvez exporter vos routes de l’app Suunto en gpx et les importer ici, ou utiliser l’un de ces outils ou d’autres :',
  ],
  routePlannerOnline: ['(online)', '(en ligne)'],
  routePlannerOfflineWinMac: ['(offline, Win/Mac)', '(hors-ligne, Win/Mac)'],
  routePlannerOfflineAll: ['(offline, Linux/Win/Mac)', '(hors-ligne, Linux/Win/Mac)'],
  routeOnWatchSection: ['On the watch', 'Sur la montre'],
  routeOnWatchReading: ['Reading routes off the watch...', 'Lecture des routes de la montre…'],
  routeOnWatchEmpty: ['No routes on the watch.', 'Aucune route sur la montre.'],
  routeOnWatchError: (message: string) => [
    `Couldn't read routes: ${message}`,
    `Impossible de lire les routes : ${message}`,
  ],
  routeItemRemoveBtn: ['Remove', 'Retirer'],
  routeRemoveTitle: ['Remove from the watch', 'Retirer de la montre'],
  routeRemoveConfirm: (name: string) => [
    `Remove “${name}” from the watch? The other routes and the POIs stay.`,
    `Retirer « ${name} » de la montre ? Les autres routes et les POI restent.`,
  ],
  routeRemoved: (name: string) => [`“${name}” removed from the watch.`, `« ${name} » retirée de la montre.`],
  routeRemoveLegacy: [
    'Removing a route is not available on the Ambit1 and Ambit2 yet.',
    'Le retrait d’une route n’est pas encore disponible sur les Ambit1 et Ambit2.',
  ],
  routeRemoveNotFound: (name: string) => [
    `“${name}” is no longer on the watch. Read the list again.`,
    `« ${name} » n’est plus sur la montre. Relisez la liste.`,
  ],
  routeRemoveReadFailed: (message: string) => [
    `Couldn't read the routes on the watch, nothing was written: ${message}`,
    `Impossible de lire les routes de la montre, rien n’a été écrit : ${message}`,
  ],
  routeUploadBtn: ['Upload to watch', 'Envoyer à la montre'],
  routePinsCount: (count: number) =>
    count > 0
      ? [
          `${count} direction pins ("Left 1.2") where the route meets itself. The watch announces them in order, so follow the route from its start.`,
          `${count} repères de direction (« Left 1.2 ») là où la route se recoupe. La montre les annonce dans l’ordre : suivez la route depuis le départ.`,
        ]
      : [
          'No crossing or out-and-back: no direction pins needed.',
          'Aucun croisement ni aller-retour : pas de repère de direction nécessaire.',
        ],
  routePinsNone: (note?: string | null) => [
    note ? `Goes without direction pins (${note}).` : 'Goes without direction pins.',
    note ? `Partira sans repères de direction (${note}).` : 'Partira sans repères de direction.',
  ],
  routeDiscardBtn: ['Discard', 'Abandonner'],
});
