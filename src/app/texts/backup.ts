import { type Both, defineTexts } from '../../base/defineTexts.ts';
import { activities, countedBoth } from '../../base/plurals.ts';

const joined = (...parts: Both<string>[]): Both<string> => [
  parts.map(([english]) => english).join(', '),
  parts.map(([, french]) => french).join(', '),
];
const gear = (count: number) => countedBoth(count, 'piece of gear|pieces of gear', 'équipement');
const files = (count: number) => countedBoth(count, 'file', 'fichier');

export const backupTexts = defineTexts({
  appDataSection: ['Everything in this app', 'Tout ce que contient l’app'],
  appDataDesc: [
    'Activities with their files, gear, routes, race plans, workouts, health data and settings, in one file. Keep it somewhere other than on this device. With it, you can restore everything on another device, or after the browser has cleared its storage.',
    'Activités avec leurs fichiers, matériel, itinéraires, plans de course, séances, données de santé et paramètres, dans un seul fichier. Gardez-le ailleurs que sur cet appareil : il permet de tout restaurer sur un autre, ou si le navigateur a effacé ses données.',
  ],
  appDataInfo: [
    'The file doesn’t include passwords or keys, so on another device you’ll need to reconnect your services. Offline maps have to be downloaded again.',
    'Les mots de passe et les clés n’y sont pas : sur un autre appareil, reconnectez vos services. Les cartes hors ligne sont à télécharger de nouveau.',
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
      `The backup from ${madeAt} contains ${english}. Anything newer on this device stays as it is.`,
      `La sauvegarde du ${madeAt} contient ${french}. Ce qui est plus récent sur cet appareil reste tel quel.`,
    ];
  },
  appDataRestoredMsg: (activityCount: number, gearCount: number, fileCount: number) => {
    const [english, french] = joined(activities(activityCount), gear(gearCount), files(fileCount));
    return [`Restored ${english}.`, `Restauré : ${french}.`];
  },
  backupWatchHeading: ['What is on your watches', 'Le contenu de vos montres'],
  backupWatchDesc: [
    'The routes and POIs on a watch, and where a Dedozev has been. Activities, gear and settings are in the file above.',
    'Les itinéraires et les POI d’une montre, et les endroits où une Dedozev est allée. Les activités, le matériel et les paramètres sont dans le fichier ci-dessus.',
  ],
  backupNavSection: ['Routes and POIs of the watch', 'Itinéraires et POI de la montre'],
  backupNavDesc: [
    'Reads all of them from the connected watch and keeps them in this app.',
    'Les lit tous sur la montre connectée et les garde dans cette app.',
  ],
  backupNavCreateBtn: ['Create backup now', 'Créer une sauvegarde'],
  backupNavWorking: ['Working…', 'En cours…'],
  backupFolderSection: ['Routes and POIs as a file', 'Itinéraires et POI en fichier'],
  backupFolderInfo: [
    'Keeps the backup elsewhere too, for instance in a folder that your cloud storage syncs.',
    'Garde la sauvegarde ailleurs aussi, par exemple dans un dossier synchronisé avec votre cloud.',
  ],
  backupFolderBtn: ['Save a backup to a folder…', 'Enregistrer dans un dossier…'],
  backupExistingSection: ['Backups of the watch', 'Sauvegardes de la montre'],
  backupExistingEmpty: ['None yet.', 'Aucune pour l’instant.'],
  backupShareBtn: ['Share', 'Partager'],
  backupRestoreBtn: ['Restore', 'Restaurer'],
  backupRestoreConfirmTitle: ['Restore routes and POIs?', 'Restaurer les itinéraires et POI ?'],
  backupRestoreConfirmMsg: [
    'The contents of this backup replace what is on the watch now, which is backed up first.',
    'Le contenu de cette sauvegarde remplace celui de la montre, qui est d’abord sauvegardé.',
  ],
  backupRestoreDoneMsg: (routes: number, pois: number) => {
    const restored = [
      ...(routes ? [countedBoth(routes, 'route', 'itinéraire')] : []),
      ...(pois ? [countedBoth(pois, 'POI', 'POI|POI')] : []),
    ];
    if (!restored.length) return ['This backup is empty.', 'Cette sauvegarde est vide.'];
    return [
      `Restored: ${restored.map(([english]) => english).join(' and ')} written back to the watch.`,
      `Restauré sur la montre : ${restored.map(([, french]) => french).join(' et ')}.`,
    ];
  },
  backupDedozevTitle: ['Travel history & GPS track', 'Historique de voyage et trace GPS'],
  backupDedozevDesc: [
    'Where your Dedozev has been, its travel figures and its GPS track. They are kept nowhere else.',
    'Les endroits où votre Dedozev est allée, ses chiffres de voyage et sa trace GPS. Ils ne sont conservés nulle part ailleurs.',
  ],
  backupDedozevSaveBtn: ['Create backup now', 'Créer une sauvegarde'],
  backupDedozevSavedMsg: (history: boolean, points: number) => {
    const [english, french] = countedBoth(points, 'GPS point', 'point GPS|points GPS');
    return [
      `Saved: ${history ? 'history' : 'no history'}, ${english}.`,
      `Sauvegardé : ${history ? 'historique' : 'pas d’historique'}, ${french}.`,
    ];
  },
  backupDedozevHistoryBtn: ['History', 'Historique'],
  backupDedozevTrackBtn: ['GPS track', 'Trace GPS'],
  backupDedozevArchiveNote: [
    'These backups are for safekeeping: they can’t be written back to the watch.',
    'Ces sauvegardes sont gardées par précaution : elles ne peuvent pas être réécrites sur la montre.',
  ],
  backupWarning: [
    'You can also keep the watch maker’s firmware as a file. To install it, open Firmware.',
    'Vous pouvez aussi garder le firmware du fabricant dans un fichier. Pour l’installer, ouvrez Firmware.',
  ],
  backupCheckSection: ['Check available firmware', 'Vérifier le firmware disponible'],
  backupCheckDesc: [
    'Asks the watch maker for the latest firmware of this watch.',
    'Demande au fabricant le dernier firmware de cette montre.',
  ],
  backupCheckBtn: ['Check', 'Vérifier'],
  backupReading: ['Reading the watch…', 'Lecture de la montre…'],
  backupChecking: ['Asking the watch maker…', 'Consultation du fabricant…'],
  backupLatestVersion: (version: string) => [`Latest version: ${version}`, `Dernière version : ${version}`],
  backupUploadDate: (date: string) => [`Released ${date}`, `Publiée le ${date}`],
  backupNoUpdateInfo: [
    'The watch maker has no firmware for this watch.',
    'Le fabricant n’a pas de firmware pour cette montre.',
  ],
  backupDownloadSection: ['Keep the firmware as a file', 'Garder le firmware en fichier'],
  backupDownloadDesc: [
    'Downloads the watch maker’s firmware and saves it where you choose.',
    'Télécharge le firmware du fabricant et l’enregistre où vous voulez.',
  ],
  backupDownloadBtn: ['Download', 'Télécharger'],
  backupDownloading: (percent: number) => [`Downloading… ${percent}%`, `Téléchargement… ${percent}\u00a0%`],
  backupDownloadDone: ['Firmware saved.', 'Firmware enregistré.'],
});
