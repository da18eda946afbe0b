import { activities, type Both, defineTexts, s } from '../../base/defineTexts.ts';

const joined = (...parts: Both<string>[]): Both<string> => [
  parts.map(([english]) => english).join(', '),
  parts.map(([, french]) => french).join(', '),
];
const gear = (count: number): Both<string> => [
  `${count} gear item${s(count)}`,
  `${count} équipement${s(count)}`,
];
const files = (count: number): Both<string> => [`${count} file${s(count)}`, `${count} fichier${s(count)}`];

export const backupTexts = defineTexts({
  appDataSection: ['Everything in this app', 'Tout ce que contient l’app'],
  appDataDesc: [
    'Activities with their files, gear, routes, race plans, workouts, health data and settings, in one file. Keep it somewhere else than on this device: it brings everything back on another one, or when the browser has cleared its storage.',
    'Activités avec leurs fichiers, matériel, itinéraires, plans de course, séances, données de santé et réglages, dans un seul fichier. Gardez-le ailleurs que sur cet appareil : il ramène tout sur un autre, ou quand le navigateur a vidé son stockage.',
  ],
  appDataInfo: [
    'Passwords and keys are not in it: connect your services again on another device. Offline maps are downloaded again.',
    'Les mots de passe et les clés n’y sont pas : reconnectez vos services sur un autre appareil. Les cartes hors ligne se téléchargent à nouveau.',
  ],
  appDataSaveBtn: ['Save everything to a file', 'Tout enregistrer dans un fichier'],
  appDataRestoreBtn: ['Restore from a file', 'Restaurer depuis un fichier'],
  appDataSavedMsg: (activityCount: number, gearCount: number, fileCount: number) => {
    const [english, french] = joined(activities(activityCount), gear(gearCount), files(fileCount));
    return [`Saved ${english}.`, `Sauvegardé : ${french}.`];
  },
  appDataRestoreConfirmTitle: ['Restore app data?', 'Restaurer les données ?'],
  appDataRestoreConfirmMsg: (madeAt: string, activityCount: number, gearCount: number) => {
    const [english, french] = joined(activities(activityCount), gear(gearCount));
    return [
      `The backup of ${madeAt} holds ${english}. What is newer on this device stays as it is.`,
      `La sauvegarde du ${madeAt} contient ${french}. Ce qui est plus récent sur cet appareil reste tel quel.`,
    ];
  },
  appDataRestoredMsg: (activityCount: number, gearCount: number, fileCount: number) => {
    const [english, french] = joined(activities(activityCount), gear(gearCount), files(fileCount));
    return [`Restored ${english}.`, `Restauré : ${french}.`];
  },
  backupWatchHeading: ['What watches hold', 'Ce que contiennent les montres'],
  backupWatchDesc: [
    'Routes and places that are on a watch, and the places that a Dedozev has seen. Activities, gear and settings are in the file above.',
    'Les itinéraires et les lieux enregistrés sur une montre, et les endroits qu’une Dedozev a vus. Les activités, le matériel et les réglages sont dans le fichier ci-dessus.',
  ],
  backupNavSection: ['Navigation backup', 'Sauvegarde de la navigation'],
  backupNavDesc: [
    "Covers Routes and POIs together (the watch's whole navigation database).",
    'Couvre les routes et les POI ensemble (toute la base de navigation de la montre).',
  ],
  backupNavCreateBtn: ['Create backup now', 'Créer une sauvegarde'],
  backupNavWorking: ['Working…', 'En cours…'],
  backupFolderSection: ['The watch’s routes and POIs as a file', 'Les routes et POI de la montre en fichier'],
  backupFolderInfo: [
    'You can save it to your favourite cloud folder, so it can be synced if you wish.',
    'Vous pouvez l’enregistrer dans votre dossier cloud préféré, pour la synchroniser si vous le souhaitez.',
  ],
  backupFolderBtn: ['Save a backup to a folder…', 'Enregistrer une sauvegarde dans un dossier…'],
  backupExistingSection: ['Existing navigation backups', 'Sauvegardes de navigation existantes'],
  backupExistingEmpty: ['None yet.', 'Aucune pour l’instant.'],
  backupShareBtn: ['Share', 'Partager'],
  backupRestoreUnavailable: [
    'Only copies of an Ambit or Ambit2 can be written back to the watch. Those of other watches are for safekeeping.',
    'Seules les copies d’un Ambit ou Ambit2 peuvent être réécrites sur la montre. Celles des autres montres sont gardées par précaution.',
  ],
  backupRestoreBtn: ['Restore', 'Restaurer'],
  backupRestoreConfirmTitle: ['Restore navigation?', 'Restaurer la navigation ?'],
  backupRestoreConfirmMsg: [
    'This replaces ALL routes and POIs on the watch with the ones in this backup. Those that it has now are backed up first. Continue?',
    'Ceci remplace TOUTES les routes et tous les POI de la montre par ceux de cette sauvegarde. Ceux qu’elle a maintenant sont d’abord sauvegardés. Continuer ?',
  ],
  backupRestoreDoneMsg: (routes: number, pois: number) => {
    const english = [routes > 0 && `${routes} route${s(routes)}`, pois > 0 && `${pois} POI${s(pois)}`];
    const french = [routes > 0 && `${routes} itinéraire${s(routes)}`, pois > 0 && `${pois} POI`];
    return [
      `Restored: ${english.filter(Boolean).join(' and ') || 'nothing'} written back to the watch.`,
      `Restauré : ${french.filter(Boolean).join(' et ') || 'rien'} réécrit sur la montre.`,
    ];
  },
  backupDedozevTitle: ['Travel history & GPS track', 'Historique de voyage et trace GPS'],
  backupDedozevDesc: [
    'The places the watch has visited, its travel statistics and its passive GPS track - the only data on a Dedozev that cannot be replaced.',
    'Les lieux visités par la montre, ses statistiques de voyage et sa trace GPS passive - les seules données irremplaçables d’un Dedozev.',
  ],
  backupDedozevSaveBtn: ['Save archive', 'Enregistrer l’archive'],
  backupDedozevSavedMsg: (history: boolean, points: number) => [
    `Archive saved: ${history ? 'history' : 'no history'}, ${points} GPS point${s(points)}.`,
    `Archive enregistrée : ${history ? 'historique' : 'pas d’historique'}, ${points} point${s(points)} GPS.`,
  ],
  backupDedozevHistoryBtn: ['History', 'Historique'],
  backupDedozevTrackBtn: ['GPS track', 'Trace GPS'],
  backupDedozevArchiveNote: [
    'This is an archive, not a restore point: there is no known way to write this data back to the watch.',
    'C’est une archive, pas un point de restauration : aucun moyen connu ne permet de réécrire ces données sur la montre.',
  ],
  backupWarning: [
    'You can also keep the watch maker’s firmware as a file. To install it, open Firmware.',
    'Vous pouvez aussi garder le firmware du fabricant dans un fichier. Pour l’installer, ouvrez Firmware.',
  ],
  backupCheckSection: ['Check available firmware', 'Vérifier le firmware disponible'],
  backupCheckDesc: [
    "Asks the watch maker's servers for the latest firmware for this watch.",
    'Demande aux serveurs du fabricant le dernier firmware pour cette montre.',
  ],
  backupCheckBtn: ['Check', 'Vérifier'],
  backupReading: ['Reading watch info…', 'Lecture des infos de la montre…'],
  backupChecking: ['Checking with Suunto…', 'Vérification auprès de Suunto…'],
  backupLatestVersion: (version: string) => [
    `Latest available version: ${version}`,
    `Dernière version disponible : ${version}`,
  ],
  backupUploadDate: (date: string) => [`Released ${date}`, `Publiée le ${date}`],
  backupNoUpdateInfo: [
    'No firmware info available for this model/hardware version.',
    'Aucune information de firmware pour ce modèle/cette version matérielle.',
  ],
  backupDownloadSection: ['Download a backup', 'Télécharger une copie'],
  backupDownloadDesc: [
    'Downloads the firmware file unchanged and asks where to save it (Downloads by default).',
    'Télécharge le fichier de firmware tel quel et demande où l’enregistrer (Téléchargements par défaut).',
  ],
  backupDownloadBtn: ['Download', 'Télécharger'],
  backupDownloading: (percent: number) => [`Downloading… ${percent}%`, `Téléchargement… ${percent}%`],
  backupDownloadDone: ['Backup saved.', 'Copie enregistrée.'],
});
