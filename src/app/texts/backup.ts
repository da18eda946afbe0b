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
    'Activities with their files, gear, routes, race plans, workouts, health data and settings, in one file. Keep it somewhere else than on this device: it brings everything back on another one, or when the browser has cleared its storage.',
    'Activités avec leurs fichiers, matériel, itinéraires, plans de course, séances, données de santé et paramètres, dans un seul fichier. Gardez-le ailleurs que sur cet appareil : il ramène tout sur un autre, ou quand le navigateur a vidé son stockage.',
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
    'The routes and POIs on a watch, and where a Dedozev has been. Activities, gear and settings are in the file above.',
    'Les itinéraires et les POI d’une montre, et les endroits où une Dedozev est allée. Les activités, le matériel et les paramètres sont dans le fichier ci-dessus.',
  ],
  backupNavSection: ['Routes and POIs of the watch', 'Itinéraires et POI de la montre'],
  backupNavDesc: [
    'Reads all of them off the connected watch, and keeps them in this app.',
    'Les lit tous sur la montre connectée, et les garde dans cette app.',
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
    'What this backup holds takes the place of what the watch has now. That is backed up first.',
    'Le contenu de cette sauvegarde prend la place de ce que la montre a maintenant. Cela est d’abord sauvegardé.',
  ],
  backupRestoreDoneMsg: (routes: number, pois: number) => {
    const told = [
      ...(routes ? [countedBoth(routes, 'route', 'itinéraire')] : []),
      ...(pois ? [countedBoth(pois, 'POI', 'POI|POI')] : []),
    ];
    if (!told.length) return ['This backup is empty.', 'Cette sauvegarde est vide.'];
    return [
      `The watch has ${told.map(([english]) => english).join(' and ')} of this backup again.`,
      `La montre a de nouveau ${told.map(([, french]) => french).join(' et ')} de cette sauvegarde.`,
    ];
  },
  backupDedozevTitle: ['Travel history & GPS track', 'Historique de voyage et trace GPS'],
  backupDedozevDesc: [
    'Where your Dedozev has been, its travel figures and its GPS track. Nothing else keeps them.',
    'Les endroits où votre Dedozev est allée, ses chiffres de voyage et sa trace GPS. Rien d’autre ne les garde.',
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
  backupChecking: ['Asking the watch maker…', 'Demande au fabricant…'],
  backupLatestVersion: (version: string) => [`Latest version: ${version}`, `Dernière version : ${version}`],
  backupUploadDate: (date: string) => [`Released ${date}`, `Publiée le ${date}`],
  backupNoUpdateInfo: [
    'The watch maker has no firmware for this watch.',
    'Le fabricant n’a pas de firmware pour cette montre.',
  ],
  backupDownloadSection: ['Keep the firmware as a file', 'Garder le firmware en fichier'],
  backupDownloadDesc: [
    'Downloads the firmware as the watch maker offers it, and saves it where you choose.',
    'Télécharge le firmware tel que le fabricant le propose, et l’enregistre où vous voulez.',
  ],
  backupDownloadBtn: ['Download', 'Télécharger'],
  backupDownloading: (percent: number) => [`Downloading… ${percent}%`, `Téléchargement… ${percent}\u00a0%`],
  backupDownloadDone: ['Firmware saved.', 'Firmware enregistré.'],
});
