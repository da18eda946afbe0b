import { defineTexts } from '../../base/defineTexts.ts';

export const appZoneTexts = defineTexts({
  experimentalAppZone: ['App Zone (Suunto Apps)', 'App Zone (Suunto Apps)'],
  appZoneNativeMissing: [
    "The App Zone module isn't in this build yet - rebuild the app.",
    'Le module App Zone n’est pas encore dans cette version - recompilez l’application.',
  ],
  appZoneNoCatalogTitle: ['No catalog imported', 'Aucun catalogue importé'],
  appZoneInstructions: [
    'dravik ships no Suunto apps (proprietary content). Import your own catalog from SuuntoLink: on the computer where SuuntoLink is installed, find the "suunto-apps" folder and its "index.json" file (~29 MB), copy it to this device, then tap Import.',
    'dravik ne fournit aucune app Suunto (contenu propriétaire). Importez votre propre catalogue depuis SuuntoLink : sur l’ordinateur où SuuntoLink est installé, trouvez le dossier « suunto-apps » et son fichier « index.json » (~29 Mo), copiez-le sur cet appareil, puis touchez Importer.',
  ],
  appZoneImportBtn: ['Import from SuuntoLink', 'Importer depuis SuuntoLink'],
  appZoneReimportBtn: ['Re-import', 'Réimporter'],
  appZoneImporting: ['Importing... (this can take a moment)', 'Import… (cela peut prendre un moment)'],
  appZoneImported: (count: number) => [`${count} apps imported`, `${count} apps importées`],
  appZoneImportFailed: ['Import failed', 'Échec de l’import'],
  appZoneSearchPlaceholder: ['Search apps...', 'Chercher une app…'],
  appZoneAppsCount: (count: number) => [`${count} apps`, `${count} apps`],
  appZoneInstallNote: [
    'Tap an app to install it onto a sport-mode screen.',
    'Touchez une app pour l’installer sur un écran de mode sport.',
  ],
  appZoneInstallTitle: (name: string) => [`Install "${name}"`, `Installer « ${name} »`],
  compiledPasteLabel: [
    "Or paste the compiled result here (everything in the site's lower box)",
    'Ou collez ici le résultat compilé (tout le contenu du cadre inférieur du site)',
  ],
  compiledPasteBad: [
    "That isn't a compiled result. On the site, after Compile, copy everything in the lower box.",
    'Ce n’est pas un résultat compilé. Sur le site, après Compile, copiez tout le contenu du cadre inférieur.',
  ],
});
