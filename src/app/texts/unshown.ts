import { defineTexts } from '../../base/defineTexts.ts';
import { countedBoth } from '../../base/plurals.ts';
import { serviceAddress } from '../../phone/serviceAddresses.ts';

/**
 * Nothing in the app calls this yet. These texts are on no screen at present. If a screen needs one again, move it to
 * the file of its area.
 */
export const unshownTexts = defineTexts({
  viewActivities: ['Activities', 'Activités'],
  homeRoutesBtn: ['Routes', 'Itinéraires'],
  homePoisBtn: ['POIs', 'POI'],
  sportModesButton: ['Sport Modes', 'Modes sport'],
  gearButton: ['Gear', 'Matériel'],
  calendarLegendActivity: ['Activity', 'Activité'],
  sync: ['Sync', 'Synchroniser'],
  gpsDownloading: ['DOWNLOADING…', 'TÉLÉCHARGEMENT…'],
  homeSearchingTitle: ['Looking for your watch…', 'Recherche de votre montre…'],
  homeTagline: ['Your watch, your data', 'Votre montre, vos données'],
  homeNoDeviceTitle: ['No device connected', 'Aucun appareil connecté'],
  homeNoDeviceSub: [
    'Connect the watch by USB cable, or pair it via Bluetooth.',
    'Connectez la montre par câble USB, ou associez-la en Bluetooth.',
  ],
  homeNoDeviceSubIos: [
    'Pair the watch via Bluetooth to begin.',
    'Associez la montre en Bluetooth pour commencer.',
  ],
  homeBleErrorSubIos: [
    'Check that Bluetooth is on and that the watch is close by.',
    'Vérifiez que le Bluetooth est activé et que la montre est à proximité.',
  ],
  homeConnectRetryBtn: ['Try again', 'Réessayer'],
  homeBleConnectWatchBtn: (name: string) => [
    `Connect ${name} via Bluetooth`,
    `Connecter ${name} en Bluetooth`,
  ],
  homeBleReadyTitle: ['Watch ready', 'Montre prête'],
  homeBleReadyMsg: [
    'The watch is linked via Bluetooth. You can sync now.',
    'La montre est reliée en Bluetooth. Vous pouvez synchroniser.',
  ],
  homeBleReadyBtn: ['Sync now', 'Synchroniser maintenant'],
  homeBleSessionEnded: [
    'The watch ended the Bluetooth session.',
    'La montre a terminé la session Bluetooth.',
  ],
  gpsUpdate: ['UPDATE GPS', 'MAJ GPS'],
  gpsDone: ['GPS OK', 'GPS OK'],
  homeBatteryLabel: ['battery', 'batterie'],
  listViewsSection: ['List views', 'Affichage des listes'],
  routesViewLabel: ['Routes', 'Itinéraires'],
  poisViewLabel: ['POIs', 'POI'],
  activitiesViewLabel: ['Activities', 'Activités'],
  listViewSettingDesc: [
    'Show each list with map previews or as plain rows.',
    'Affichez chaque liste avec un aperçu de carte ou en simples lignes.',
  ],
  noGps: ['No GPS', 'Sans GPS'],
  noApiKey: ['No API key', 'Pas de clé API'],
  noApiKeyMsg: [
    'Add your Runalyze API key in Settings first.',
    'Ajoutez d’abord votre clé API Runalyze dans les Paramètres.',
  ],
  runalyzeOk: (id: string | number) => [
    `Activity imported! (ID: ${id})\n\nTo send to Suunto: ${serviceAddress('runalyze')} → activity → Share → Suunto`,
    `Activité importée ! (ID : ${id})\n\nPour l’envoyer vers Suunto : ${serviceAddress('runalyze')} → activité → Partager → Suunto`,
  ],
  runalyzeError: ['Runalyze Error', 'Erreur Runalyze'],
  shareGpx: ['Share GPX', 'Partager le GPX'],
  saveDownloads: ['Save GPX to Downloads', 'Enregistrer le GPX dans Téléchargements'],
  shareFit: ['Share FIT', 'Partager le FIT'],
  saveFitDownloads: ['Save FIT to Downloads', 'Enregistrer le FIT dans Téléchargements'],
  shareSml: ['Share SML', 'Partager le SML'],
  saveSmlDownloads: ['Save SML to Downloads', 'Enregistrer le SML dans Téléchargements'],
  shareGpxFromSml: ['Share GPX made from SML', 'Partager le GPX tiré du SML'],
  saveGpxFromSmlDownloads: [
    'Save GPX made from SML to Downloads',
    'Enregistrer le GPX tiré du SML dans Téléchargements',
  ],
  distance: ['Distance', 'Distance'],
  duration: ['Duration', 'Durée'],
  avgSpeed: ['Average speed', 'Vitesse moyenne'],
  pace: ['Pace', 'Allure'],
  avgHr: ['Average HR', 'FC moyenne'],
  maxHr: ['Max HR', 'FC max'],
  cadence: ['Cadence', 'Cadence'],
  energy: ['Energy', 'Énergie'],
  departure: ['Start', 'Départ'],
  arrival: ['Finish', 'Arrivée'],
  uploadIntervals: ['Upload to intervals.icu', 'Envoyer à intervals.icu'],
  intervalsError: ['intervals.icu Error', 'Erreur intervals.icu'],
  intervalsSuccess: ['Activity uploaded to intervals.icu!', 'Activité envoyée à intervals.icu !'],
  viewOnIntervals: ['View on intervals.icu', 'Voir sur intervals.icu'],
  noCreds: ['No credentials', 'Pas d’identifiants'],
  noCredsMsg: [
    'Add your intervals.icu athlete ID and API key in Settings first.',
    'Ajoutez d’abord votre identifiant d’athlète et votre clé API intervals.icu dans les Paramètres.',
  ],
  cloudConnectedStatus: ['Connected', 'Connecté'],
  cloudDisconnectBtn: ['Disconnect', 'Se déconnecter'],
  cloudDisconnected: ['Disconnected from the cloud storage.', 'Déconnecté du stockage cloud.'],
  cloudConnected: [
    'Connected! You can now save backups there.',
    'Connexion réussie ! Vous pouvez maintenant y enregistrer des sauvegardes.',
  ],
  cloudError: ['Cloud Error', 'Erreur cloud'],
  cloudAppKeyPlaceholder: ['App key', 'Clé de l’app'],
  cloudAppSecretPlaceholder: ['App secret', 'Secret de l’app'],
  cloudClientIdPlaceholder: ['Client ID', 'Identifiant client'],
  cloudClientSecretPlaceholder: ['Client secret', 'Secret client'],
  cloudDropboxDesc: ['Save backups to your Dropbox.', 'Enregistrez vos sauvegardes dans votre Dropbox.'],
  cloudGoogleDriveDesc: [
    'Save backups to your Google Drive.',
    'Enregistrez vos sauvegardes dans votre Google Drive.',
  ],
  cloudOneDriveDesc: ['Save backups to your OneDrive.', 'Enregistrez vos sauvegardes dans votre OneDrive.'],
  cloudBackupSection: ['Cloud backup', 'Sauvegarde cloud'],
  cloudBackupDesc: [
    'Keeps copies of your backups in your own cloud storage.',
    'Garde des copies de vos sauvegardes dans votre propre stockage cloud.',
  ],
  cloudNone: ['None', 'Aucun'],
  cloudNoneConnected: ['No cloud storage connected.', 'Aucun stockage cloud connecté.'],
  cloudEmpty: ['No backups there yet.', 'Aucune sauvegarde pour l’instant.'],
  cloudUploadBtn: ['Upload', 'Envoyer'],
  cloudDownloadBtn: ['Download', 'Télécharger'],
  cloudRefreshBtn: ['Refresh', 'Actualiser'],
  cloudUploaded: ['Backup uploaded.', 'Sauvegarde envoyée.'],
  cloudDownloaded: ['Backup downloaded.', 'Sauvegarde téléchargée.'],
  sendRoute: ['SEND ROUTE', 'ENVOYER L’ITINÉRAIRE'],
  routeDone: ['SENT', 'ENVOYÉ'],
  routePicking: ['FILE…', 'FICHIER…'],
  routeParsing: ['READ…', 'LECTURE…'],
  routePickingMsg: ['Choosing a GPX file…', 'Choix d’un fichier GPX…'],
  routeParsingMsg: ['Reading the GPX file…', 'Lecture du fichier GPX…'],
  routeDoneMsg: (name: string, points: number, waypoints: number) => {
    const pois = countedBoth(waypoints, 'POI', 'POI|POI');
    return [
      `“${name}” sent (${points} points, ${pois[0]})`,
      `« ${name} » envoyé (${points} points, ${pois[1]})`,
    ];
  },
  routeExportSection: ['Export routes', 'Exporter les itinéraires'],
  routeExportDesc: [
    'Reads the routes on the watch and saves them to Downloads as GPX.',
    'Lit les itinéraires de la montre et les enregistre en GPX dans Téléchargements.',
  ],
  routeExportBtn: ['Export routes', 'Exporter les itinéraires'],
  routeExportReading: ['Reading routes…', 'Lecture des itinéraires…'],
  navExportedTitle: ['Export finished', 'Export terminé'],
  navExportedMsg: (routeCount: number, waypoints: number) => {
    const routes = countedBoth(routeCount, 'route', 'itinéraire');
    const pois = countedBoth(waypoints, 'POI', 'POI|POI');
    return [
      `Saved to Downloads: ${routes[0]}, ${pois[0]}.`,
      `Dans Téléchargements : ${routes[1]}, ${pois[1]}.`,
    ];
  },
  bleExperimentalBadge: ['experimental', 'expérimental'],
  bleExperimentalDisclaimer: [
    'Sending over Bluetooth is experimental. Use the cable if it fails.',
    'L’envoi en Bluetooth est expérimental. Utilisez le câble en cas d’échec.',
  ],
  sendRouteBleBtn: ['Send via Bluetooth', 'Envoyer en Bluetooth'],
  routeExportBleBtn: ['Export via Bluetooth', 'Exporter en Bluetooth'],
  routeRehearseBtn: ['Try without writing', 'Essayer sans écrire'],
  bleScanning: ['Looking for the watch…', 'Recherche de la montre…'],
  bleConnecting: ['Connecting via Bluetooth…', 'Connexion en Bluetooth…'],
  bleSyncNowTitle: ['Start the sync on the watch', 'Lancez la synchro sur la montre'],
  bleSyncNowMsg: [
    'On the watch, choose "Sync now", then come back here.',
    'Sur la montre, choisissez « Sync now », puis revenez ici.',
  ],
  bleSyncNowReady: ['Ready', 'Prêt'],
  poiButton: ['POIs', 'POI'],
  poiExportSection: ['Export POIs', 'Exporter les POI'],
  poiExportDesc: [
    'Reads the POIs on the watch and saves them to Downloads as GPX.',
    'Lit les POI de la montre et les enregistre en GPX dans Téléchargements.',
  ],
  poiExportBtn: ['Export POIs', 'Exporter les POI'],
  poiExportReading: ['Reading POIs…', 'Lecture des POI…'],
  poiExportedTitle: ['POIs exported', 'POI exportés'],
  poiExportedMsg: (count: number) => {
    const [english, french] = countedBoth(count, 'POI', 'POI|POI');
    return [`Saved to Downloads: ${english}.`, `Dans Téléchargements : ${french}.`];
  },
  poiDesc: ['Adds a point of interest to the watch.', 'Ajoute un point d’intérêt à la montre.'],
  poiName: ['Name', 'Nom'],
  poiWriting: ['Sending the POI…', 'Envoi du POI…'],
  poiAddedTitle: ['POI added', 'POI ajouté'],
  poiAddedMsg: (name: string) => [
    `"${name}" was sent to the watch.`,
    `« ${name} » a été envoyé à la montre.`,
  ],
  poiImportPicking: ['Choosing a GPX file…', 'Choix d’un fichier GPX…'],
  poiImportParsing: ['Reading the GPX file…', 'Lecture du fichier GPX…'],
  poiImportWriting: (sent: number, total: number) => [
    `Sending POIs… (${sent}/${total})`,
    `Envoi des POI… (${sent}/${total})`,
  ],
  poiImportedTitle: ['POIs imported', 'POI importés'],
  poiImportedMsg: (count: number) => {
    const [english, french] = countedBoth(count, 'POI', 'POI|POI');
    return [`Sent to the watch: ${english}.`, `Envoyé à la montre : ${french}.`];
  },
  dedozevSettingsSection: ['Dedozev settings', 'Réglages Dedozev'],
  ambitSettingsReadBtn: ['Read settings', 'Lire les réglages'],
  sportModesReadBtn: ['Read sport modes', 'Lire les modes sport'],
  sportModesUsedByBadge: (names: string) => [`used by ${names}`, `utilisé par ${names}`],
  sportModesManageReadError: ["Couldn't read the sport modes.", 'Impossible de lire les modes sport.'],
  sportModesExpandBtn: ['Show screens', 'Afficher les écrans'],
  sportModesCollapseBtn: ['Hide screens', 'Masquer les écrans'],
  sportModesBuiltInShort: ['built-in', 'intégré'],
  sportModesDisplaysLabel: ['Displays', 'Affichages'],
  sportModesWriteSentNotConfirmed: [
    'Written, but the watch did not confirm it. Read the sport modes again to check.',
    'Écrit, mais la montre ne l’a pas confirmé. Relisez les modes sport pour vérifier.',
  ],
  garminButton: ['Garmin', 'Garmin'],
  homeGarminSyncReading: ['Reading activities…', 'Lecture des activités…'],
  homeGarminSyncWriting: (done: number, total: number) => [
    `Importing… (${done}/${total})`,
    `Import… (${done}/${total})`,
  ],
  homeGarminSyncDone: (count: number) =>
    count === 0
      ? ['No new activities to import.', 'Aucune nouvelle activité à importer.']
      : countedBoth(
          count,
          'activity imported.|activities imported.',
          'activité importée.|activités importées.',
        ),
  backupButton: ['Backup', 'Backup'],
  backupNavDone: ['Backup saved.', 'Sauvegarde enregistrée.'],
  totalsTitle: ['Totals', 'Totaux'],
  totalsMore: ['More', 'Plus'],
  calendarTitle: ['Calendar', 'Calendrier'],
  experimentalToggleLabel: ['Show experimental features', 'Afficher les fonctions expérimentales'],
  experimentalAppZoneDesc: [
    'Browse your own catalogue of Suunto Apps and install them onto a sport-mode screen.',
    'Parcourez votre propre catalogue de Suunto Apps et installez-les sur un écran de mode sport.',
  ],
  experimentalIntervalsDesc: [
    'Build an interval timer and install it onto a sport-mode screen.',
    'Créez un minuteur d’intervalles et installez-le sur un écran de mode sport.',
  ],
  experimentalComingNote: ['More is coming.', 'D’autres arrivent.'],
  intervalsCompileInstall: ['Compile & install', 'Compiler et installer'],
  workoutCalendarPreviewBtn: ['Preview', 'Aperçu'],
  gearParts: ['Components', 'Composants'],
  gearReminders: ['Reminders', 'Rappels'],
  gearPrimary: ['Primary gear', 'Matériel principal'],
  gearImporting: ['Importing gear…', 'Import du matériel…'],
  gearSyncing: ['Syncing gear…', 'Synchronisation du matériel…'],
  gearNoConnection: [
    'Connect intervals.icu in Settings first.',
    'Connectez d’abord intervals.icu dans les Paramètres.',
  ],
  gearReminderDate: ['Date', 'Date'],
  gearReminderKind: ['Remind by', 'Rappeler par'],
  gearAssignedTo: (name: string) => [`Assigned to ${name}.`, `Assigné à ${name}.`],
  sportModesBackBtn: ['Sport Modes', 'Modes sport'],
  intervalsCompiling: ['Compiling...', 'Compilation…'],
  ambitSettingsReadOnly: [
    'Some values can only be looked at here: change them on the watch itself.',
    'Certaines valeurs ne peuvent qu’être consultées ici : changez-les sur la montre.',
  ],
  experimentalWarningBanner: [
    '⚠\uFE0F Still being tried out. Connect the watch by cable and take a backup before you write to it.',
    '⚠\uFE0F Encore à l’essai. Connectez la montre par câble et faites une sauvegarde avant d’y écrire.',
  ],
  homeDedozevCitiesLabel: ['cities visited', 'villes visitées'],
  homeDedozevCountriesLabel: ['countries visited', 'pays visités'],
  homeDedozevFurthestLabel: ['furthest from home', 'plus loin de la maison'],
  homeDedozevLogbookLabel: ['recorded activities', 'activités enregistrées'],
  homeDedozevTravelledLabel: ['travelled', 'distance parcourue'],
  homeDedozevTrackPoints: ['GPS points', 'points GPS'],
  homeActivitiesBtn: ['ACTIVITIES', 'ACTIVITÉS'],
  homeOpenActivities: ['Open Activities ›', 'Ouvrir les activités ›'],
  intervalsWarning: [
    '⚠\uFE0F Experimental. Compiling uses a third-party community compiler (not Suunto). Installing onto the watch is not hardware-confirmed. Take a backup first.',
    '⚠\uFE0F Expérimental. La compilation passe par un compilateur communautaire tiers (pas Suunto). L’installation sur la montre n’est pas confirmée sur du matériel réel. Faites d’abord une sauvegarde.',
  ],
  poiCoords: (latitude: number, longitude: number) => [
    `${latitude.toFixed(5)}, ${longitude.toFixed(5)}`,
    `${latitude.toFixed(5)}, ${longitude.toFixed(5)}`,
  ],
  sportModesManageTitle: ['Sport modes on the watch', 'Modes sport sur la montre'],
  sportModesWriteWarning: [
    'Changes are written straight to the watch. Take a backup first if you want to be safe.',
    'Les changements sont écrits directement sur la montre. Faites d’abord une sauvegarde par sécurité.',
  ],
  workoutCalendarWarning: [
    '⚠\uFE0F Experimental, Ambit3 watches only. Each workout compiles on the same third-party community site as the interval timer (not Suunto). On sync, anything dated before today is erased from the watch and replaced with whatever comes next.',
    '⚠\uFE0F Expérimental, montres Ambit3 uniquement. Chaque séance se compile sur le même site communautaire tiers que le minuteur d’intervalles (pas Suunto). À la synchronisation, tout ce qui est daté d’avant aujourd’hui est effacé de la montre et remplacé par la suite du programme.',
  ],
  workoutCalendarCompilingRow: ['waiting for the site’s result', 'en attente du résultat du site'],
  workoutCalendarEmptyPlanMsg: [
    'There is no workout in the calendar yet.',
    'Il n’y a encore aucune séance dans le calendrier.',
  ],
});
