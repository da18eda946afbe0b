import { defineTexts } from '../../base/defineTexts.ts';

export const activityListTexts = defineTexts({
  colSortAsc: ['Sort ascending', 'Tri croissant'],
  colSortDesc: ['Sort descending', 'Tri décroissant'],
  colShow: ['Show', 'Afficher'],
  colRemove: ['Remove column', 'Retirer la colonne'],
  viewMap: ['Map', 'Carte'],
  viewList: ['List', 'Liste'],
  all: ['All', 'Tout'],
  loadError: ['Load error', 'Erreur de chargement'],
  deleteTitle: ['Delete', 'Supprimer'],
  deleteMsg: (date: string) => [
    `Delete activity from ${date}?\n\nIt won't be re-imported on next sync.`,
    `Supprimer l'activité du ${date} ?\n\nElle ne sera pas rechargée lors des prochaines synchronisations.`,
  ],
  noActivities: ['Nothing to sync.', 'Rien à synchroniser.'],
  connectHint: ['Connect the watch and start a sync', 'Connectez la montre et lancez une synchronisation'],
  loadingActivities: ['Loading activities…', 'Chargement des activités…'],
  noFilter: ['No activities for this filter', 'Aucune activité pour ce filtre'],
  deleteHint: ['Long press on an activity to delete it', 'Appui long sur une activité pour la supprimer'],
  viewBtn: ['View', 'Voir'],
  unknownDate: ['Unknown date', 'Date inconnue'],
  trackPreviewNoData: ['No GPS data', 'Pas de données GPS'],
});
