import { defineTexts } from './defineTexts.ts';

export const activityListTexts = defineTexts({
  colSortAsc: ['Sort ascending', 'Sort ascending'],
  colSortDesc: ['Sort descending', 'Sort descending'],
  colShow: ['Show', 'Show'],
  colRemove: ['Remove column', 'Remove column'],
  viewMap: ['Map', 'Map'],
  viewList: ['List', 'List'],
  all: ['All', 'All'],
  loadError: ['Load error', 'Load error'],
  deleteTitle: ['Delete', 'Delete'],
  deleteMsg: (date: string) => [
    `Delete activity from ${date}?\n\nIt won't be re-imported on next sync.`,
    `Supprimer l'activité du ${date} ?\n\nElle ne sera pas rechargée lors des prochaines synchronisations.`,
  ],
  noActivities: ['Nothing to sync.', 'Nothing to sync.'],
  connectHint: ['Connect the watch and start a sync', 'Connect the watch and start a sync'],
  loadingActivities: ['Loading activities…', 'Loading activities…'],
  noFilter: ['No activities for this filter', 'No activities for this filter'],
  deleteHint: ['Long press on an activity to delete it', 'Long press on an activity to delete it'],
  viewBtn: ['View', 'View'],
  unknownDate: [
    "It won't be re-imported on next sync.",
    'Elle ne sera pas rechargée lors des prochaines synchronisations.',
  ],
  trackPreviewNoData: ['No GPS data', 'No GPS data'],
});
