import { defineTexts } from '../../base/defineTexts.ts';

export const activityTexts = defineTexts({
  loading: ['Loading track…', 'Chargement du parcours…'],
  readError: ['Cannot read GPX file\n', 'Impossible de lire le fichier GPX\n'],
  settings: ['Settings', 'Paramètres'],
  savedMsg: (name: string) => [
    `File saved to Downloads:\n${name}`,
    `Fichier copié dans Téléchargements :\n${name}`,
  ],
  saveError: ['Cannot save file\n', "Impossible d'enregistrer\n"],
  shareError: ['Cannot share file\n', 'Impossible de partager le fichier\n'],
  offlineMapTitle: ['Offline map', 'Carte hors-ligne'],
  offlineMapDone: (count: number) => [
    `${count} tile(s) downloaded - this area is now available offline.`,
    `${count} tuile(s) téléchargée(s) - cette zone est maintenant disponible hors-ligne.`,
  ],
  offlineMapPartial: (done: number, total: number) => [
    `${done}/${total} tiles downloaded - some failed (check your connection and try again).`,
    `${done}/${total} tuiles téléchargées - certaines ont échoué (vérifiez la connexion et réessayez).`,
  ],
  uploadStrava: ['Upload to Strava', 'Upload Strava'],
  noTrack: ['No GPS track', 'Sans trace GPS'],
  replayTime: ['Replay (time)', 'Replay (temps)'],
  replayDist: ['Replay (distance)', 'Replay (distance)'],
  stravaNotConnected: ['Connect Strava first in Settings.', "Connectez d'abord Strava dans les Paramètres."],
  viewOnStrava: ['View on Strava', 'Voir sur Strava'],
  stravaSuccess: ['Activity uploaded to Strava!', 'Activité uploadée sur Strava !'],
  gearSetForActivity: ['Gear used', 'Matériel utilisé'],
});
