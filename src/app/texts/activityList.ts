import { defineTexts } from '../../base/defineTexts.ts';

export const activityListTexts = defineTexts({
  colSortAsc: ['Sort ascending', 'Tri croissant'],
  colSortDesc: ['Sort descending', 'Tri décroissant'],
  colShow: ['Show', 'Afficher'],
  colRemove: ['Remove column', 'Retirer la colonne'],
  viewMap: ['Map', 'Carte'],
  viewList: ['List', 'Liste'],
  all: ['All', 'Tout'],
  loadError: ['The activities could not be read', 'Les activités n’ont pas pu être lues'],
  deleteTitle: ['Delete', 'Supprimer'],
  deleteMsg: (date: string) => [
    `Delete the activity from ${date}?\n\nA later sync won’t bring it back.`,
    `Supprimer l’activité du ${date} ?\n\nElle ne reviendra pas avec une prochaine synchronisation.`,
  ],
  noActivities: ['No activities yet', 'Aucune activité pour l’instant'],
  connectHint: [
    'Import a file, or connect a device on Home.',
    'Importez un fichier, ou connectez un appareil sur l’accueil.',
  ],
  loadingActivities: ['Loading activities…', 'Chargement des activités…'],
  addColumn: ['Add column', 'Ajouter une colonne'],
  noFilter: ['No activities of this sport', 'Aucune activité de ce sport'],
  deleteHint: ['Long press on an activity to delete it', 'Appui long sur une activité pour la supprimer'],
  viewBtn: ['View', 'Voir'],
  unknownDate: ['Unknown date', 'Date inconnue'],
  trackPreviewNoData: ['No GPS data', 'Pas de données GPS'],
});
