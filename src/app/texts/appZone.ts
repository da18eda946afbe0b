import { defineTexts } from './defineTexts.ts';

export const appZoneTexts = defineTexts({
  experimentalAppZone: ['App Zone (Suunto Apps)', 'App Zone (Suunto Apps)'],
  appZoneNativeMissing: [
    "The App Zone module isn't in this build yet - rebuild the app.",
    "The App Zone module isn't in this build yet - rebuild the app.",
  ],
  appZoneNoCatalogTitle: ['No catalog imported', 'No catalog imported'],
  appZoneInstructions: ['App zone instructions', 'App zone instructions'],
  appZoneImportBtn: ['Import from SuuntoLink', 'Import from SuuntoLink'],
  appZoneReimportBtn: ['App zone reimport btn', 'App zone reimport btn'],
  appZoneImporting: ['Importing... (this can take a moment)', 'Importing... (this can take a moment)'],
  appZoneImported: (count: number) => [`${count} apps imported`, `${count} apps importées`],
  appZoneImportFailed: ['Import failed', 'Import failed'],
  appZoneSearchPlaceholder: ['App zone search placeholder', 'App zone search placeholder'],
  appZoneAppsCount: (count: number) => [`${count} apps`, `${count} apps`],
  appZoneInstallNote: [
    'Tap an app to install it onto a sport-mode screen.',
    'Tap an app to install it onto a sport-mode screen.',
  ],
  appZoneInstallTitle: (name: string) => [`Install "${name}"`, `Installer « ${name} »`],
  compiledPasteLabel: ['Compiled paste label', 'Compiled paste label'],
  compiledPasteBad: ['Compiled paste bad', 'Compiled paste bad'],
});
