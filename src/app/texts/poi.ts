import { type Both, defineTexts, s } from '../../base/defineTexts.ts';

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
    'Les POI envoyés à la montre seront transmis à l’app Suunto par SuuntoLink.',
  ],
  poiInfoTitle: ['Points of interest', 'Points d’intérêt'],
  poiImportSection: ['Import from GPX', 'Importer depuis un GPX'],
  poiImportDesc: [
    'Choose a GPX file, then add the POIs that you want. Those on the watch stay.',
    'Choisissez un fichier GPX, puis ajoutez les POI voulus. Ceux de la montre restent.',
  ],
  poiSection: ['Add POI', 'Ajouter un POI'],
  poiNamePlaceholder: ['e.g. Summit', 'ex. Sommet'],
  poiLat: ['Latitude', 'Latitude'],
  poiType: ['Type', 'Type'],
  poiLon: ['Longitude', 'Longitude'],
  poiAddBtn: ['Send to watch', 'Envoyer à la montre'],
  poiInvalid: ['Invalid input', 'Saisie invalide'],
  poiNameRequired: ['Enter a name for the POI.', 'Saisissez un nom pour le POI.'],
  poiCoordsInvalid: [
    'Invalid latitude/longitude (latitude -90 to 90, longitude -180 to 180).',
    'Latitude/longitude invalide (latitude de -90 à 90, longitude de -180 à 180).',
  ],
  poiImportBtn: ['Import from GPX', 'Importer depuis un GPX'],
  poiOnWatchSection: ['On the watch', 'Sur la montre'],
  poiOnWatchReading: ['Reading POIs off the watch...', 'Lecture des POI de la montre…'],
  poiOnWatchEmpty: ['No POIs on the watch.', 'Aucun POI sur la montre.'],
  poiOnWatchError: (message: string) => [
    `Couldn't read POIs: ${message}`,
    `Impossible de lire les POI : ${message}`,
  ],
  poiOnWatchStale: [
    'The list below is the last one read from the watch, not what it holds now.',
    'La liste ci-dessous est la dernière lue sur la montre, pas ce qu’elle contient maintenant.',
  ],
  poiItemRemoveBtn: ['Remove', 'Retirer'],
  poiRemoveTitle: ['Remove from the watch', 'Retirer de la montre'],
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
  poiRemoveChanged: [
    'The POIs on the watch changed meanwhile. Nothing was written, try again.',
    'Les POI de la montre ont changé entre-temps. Rien n’a été écrit, réessayez.',
  ],
  poiRemoveFailed: (path: string) => [
    `Removing failed and the POIs could not be put back. A copy is saved in ${path}.`,
    `Le retrait a échoué et les POI n’ont pas pu être remis. Une copie est enregistrée dans ${path}.`,
  ],
  poiRemoveFailedRestored: (message: string) => [
    `Removing failed (${message}). The POIs were put back as they were.`,
    `Le retrait a échoué (${message}). Les POI ont été remis comme avant.`,
  ],
  poiRemoveLegacy: [
    'Removing a POI is not available on the Ambit1 and Ambit2 yet.',
    'Le retrait d’un POI n’est pas encore disponible sur les Ambit1 et Ambit2.',
  ],
  poiItemAddBtn: ['Add', 'Ajouter'],
});
