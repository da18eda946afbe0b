import { defineTexts } from '../../base/defineTexts.ts';

export const navigatorTexts = defineTexts({
  logListTitle: ['Activities', 'Activités'],
  mapFallback: ['Track', 'Parcours'],
  oauthMissingCode: [
    'Strava did not confirm the sign-in. Please try again.',
    'Strava n’a pas confirmé la connexion. Veuillez réessayer.',
  ],
  stravaConnected: [
    'Connected! You can now export activities to Strava.',
    'Connexion réussie ! Vous pouvez maintenant exporter vers Strava.',
  ],
  routeScreenTitle: ['Routes', 'Routes'],
  poiScreenTitle: ['POI', 'POI'],
  sportModesScreenTitle: ['Sport Modes', 'Modes sport'],
  garminRouteScreenTitle: ['Garmin routes', 'Routes Garmin'],
  garminPoiScreenTitle: ['Garmin POI', 'POI Garmin'],
  backupScreenTitle: ['Backup', 'Sauvegarde'],
  totalsScreenTitle: ['Totals', 'Totaux'],
  calendarScreenTitle: ['Calendar', 'Calendrier'],
  smartSensorScreenTitle: ['Smart Sensor', 'Smart Sensor'],
  appZoneScreenTitle: ['App Zone', 'App Zone'],
  intervalsScreenTitle: ['Intervals', 'Intervalles'],
});
