import { defineTexts } from '../../base/defineTexts.ts';

export const navigatorTexts = defineTexts({
  logListTitle: ['Activities', 'Activités'],
  mapFallback: ['Track', 'Parcours'],
  oauthMissingCode: ['OAuth code missing in callback', 'Code OAuth manquant dans le callback'],
  stravaConnected: [
    'Connected! You can now export activities to Strava.',
    'Connexion réussie ! Vous pouvez maintenant exporter vers Strava.',
  ],
  routeScreenTitle: ['Routes', 'Routes'],
  poiScreenTitle: ['POI', 'POI'],
  sportModesScreenTitle: ['Sport Modes', 'Modes sport'],
  garminRouteScreenTitle: ['Garmin routes', 'Routes Garmin'],
  garminPoiScreenTitle: ['Garmin POI', 'POI Garmin'],
  backupScreenTitle: ['Backup', 'Backup'],
  totalsScreenTitle: ['Totals', 'Totaux'],
  calendarScreenTitle: ['Calendar', 'Calendrier'],
  smartSensorScreenTitle: ['Smart Sensor', 'Smart Sensor'],
  appZoneScreenTitle: ['App Zone', 'App Zone'],
  intervalsScreenTitle: ['Intervals', 'Intervalles'],
});
