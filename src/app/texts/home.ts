import { defineTexts } from '../../base/defineTexts.ts';
import { countedBoth } from '../../base/plurals.ts';

export const homeTexts = defineTexts({
  synced: ['SYNCED', 'SYNCHRONISÉ'],
  retry: ['RETRY', 'RÉESSAYER'],
  conn: ['CONNECTING…', 'CONNEXION…'],
  read: ['READING…', 'LECTURE…'],
  save: ['SAVING…', 'ENREGISTREMENT…'],
  idle: ['Ready to sync', 'Prêt à synchroniser'],
  fetching: ['Reading activities…', 'Lecture des activités…'],
  writing: ['Saving…', 'Enregistrement…'],
  done: (count: number) =>
    count === 0
      ? ['No new activities', 'Aucune nouvelle activité']
      : countedBoth(count, 'new activity|new activities', 'nouvelle activité|nouvelles activités'),
  homeNavHome: ['Home', 'Accueil'],
  homeConnVia: (transport: string) => [`via ${transport}`, `via ${transport}`],
  homeConnViaUsb: ['USB', 'USB'],
  homeConnViaBle: ['Bluetooth', 'Bluetooth'],
  homeConnectingAmbit: ['Connecting to your watch…', 'Connexion à votre montre…'],
  homeBleConnectBtn: ['Pair via Bluetooth', 'Associer en Bluetooth'],
  homeBleDisconnectedError: [
    'The Bluetooth link to the watch was lost. Choose "Sync now" on the watch to connect again.',
    'La liaison Bluetooth avec la montre a été perdue. Choisissez « Sync now » sur la montre pour vous reconnecter.',
  ],
  homeBleAdapterOffError: [
    'Bluetooth is off. Turn it on, then connect the watch again.',
    'Le Bluetooth est désactivé. Activez-le, puis reconnectez la montre.',
  ],
  watchBleClosedError: [
    'The watch closed the Bluetooth link. Choose "Sync now" on the watch, tap “Pair via Bluetooth” on Home, then try again.',
    'La montre a fermé la liaison Bluetooth. Sur la montre, choisissez « Sync now », puis touchez « Associer en Bluetooth » sur l’accueil, et réessayez.',
  ],
  sportModesBackupFailed: [
    'Could not save a copy of the watch’s sport modes, so nothing was written',
    'Impossible d’enregistrer une copie des modes sport de la montre, rien n’a été écrit',
  ],
  homePairWatchPill: ['Pair', 'Associer'],
  homeConnectingBle: ['Connecting via Bluetooth…', 'Connexion en Bluetooth…'],
  homeSyncActivitiesBtn: ['SYNC ACTIVITIES', 'SYNCHRONISER LES ACTIVITÉS'],
  homeHwLabel: ['hardware', 'version matérielle'],
  homeSerialLabel: ['Serial', 'Nº de série'],
  homeDeviceConnectedStatus: ['Connected', 'Connecté'],
  homeDedozevTravelTitle: ['Travel History', 'Historique de voyage'],
  homeDedozevPlacesTitle: (count: number) => [`Places visited (${count})`, `Lieux visités (${count})`],
  homeSyncTimeButton: ['Sync time', 'Synchroniser l’heure'],
  homeTimeSyncOk: ['Time synced', 'Heure synchronisée'],
  homeTimeSyncFailed: (message: string) => [`Failed: ${message}`, `Échec : ${message}`],
  homeManualLink: ['View manual', 'Voir le manuel (en anglais)'],
  homeThisYearTitle: ['This year', 'Cette année'],
  homeOpenTotals: ['Open Totals ›', 'Ouvrir les totaux ›'],
  homeStatDistance: ['Distance', 'Distance'],
  homeStatTime: ['Duration', 'Durée'],
  homeStatActivities: ['Activities', 'Activités'],
  homeLastActivityTitle: ['Last Activity', 'Dernière activité'],
  homeOpenActivity: ['Open ›', 'Ouvrir ›'],
  homeUntitledActivity: ['Untitled activity', 'Activité sans titre'],
  homeDedozevTrackTitle: ['GPS activity', 'Activité GPS'],
  homeDedozevTrackExport: ['Export track (GPX)', 'Exporter la trace (GPX)'],
  homeDedozevExportDone: (pointCount: number) => {
    const [english, french] = countedBoth(pointCount, 'point', 'point');
    return [`The track is in Downloads (${english}).`, `La trace est dans Téléchargements (${french}).`];
  },
  homeDedozevExportEmpty: ['No GPS track to export', 'Aucune trace GPS à exporter'],
  gpsIdle: ['GPS data', 'Données GPS'],
  gpsDownloadingMsg: ['Downloading GPS data…', 'Téléchargement des données GPS…'],
  gpsDoneMsg: ['GPS data up to date', 'Données GPS à jour'],
  garminWaitingForMount: (secondsLeft: number) => [
    `The device is starting… This can take another ${secondsLeft} s.`,
    `L’appareil démarre… Cela peut encore prendre ${secondsLeft} s.`,
  ],
  garminUnknownModel: ['Unknown model', 'Modèle inconnu'],
  garminFirmwareLabel: ['firmware', 'firmware'],
  garminSdCardPresent: ['Memory card detected', 'Carte mémoire détectée'],
  garminSdCardAbsent: ['No memory card detected', 'Aucune carte mémoire détectée'],
  gearDueCount: (count: number) =>
    countedBoth(count, 'service due|services due', 'entretien à faire|entretiens à faire'),
  gearSoonCount: (count: number) =>
    countedBoth(
      count,
      'service due soon|services due soon',
      'entretien bientôt à faire|entretiens bientôt à faire',
    ),
});
