import { defineTexts } from '../../base/defineTexts.ts';

export const appInstallTexts = defineTexts({
  appZonePickMode: ['Choose a sport mode', 'Choisissez un mode sport'],
  appZonePickScreen: ['Choose a screen', 'Choisissez un écran'],
  appZonePickField: ['Choose a field to share with the app', 'Choisissez un champ à partager avec l’app'],
  appZoneReadingModes: ['Reading sport modes...', 'Lecture des modes sport…'],
  appZoneNoRealScreens: ['This mode has no editable screens.', 'Ce mode n’a aucun écran modifiable.'],
  appZoneInstallBtn: ['Install', 'Installer'],
  appZoneInstalling: ['Installing...', 'Installation…'],
  appZoneInstalledMsg: ['App installed.', 'App installée.'],
  appZoneScreenLabel: (number: number) => [`Screen ${number}`, `Écran ${number}`],
});
