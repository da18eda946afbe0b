import { defineTexts } from '../../base/defineTexts.ts';

export const navigatorTexts = defineTexts({
  logListTitle: ['Activities', 'Activités'],
  mapFallback: ['Track', 'Trace'],
  oauthMissingCode: [
    'Strava did not confirm the sign-in. Please try again.',
    'Strava n’a pas confirmé la connexion. Veuillez réessayer.',
  ],
  stravaConnected: [
    'Connected! You can now export activities to Strava.',
    'Connexion réussie ! Vous pouvez maintenant exporter vers Strava.',
  ],
  routeScreenTitle: ['Routes', 'Itinéraires'],
  poiScreenTitle: ['POIs', 'POI'],
  sportModesScreenTitle: ['Sport Modes', 'Modes sport'],
  garminRouteScreenTitle: ['Garmin routes', 'Itinéraires Garmin'],
  garminPoiScreenTitle: ['Garmin POIs', 'POI Garmin'],
  backupScreenTitle: ['Backup & restore', 'Sauvegarde et restauration'],
  totalsScreenTitle: ['Totals', 'Totaux'],
  calendarScreenTitle: ['Calendar', 'Calendrier'],
  smartSensorScreenTitle: ['Smart Sensor', 'Smart Sensor'],
  appZoneScreenTitle: ['Suunto Apps', 'Suunto Apps'],
  intervalsScreenTitle: ['Interval timer', 'Minuteur d’intervalles'],
});
