import { defineTexts } from '../../base/defineTexts.ts';

export const sharedTexts = defineTexts({
  error: ['Error', 'Erreur'],
  unknownError: ['Unknown error', 'Erreur inconnue'],
  cancel: ['Cancel', 'Annuler'],
  close: ['Close', 'Fermer'],
  delete: ['Delete', 'Supprimer'],
  connecting: ['Connecting to watch…', 'Connexion à la montre…'],
  watchInUse: ['Another job is using the watch…', 'Une autre tâche utilise la montre…'],
  firmwareDesc: [
    'See whether there is newer firmware for your watch, and install it by cable.',
    'Voyez s’il existe un firmware plus récent pour votre montre, et installez-le par câble.',
  ],
  settingsTitle: ['Settings', 'Paramètres'],
  experimentalWorkoutCalendar: ['Training Program', 'Programme d’entraînement'],
  gearScreenTitle: ['Gear', 'Matériel'],
  experimentalSmartSensor: ['Smart Sensor', 'Smart Sensor'],
  sortBy: ['Sort:', 'Trier :'],
  savedOk: ['Saved', 'Enregistré'],
  stravaError: ['Strava Error', 'Erreur Strava'],
  saveBtn: ['Save', 'Enregistrer'],
  poiItemExportBtn: ['Export', 'Exporter'],
  routeStats: (distance: string, points: string, ascentM: string, descentM: string) => [
    `${distance} · ${points}\u00a0points · ascent\u00a0${ascentM}\u00a0m · descent\u00a0${descentM}\u00a0m`,
    `${distance} · ${points}\u00a0points · D+\u00a0${ascentM}\u00a0m · D−\u00a0${descentM}\u00a0m`,
  ],
  routeItemExportBtn: ['Export', 'Exporter'],
  workoutCalendarSyncing: ['Syncing...', 'Synchronisation…'],
});
