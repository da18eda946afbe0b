import { defineTexts } from './defineTexts.ts';

export const routesTexts = defineTexts({
  sortUploaded: ['Sort uploaded', 'Sort uploaded'],
  sortName: ['Sort name', 'Sort name'],
  sortDistance: ['Sort distance', 'Sort distance'],
  sortAscent: ['Sort ascent', 'Sort ascent'],
  routeIdle: ['Upload GPX…', 'Upload GPX…'],
  routeWritingMsg: ['Writing to the watch…', 'Writing to the watch…'],
  sendRouteConfirmTitle: ['Send a route', 'Send a route'],
  sendRouteConfirmMsgKeep: [
    "The route is added to the ones already on the watch; your routes and POIs are kept. A route with the same name is replaced. A SuuntoLink sync may still replace routes it doesn't know.",
    "The route is added to the ones already on the watch; your routes and POIs are kept. A route with the same name is replaced. A SuuntoLink sync may still replace routes it doesn't know.",
  ],
  sendRouteConfirmBtn: ['Send', 'Send'],
  routeSendSection: ['Import a route', 'Import a route'],
  routePlannerTitle: ['Plan a route', 'Plan a route'],
  routeWatchNote: [
    'Routes that are sent to the watch will be erased by SuuntoLink and not pushed to the Suunto app.',
    'Routes that are sent to the watch will be erased by SuuntoLink and not pushed to the Suunto app.',
  ],
  routePlannerIntro: [
    'You can export your routes from Suunto App to gpx and import them here, or you can use any of these or others:',
    'You can export your routes from Suunto App to gpx and import them here, or you can use any of these or others:',
  ],
  routePlannerOnline: ['(online)', '(online)'],
  routePlannerOfflineWinMac: ['(offline, Win/Mac)', '(offline, Win/Mac)'],
  routePlannerOfflineAll: ['(offline, Linux/Win/Mac)', '(offline, Linux/Win/Mac)'],
  routeOnWatchSection: ['On the watch', 'On the watch'],
  routeOnWatchReading: ['Reading routes off the watch...', 'Reading routes off the watch...'],
  routeOnWatchEmpty: ['Nothing to sync.', 'Nothing to sync.'],
  routeOnWatchError: (message: string) => [
    `Couldn't read routes: ${message}`,
    `Impossible de lire les routes : ${message}`,
  ],
  routeItemRemoveBtn: ['Route item remove btn', 'Route item remove btn'],
  routeRemoveTitle: ['Remove from the watch', 'Remove from the watch'],
  routeRemoveConfirm: (name: string) => [
    `Remove “${name}” from the watch? The other routes and the POIs stay.`,
    `Retirer « ${name} » de la montre ? Les autres routes et les POI restent.`,
  ],
  routeRemoved: (name: string) => [`“${name}” removed from the watch.`, `« ${name} » retirée de la montre.`],
  routeRemoveLegacy: ['Route remove legacy', 'Route remove legacy'],
  routeRemoveNotFound: (name: string) => [
    `“${name}” is no longer on the watch. Read the list again.`,
    `« ${name} » n’est plus sur la montre. Relisez la liste.`,
  ],
  routeRemoveReadFailed: (message: string) => [
    `Couldn't read the routes on the watch, nothing was written: ${message}`,
    `Impossible de lire les routes de la montre, rien n’a été écrit : ${message}`,
  ],
  routeUploadBtn: ['Route upload btn', 'Route upload btn'],
  routePinsCount: (count: number) =>
    count > 0
      ? [
          `${count} direction pins ("Left 1.2") where the route meets itself. The watch announces them in order, so follow the route from its start.`,
          `${count} repères de direction (« Left 1.2 ») là où la route se recoupe. La montre les annonce dans l'ordre : suivez la route depuis le départ.`,
        ]
      : [
          'No crossing or out-and-back: no direction pins needed.',
          'Aucun croisement ni aller-retour : pas de repère de direction nécessaire.',
        ],
  routePinsNone: (note?: string | null) => [
    note ? `Goes without direction pins (${note}).` : 'Goes without direction pins.',
    note ? `Partira sans repères de direction (${note}).` : 'Partira sans repères de direction.',
  ],
  routeDiscardBtn: ['Discard', 'Discard'],
});
