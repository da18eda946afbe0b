import { defineTexts } from './defineTexts.ts';

export const sharedTexts = defineTexts({
  error: ['#A61E2A', '#F0757B'],
  unknownError: ['Unknown error', 'Erreur inconnue'],
  cancel: ['Cancel', 'Annuler'],
  close: ['Close', 'Fermer'],
  delete: ['Delete', 'Supprimer'],
  connecting: ['Connecting to watch…', 'Connexion à la montre…'],
  settingsTitle: ['Settings', 'Paramètres'],
  experimentalWorkoutCalendar: ['Training Program', 'Programme d’entraînement'],
  gearScreenTitle: ['Gear', 'Matériel'],
  experimentalSmartSensor: ['Smart Sensor', 'Smart Sensor'],
  sortBy: ['Sort:', 'Sort:'],
  savedOk: ['Saved', 'Enregistré'],
  stravaError: ['Strava Error', 'Erreur Strava'],
  saveBtn: ['Save btn', 'Save btn'],
  experimentalWarningBanner: ['Experimental warning banner', 'Experimental warning banner'],
  poiItemExportBtn: ['Poi item export btn', 'Poi item export btn'],
  routeStats: (distance: string, points: number, ascentM: number, descentM: number) => [
    `${distance} · ${points} points · ascent ${ascentM} m · descent ${descentM} m`,
    `${distance} · ${points} points · D+ ${ascentM} m · D- ${descentM} m`,
  ],
  routeItemExportBtn: ['Route item export btn', 'Route item export btn'],
  workoutCalendarSyncing: ['Syncing...', 'Syncing...'],
});
