import { defineTexts } from '../../base/defineTexts.ts';
import { countedBoth } from '../../base/plurals.ts';

export const appZoneTexts = defineTexts({
  experimentalAppZone: ['Suunto Apps', 'Suunto Apps'],
  appZoneNativeMissing: [
    'Suunto Apps can’t be imported on this device.',
    'Les Suunto Apps ne peuvent pas être importées sur cet appareil.',
  ],
  appZoneNoCatalogTitle: ['Thousands of apps for your watch', 'Des milliers d’apps pour votre montre'],
  appZoneInstructions: [
    'They come with SuuntoLink: on your computer, look in its folder “suunto-apps” for the file “index.json” (about 29 MB). Copy it to this device and import it.',
    'Elles sont fournies avec SuuntoLink : sur votre ordinateur, cherchez dans son dossier « suunto-apps » le fichier « index.json » (environ 29 Mo). Copiez-le sur cet appareil, puis importez-le.',
  ],
  appZoneImportBtn: ['Import apps', 'Importer les apps'],
  appZoneReimportBtn: ['Import again', 'Réimporter'],
  appZoneImporting: ['Importing… This can take a moment.', 'Import… Cela peut prendre un moment.'],
  appZoneImported: (count: number) =>
    countedBoth(count, 'app imported|apps imported', 'app importée|apps importées'),
  appZoneImportFailed: ['Import failed', 'Échec de l’import'],
  appZoneSearchPlaceholder: ['Search apps', 'Chercher une app'],
  appZoneAppsCount: (count: number) => countedBoth(count, 'app', 'app'),
  appZoneInstallNote: [
    'Tap an app to put it on your watch.',
    'Touchez une app pour la mettre sur votre montre.',
  ],
  appZoneInstallTitle: (name: string) => [`Install “${name}”`, `Installer « ${name} »`],
  compiledPasteLabel: [
    'Paste the result here: everything in the lower box of the site',
    'Collez ici le résultat : tout le contenu du cadre inférieur du site',
  ],
  compiledPasteBad: [
    'This is not the whole result. On the site, tap Compile, then copy everything in the lower box.',
    'Ce n’est pas le résultat complet. Sur le site, touchez Compile, puis copiez tout le cadre inférieur.',
  ],
});
