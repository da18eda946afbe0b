import { defineTexts } from '../../base/defineTexts.ts';

export const activityTexts = defineTexts({
  loading: ['Loading track…', 'Chargement de la trace…'],
  readError: ['Cannot read GPX file\n', 'Impossible de lire le fichier GPX\n'],
  settings: ['Settings', 'Paramètres'],
  savedMsg: (name: string) => [
    `File saved to Downloads:\n${name}`,
    `Fichier copié dans Téléchargements :\n${name}`,
  ],
  saveError: ['Cannot save file\n', 'Impossible d’enregistrer\n'],
  shareError: ['Cannot share file\n', 'Impossible de partager le fichier\n'],
  offlineMapTitle: ['Offline map', 'Carte hors ligne'],
  offlineMapDone: ['This area is now available offline.', 'Cette zone est maintenant disponible hors ligne.'],
  offlineMapPartial: (percent: number) => [
    `Only ${percent}% of the map could be downloaded. Check your connection and try again.`,
    `Seuls ${percent} % de la carte ont pu être téléchargés. Vérifiez la connexion et réessayez.`,
  ],
  uploadStrava: ['Upload to Strava', 'Envoyer à Strava'],
  uploadRunalyze: ['Upload to Runalyze', 'Envoyer à Runalyze'],
  noTrack: ['No GPS track', 'Sans trace GPS'],
  replayTime: ['Replay (time)', 'Relecture (temps)'],
  replayDist: ['Replay (distance)', 'Relecture (distance)'],
  stravaNotConnected: ['Connect Strava first in Settings.', 'Connectez d’abord Strava dans Paramètres.'],
  viewOnStrava: ['View on Strava', 'Voir sur Strava'],
  stravaSuccess: ['Activity uploaded to Strava!', 'Activité envoyée à Strava !'],
  gearSetForActivity: ['Gear used', 'Matériel utilisé'],
});
