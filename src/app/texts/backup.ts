import { defineTexts, s } from '../../base/defineTexts.ts';

export const backupTexts = defineTexts({
  backupNavSection: ['Navigation backup', 'Sauvegarde de la navigation'],
  backupNavDesc: [
    "Covers Routes and POIs together (the watch's whole navigation database).",
    'Couvre les routes et les POI ensemble (toute la base de navigation de la montre).',
  ],
  backupNavCreateBtn: ['Create backup now', 'Créer une sauvegarde'],
  backupNavWorking: ['Working…', 'En cours…'],
  backupFolderSection: ['Backup database to folder', 'Sauvegarder la base dans un dossier'],
  backupFolderInfo: [
    'You can save it to your favourite cloud folder, so it can be synced if you wish.',
    'Vous pouvez l’enregistrer dans votre dossier cloud préféré, pour la synchroniser si vous le souhaitez.',
  ],
  backupFolderBtn: ['Save a backup to a folder…', 'Enregistrer une sauvegarde dans un dossier…'],
  backupExistingSection: ['Existing backups', 'Sauvegardes existantes'],
  backupExistingEmpty: ['None yet.', 'Aucune pour l’instant.'],
  backupShareBtn: ['Share', 'Partager'],
  backupRestoreUnavailable: [
    'Restore is not available on this phone; these backups are read-only here.',
    'La restauration n’est pas disponible sur ce téléphone ; ces sauvegardes sont ici en lecture seule.',
  ],
  backupRestoreBtn: ['Restore', 'Restaurer'],
  backupRestoreConfirmTitle: ['Restore navigation?', 'Restaurer la navigation ?'],
  backupRestoreConfirmMsg: [
    'This replaces ALL routes and POIs on the watch with the ones in this backup. Continue?',
    'Ceci remplace TOUTES les routes et tous les POI de la montre par ceux de cette sauvegarde. Continuer ?',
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
    `Archive enregistrée : ${history ? 'historique' : "pas d'historique"}, ${points} point${s(points)} GPS.`,
  ],
  backupDedozevHistoryBtn: ['History', 'Historique'],
  backupDedozevTrackBtn: ['GPS track', 'Trace GPS'],
  backupDedozevArchiveNote: [
    'This is an archive, not a restore point: there is no known way to write this data back to the watch.',
    'C’est une archive, pas un point de restauration : aucun moyen connu ne permet de réécrire ces données sur la montre.',
  ],
  backupWarning: [
    "⚠\uFE0F The download keeps the watch maker's firmware file for safekeeping. Flashing it is a separate, irreversible step of the firmware tool.",
    '⚠\uFE0F Le téléchargement met de côté le fichier de firmware du fabricant. Le flasher est une étape à part, irréversible, de l’outil de firmware.',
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
