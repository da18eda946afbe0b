import { defineTexts, s } from './defineTexts.ts';

export const backupTexts = defineTexts({
  backupNavSection: ['Navigation backup', 'Navigation backup'],
  backupNavDesc: [
    "Covers Routes and POIs together (the watch's whole navigation database).",
    "Covers Routes and POIs together (the watch's whole navigation database).",
  ],
  backupNavCreateBtn: ['Create backup now', 'Create backup now'],
  backupNavWorking: ['Working…', 'Working…'],
  backupFolderSection: ['Backup database to folder', 'Backup database to folder'],
  backupFolderInfo: [
    'You can save it to your favourite cloud folder, so it can be synced if you wish.',
    'You can save it to your favourite cloud folder, so it can be synced if you wish.',
  ],
  backupFolderBtn: ['Save a backup to a folder…', 'Save a backup to a folder…'],
  backupExistingSection: ['Existing backups', 'Existing backups'],
  backupExistingEmpty: ['None yet.', 'None yet.'],
  backupShareBtn: ['Backup share btn', 'Backup share btn'],
  backupRestoreUnavailable: ['Backup restore unavailable', 'Backup restore unavailable'],
  backupRestoreBtn: ['Backup restore btn', 'Backup restore btn'],
  backupRestoreConfirmTitle: ['Restore navigation?', 'Restore navigation?'],
  backupRestoreConfirmMsg: [
    'This replaces ALL routes and POIs on the watch with the ones in this backup. Continue?',
    'This replaces ALL routes and POIs on the watch with the ones in this backup. Continue?',
  ],
  backupRestoreDoneMsg: (routes: number, pois: number) => {
    const english = [routes > 0 && `${routes} route${s(routes)}`, pois > 0 && `${pois} POI${s(pois)}`];
    const french = [routes > 0 && `${routes} itinéraire${s(routes)}`, pois > 0 && `${pois} POI`];
    return [
      `Restored: ${english.filter(Boolean).join(' and ') || 'nothing'} written back to the watch.`,
      `Restauré : ${french.filter(Boolean).join(' et ') || 'rien'} réécrit sur la montre.`,
    ];
  },
  backupDedozevTitle: ['Travel history & GPS track', 'Travel history & GPS track'],
  backupDedozevDesc: ['Backup dedozev desc', 'Backup dedozev desc'],
  backupDedozevSaveBtn: ['Save archive', 'Save archive'],
  backupDedozevSavedMsg: (history: boolean, points: number) => [
    `Archive saved: ${history ? 'history' : 'no history'}, ${points} GPS point${s(points)}.`,
    `Archive enregistrée : ${history ? 'historique' : "pas d'historique"}, ${points} point${s(points)} GPS.`,
  ],
  backupDedozevHistoryBtn: ['History', 'History'],
  backupDedozevTrackBtn: ['GPS track', 'GPS track'],
  backupDedozevArchiveNote: ['Backup dedozev archive note', 'Backup dedozev archive note'],
  backupWarning: ['Backup warning', 'Backup warning'],
  backupCheckSection: ['Check available firmware', 'Check available firmware'],
  backupCheckDesc: ['Backup check desc', 'Backup check desc'],
  backupCheckBtn: ['Check', 'Check'],
  backupReading: ['Reading watch info…', 'Reading watch info…'],
  backupChecking: ['Checking with Suunto…', 'Checking with Suunto…'],
  backupLatestVersion: (version: string) => [
    `Latest available version: ${version}`,
    `Dernière version disponible : ${version}`,
  ],
  backupUploadDate: (date: string) => [`Released ${date}`, `Publiée le ${date}`],
  backupNoUpdateInfo: [
    'No firmware info available for this model/hardware version.',
    'No firmware info available for this model/hardware version.',
  ],
  backupDownloadSection: ['Download a backup', 'Download a backup'],
  backupDownloadDesc: ['Backup download desc', 'Backup download desc'],
  backupDownloadBtn: ['Download', 'Download'],
  backupDownloading: (percent: number) => [`Downloading… ${percent}%`, `Téléchargement… ${percent}%`],
  backupDownloadDone: ['Backup saved.', 'Backup saved.'],
});
