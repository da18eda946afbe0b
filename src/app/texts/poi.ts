import { type Both, defineTexts, s } from './defineTexts.ts';

/** Entries whose name is too long for the watch go along with the removed POI. */
function clearedEntries(count: number): Both<string> {
  if (count <= 0) return ['', ''];
  if (count === 1)
    return [
      ' An empty entry (a name too long for the watch) was removed too.',
      ' Une entrée vide (un nom trop long pour la montre) a aussi été retirée.',
    ];
  return [
    ` ${count} empty entries (a name too long for the watch) were removed too.`,
    ` ${count} entrées vides (un nom trop long pour la montre) ont aussi été retirées.`,
  ];
}

export const poiTexts = defineTexts({
  poiWatchNote: [
    'POIs that are sent to the watch will be pushed to the Suunto app by SuuntoLink.',
    'POIs that are sent to the watch will be pushed to the Suunto app by SuuntoLink.',
  ],
  poiInfoTitle: ['Points of interest', 'Points of interest'],
  poiImportSection: ['Import from GPX', 'Import from GPX'],
  poiImportDesc: [
    'Choose a GPX file: every <wpt> in it is sent as a POI, preserving any already on the watch.',
    'Choose a GPX file: every <wpt> in it is sent as a POI, preserving any already on the watch.',
  ],
  poiSection: ['Add POI', 'Add POI'],
  poiNamePlaceholder: ['e.g. Summit', 'e.g. Summit'],
  poiLat: ['Longitude', 'Longitude'],
  poiType: ['Type', 'Type'],
  poiLon: ['Poi lon', 'Poi lon'],
  poiAddBtn: ['Send to watch', 'Send to watch'],
  poiInvalid: ['Enter a name for the POI.', 'Enter a name for the POI.'],
  poiNameRequired: ['Poi name required', 'Poi name required'],
  poiCoordsInvalid: [
    'Invalid latitude/longitude (latitude -90 to 90, longitude -180 to 180).',
    'Invalid latitude/longitude (latitude -90 to 90, longitude -180 to 180).',
  ],
  poiImportBtn: ['Import from GPX', 'Import from GPX'],
  poiOnWatchSection: ['On the watch', 'On the watch'],
  poiOnWatchReading: ['Reading POIs off the watch...', 'Reading POIs off the watch...'],
  poiOnWatchEmpty: ['Nothing to sync.', 'Nothing to sync.'],
  poiOnWatchError: (message: string) => [
    `Couldn't read POIs: ${message}`,
    `Impossible de lire les POI : ${message}`,
  ],
  poiOnWatchStale: [
    'The list below is the last one read from the watch, not what it holds now.',
    'The list below is the last one read from the watch, not what it holds now.',
  ],
  poiItemRemoveBtn: ['Poi item remove btn', 'Poi item remove btn'],
  poiRemoveTitle: ['Remove from the watch', 'Remove from the watch'],
  poiRemoveConfirm: (name: string) => [
    `Remove “${name}” from the watch? dravik saves a copy of the POIs first.`,
    `Retirer « ${name} » de la montre ? dravik garde d’abord une copie des POI.`,
  ],
  poiRemoved: (name: string, left: number, cleared: number) => [
    `“${name}” removed. ${left} POI${s(left)} left on the watch.${clearedEntries(cleared)[0]}`,
    `« ${name} » retiré. Il reste ${left} POI sur la montre.${clearedEntries(cleared)[1]}`,
  ],
  poiRemoveNotFound: (name: string) => [
    `“${name}” is no longer on the watch. Read the list again.`,
    `« ${name} » n’est plus sur la montre. Relisez la liste.`,
  ],
  poiRemoveChanged: ['Poi remove changed', 'Poi remove changed'],
  poiRemoveFailed: (path: string) => [
    `Removing failed and the POIs could not be put back. A copy is saved in ${path}.`,
    `Le retrait a échoué et les POI n’ont pas pu être remis. Une copie est enregistrée dans ${path}.`,
  ],
  poiRemoveFailedRestored: (message: string) => [
    `Removing failed (${message}). The POIs were put back as they were.`,
    `Le retrait a échoué (${message}). Les POI ont été remis comme avant.`,
  ],
  poiRemoveLegacy: ['Poi remove legacy', 'Poi remove legacy'],
  poiItemAddBtn: ['Poi item add btn', 'Poi item add btn'],
  poiCoords: (latitude: number, longitude: number) => [
    `${latitude.toFixed(5)}, ${longitude.toFixed(5)}`,
    `${latitude.toFixed(5)}, ${longitude.toFixed(5)}`,
  ],
});
