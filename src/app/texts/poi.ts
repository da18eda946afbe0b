import { type Both, defineTexts } from '../../base/defineTexts.ts';
import { countedBoth } from '../../base/plurals.ts';

/** Entries whose name is too long for the watch are removed together with the POI. */
function clearedEntries(count: number): Both<string> {
  if (count <= 0) return ['', ''];
  const [english, french] = countedBoth(
    count,
    'empty entry (a name too long for the watch) was|empty entries (a name too long for the watch) were',
    'entrée vide (un nom trop long pour la montre) a aussi été retirée|entrées vides (un nom trop long pour la montre) ont aussi été retirées',
  );
  return [` ${english} removed too.`, ` ${french}.`];
}

export const poiTexts = defineTexts({
  poiWatchNote: [
    'SuuntoLink passes the POIs of your watch on to the Suunto app.',
    'SuuntoLink transmet les POI de votre montre à l’app Suunto.',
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
  poiInvalid: ['Please check', 'À vérifier'],
  poiNameRequired: ['Enter a name for the POI.', 'Saisissez un nom pour le POI.'],
  poiCoordsInvalid: [
    'Latitude goes from -90 to 90, longitude from -180 to 180.',
    'La latitude va de -90 à 90, la longitude de -180 à 180.',
  ],
  poiImportBtn: ['Import from GPX', 'Importer depuis un GPX'],
  poiOnWatchSection: ['On the watch', 'Sur la montre'],
  poiOnWatchReading: ['Reading POIs off the watch…', 'Lecture des POI de la montre…'],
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
  poiRemoved: (name: string, left: number, cleared: number) => {
    const [english, french] = countedBoth(left, 'POI', 'POI|POI');
    return [
      `“${name}” removed. ${english} left on the watch.${clearedEntries(cleared)[0]}`,
      `« ${name} » retiré. Il reste ${french} sur la montre.${clearedEntries(cleared)[1]}`,
    ];
  },
  poiRemoveNotFound: (name: string) => [
    `“${name}” is no longer on the watch. Read the list again.`,
    `« ${name} » n’est plus sur la montre. Relisez la liste.`,
  ],
  poiRemoveChanged: [
    'The POIs on the watch changed meanwhile. Nothing was written, try again.',
    'Les POI de la montre ont changé entre-temps. Rien n’a été écrit, réessayez.',
  ],
  poiRemoveFailedRestored: (message: string) => [
    `Removing failed (${message}). The POIs were put back as they were.`,
    `Le retrait a échoué (${message}). Les POI ont été remis comme avant.`,
  ],
  poiRemoveLegacy: [
    'A POI can’t be taken off an Ambit or Ambit 2 from here.',
    'Les POI d’une Ambit ou Ambit 2 ne peuvent pas être retirés ici.',
  ],
  poiItemAddBtn: ['Add', 'Ajouter'],
});
