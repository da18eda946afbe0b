import { defineTexts } from '../../base/defineTexts.ts';
import { countedBoth } from '../../base/plurals.ts';

export const settingsTexts = defineTexts({
  testingSection: ['Testing mode', 'Mode test'],
  testingDesc: [
    'Shows a made-up watch on Home, as if it were connected. Screens that read from a watch or write to it still need a real one.',
    'Affiche une montre fictive sur l’accueil, comme si elle était connectée. Les écrans qui lisent une montre ou y écrivent en exigent toujours une vraie.',
  ],
  testingOnShowing: (device: string) => [`On: ${device}`, `Activé : ${device}`],
  testingChange: ['Another watch', 'Une autre montre'],
  demoPickTitle: ['Which watch should Home show?', 'Quelle montre afficher sur l’accueil ?'],
  connect: ['Sign in', 'Se connecter'],
  emptyKey: ['The key is missing', 'Clé manquante'],
  emptyKeyMsg: ['Enter your Runalyze API key.', 'Saisissez votre clé API Runalyze.'],
  keySaved: ['Your Runalyze key is saved.', 'Votre clé Runalyze est enregistrée.'],
  keyDeleted: [
    'Your Runalyze key was deleted from this device.',
    'Votre clé Runalyze a été supprimée de cet appareil.',
  ],
  deleted: ['Deleted', 'Supprimé'],
  runalyzeSection: ['Runalyze', 'Runalyze'],
  runalyzeDesc: [
    'Runalyze is a free, open-source training analysis platform. With your key, each activity has “Upload to Runalyze” under “Export / Share”.',
    'Runalyze est une plateforme d’analyse d’entraînement gratuite et open source. Avec votre clé, « Exporter / Partager » propose « Envoyer à Runalyze » pour chaque activité.',
  ],
  runalyzeApiHint: ['Generate your API key at ', 'Générez votre clé API sur '],
  runalyzeApiLink: ['runalyze.com → Account → API access', 'runalyze.com → Compte → Accès API'],
  apiKeyPlaceholder: ['Paste your API key here', 'Collez votre clé API ici'],
  deleteBtn: ['Delete the key', 'Supprimer la clé'],
  keyStored: ['Key saved', 'Clé enregistrée'],
  apiKey: ['API key', 'Clé API'],
  athleteId: ['Athlete ID', 'Identifiant d’athlète'],
  intervalsSection: ['intervals.icu', 'intervals.icu'],
  intervalsDesc: [
    'Brings the data of your intervals.icu account into this app: activities, health values, gear and planned workouts. This takes a personal key, which stays on this device.',
    'Récupère dans cette app les données de votre compte intervals.icu : activités, valeurs de santé, matériel et séances prévues. Il faut une clé personnelle, qui reste sur cet appareil.',
  ],
  intervalsApiHint: ['Generate your API key at ', 'Générez votre clé API sur '],
  intervalsApiLink: [
    'intervals.icu → Settings → Developer Settings',
    'intervals.icu → Settings → Developer Settings',
  ],
  athleteIdPlaceholder: ['e.g. i123456', 'ex. i123456'],
  emptyCreds: ['Something is missing', 'Il manque quelque chose'],
  emptyCredsMsg: [
    'Enter your intervals.icu athlete ID and API key.',
    'Saisissez votre identifiant d’athlète et votre clé API intervals.icu.',
  ],
  credsSaved: ['Your intervals.icu key is saved.', 'Votre clé intervals.icu est enregistrée.'],
  credsDeleted: [
    'Your intervals.icu key was deleted from this device.',
    'Votre clé intervals.icu a été supprimée de cet appareil.',
  ],
  appearanceSection: ['Appearance', 'Apparence'],
  appearanceDesc: ['Light, dark, or the same as your system.', 'Clair, sombre, ou comme votre système.'],
  themeLight: ['Light', 'Clair'],
  themeDark: ['Dark', 'Sombre'],
  themeSystem: ['System', 'Système'],
  connectionsSection: ['Connections', 'Connexions'],
  closeBtn: ['Close', 'Fermer'],
  stravaSection: ['Strava', 'Strava'],
  stravaSettingsDesc: [
    'Connect your Strava account to upload activities from “Export / Share”. You sign in on Strava’s own page.',
    'Connectez votre compte Strava pour y envoyer des activités depuis « Exporter / Partager ». Vous vous identifiez sur la page de Strava.',
  ],
  stravaConnectedStatus: ['Strava account connected', 'Compte Strava connecté'],
  stravaDisconnectBtn: ['Disconnect from Strava', 'Se déconnecter de Strava'],
  stravaDisconnected: ['Disconnected from Strava.', 'Déconnecté de Strava.'],
  mapsSection: ['Maps', 'Cartes'],
  mapsProviderDesc: ['Shown in the whole app', 'Affichées dans toute l’app'],
  offlineMapCacheSize: (size: string) => [
    `Offline maps on this device: ${size}`,
    `Cartes hors ligne sur cet appareil : ${size}`,
  ],
  offlineMapClearCache: ['Delete offline maps', 'Supprimer les cartes hors ligne'],
  aboutSection: ['About', 'À propos'],
  aboutVersion: (version: string) => [`dravik v${version}`, `dravik v${version}`],
  aboutDisclaimer: [
    'dravik is an independent project. It is not made, endorsed or supported by the makers of the devices and services it works with; their names belong to them. You use it at your own risk: take a backup before writing to a device.',
    'dravik est un projet indépendant. Il n’est ni réalisé, ni approuvé, ni pris en charge par les fabricants des appareils et des services avec lesquels il fonctionne ; leurs noms leur appartiennent. Vous l’utilisez à vos risques : faites une sauvegarde avant d’écrire sur un appareil.',
  ],
  aboutCreditsSection: ['Credits', 'Remerciements'],
  aboutCreditsIntro: [
    'Maps, data and libraries by other people on which this app is built:',
    'Les cartes, données et bibliothèques d’autres personnes sur lesquelles repose cette app :',
  ],
  experimentalSection: ['Experimental features', 'Fonctions expérimentales'],
  experimentalToggleDesc: [
    'Features marked as experimental are still being tried out. Don’t disconnect a device while they write to it.',
    'Les fonctions marquées « expérimental » sont encore à l’essai. Ne débranchez pas un appareil pendant qu’elles y écrivent.',
  ],
  markSyncedLabel: [
    'Mark activities on the watch as synced',
    'Marquer les activités comme synchronisées sur la montre',
  ],
  markSyncedDesc: [
    'Activities that were read here then no longer reach the Suunto app or SuuntoLink. Leave this off if you use either of them.',
    'Les activités lues ici n’arrivent alors plus dans l’app Suunto ni dans SuuntoLink. Laissez désactivé si vous utilisez l’une ou l’autre.',
  ],
  experimentalWorkoutCalendarDesc: [
    'Workouts for certain days, sent to a watch or bike computer. Shown in the menu if your device can receive them.',
    'Des séances pour des jours précis, envoyées à une montre ou un compteur. Affiché dans le menu si votre appareil peut les recevoir.',
  ],
  gearImportBtn: ['Import from intervals.icu', 'Importer depuis intervals.icu'],
  gearImportDone: (count: number) =>
    countedBoth(
      count,
      'piece of gear imported.|pieces of gear imported.',
      'équipement importé.|équipements importés.',
    ),
  gearImportHint: [
    'Brings bikes, shoes, components and reminders into this app. Nothing is sent to intervals.icu.',
    'Récupère vélos, chaussures, composants et rappels. Rien n’est envoyé à intervals.icu.',
  ],
  gearSyncBtn: ['Sync both ways', 'Synchroniser dans les deux sens'],
  gearSyncDone: (pulled: number, pushed: number) => {
    const received = countedBoth(pulled, 'received|received', 'reçu');
    const sent = countedBoth(pushed, 'sent|sent', 'envoyé');
    return [`Synced: ${received[0]}, ${sent[0]}.`, `Synchronisé : ${received[1]}, ${sent[1]}.`];
  },
  gearConflictTitle: ['Changed in two places', 'Modifié à deux endroits'],
  gearConflictBody: (name: string) => [
    `“${name}” changed here and on intervals.icu. Which do you want to keep?`,
    `« ${name} » a été modifié ici et sur intervals.icu. Quelle version garder ?`,
  ],
  gearConflictKeepLocal: ['Keep this app’s version', 'Garder celle de cette app'],
  gearConflictKeepRemote: ['Keep the intervals.icu version', 'Garder celle d’intervals.icu'],
});
