import { defineTexts } from './defineTexts.ts';

export const appInstallTexts = defineTexts({
  appZonePickMode: ['Choose a sport mode', 'Choose a sport mode'],
  appZonePickScreen: ['Choose a screen', 'Choose a screen'],
  appZonePickField: ['Choose a field to share with the app', 'Choose a field to share with the app'],
  appZoneReadingModes: ['Reading sport modes...', 'Reading sport modes...'],
  appZoneNoRealScreens: ['This mode has no editable screens.', 'This mode has no editable screens.'],
  appZoneInstallBtn: ['Install', 'Install'],
  appZoneInstalling: ['Installing...', 'Installing...'],
  appZoneInstalledMsg: ['App installed.', 'App installed.'],
  appZoneScreenLabel: (number: number) => [`Screen ${number}`, `Écran ${number}`],
});
