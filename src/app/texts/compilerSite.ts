import { defineTexts } from '../../base/defineTexts.ts';

export const compilerSiteTexts = defineTexts({
  intervalsGenerateBtn: ['Copy source & open compiler', 'Copier la source et ouvrir le compilateur'],
  intervalsImportBtn: ['Import compiled app', 'Importer l’app compilée'],
  intervalsSourceCopiedMsg: [
    'The source is copied. On the compiler site that opens next: paste it in place of the sample, tap Compile, copy everything in the lower box, then come back and paste it under "Import compiled app".',
    'La source est copiée. Sur le site du compilateur qui va s’ouvrir : collez-la à la place de l’exemple, touchez Compile, copiez tout le contenu du cadre inférieur, puis revenez le coller sous « Importer l’app compilée ».',
  ],
  intervalsSourceLabel: [
    'Workout source - select all, copy, and paste into the compiler site.',
    'Source de la séance - sélectionnez tout, copiez et collez sur le site du compilateur.',
  ],
  intervalsSourceCopiedLabel: [
    'Workout source (copied) - paste it into the compiler site.',
    'Source de la séance (copiée) - collez-la sur le site du compilateur.',
  ],
  intervalsSourceShownMsg: [
    'The source is shown below: select and copy it. On the compiler site that opens next: paste it in place of the sample, tap Compile, copy everything in the lower box, then come back and paste it under "Import compiled app".',
    'La source est affichée ci-dessous : sélectionnez-la et copiez-la. Sur le site du compilateur qui va s’ouvrir : collez-la à la place de l’exemple, touchez Compile, copiez tout le contenu du cadre inférieur, puis revenez le coller sous « Importer l’app compilée ».',
  ],
  intervalsCompilerNote: [
    'Compiling runs on a third-party community site (not Suunto, not us). dravik only generates the source and opens the site; you compile there and import the result.',
    'La compilation se fait sur un site communautaire tiers (ni Suunto, ni nous). dravik ne fait que générer la source et ouvrir le site ; vous y compilez et importez le résultat.',
  ],
  intervalsName: ['Name', 'Nom'],
});
