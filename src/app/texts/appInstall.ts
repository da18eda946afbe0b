import { defineTexts } from '../../base/defineTexts.ts';

export const appInstallTexts = defineTexts({
  appZonePickMode: ['In which sport mode?', 'Dans quel mode sport ?'],
  appZonePickScreen: ['On which screen?', 'Sur quel écran ?'],
  appZonePickField: ['Which field should it alternate with?', 'Avec quel champ doit-elle alterner ?'],
  appZoneReadingModes: ['Reading sport modes…', 'Lecture des modes sport…'],
  appZoneNoRealScreens: ['This mode has no editable screens.', 'Ce mode n’a aucun écran modifiable.'],
  appZoneInstallBtn: ['Install', 'Installer'],
  appZoneInstalling: ['Installing…', 'Installation…'],
  appZoneInstalledMsg: ['The app is on your watch.', 'L’app est sur votre montre.'],
  appZoneScreenLabel: (number: number) => [`Screen ${number}`, `Écran ${number}`],
});
