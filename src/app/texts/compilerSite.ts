import { defineTexts } from '../../base/defineTexts.ts';

export const compilerSiteTexts = defineTexts({
  intervalsGenerateBtn: ['Copy and open compiler site', 'Copier et ouvrir le site'],
  intervalsImportBtn: ['Choose the result as a file', 'Choisir le résultat en fichier'],
  intervalsSourceCopiedMsg: [
    'Your workout is copied. On the site that opens next, paste it in place of the sample, tap Compile and copy everything in the lower box. Then come back and paste it here.',
    'Votre séance est copiée. Sur le site qui va s’ouvrir, collez-la à la place de l’exemple, touchez Compile et copiez tout le cadre inférieur. Revenez ensuite le coller ici.',
  ],
  intervalsSourceLabel: [
    'Your workout for the site: select all and copy it',
    'Votre séance pour le site : sélectionnez tout et copiez',
  ],
  intervalsSourceCopiedLabel: ['Your workout for the site (copied)', 'Votre séance pour le site (copiée)'],
  intervalsSourceShownMsg: [
    'Your workout is shown below: select and copy it. On the site that opens next, paste it in place of the sample, tap Compile and copy everything in the lower box. Then come back and paste it here.',
    'Votre séance s’affiche ci-dessous : sélectionnez-la et copiez-la. Sur le site qui va s’ouvrir, collez-la à la place de l’exemple, touchez Compile et copiez tout le cadre inférieur. Revenez ensuite le coller ici.',
  ],
  intervalsCompilerNote: [
    'A watch reads a workout as a small program. A website run by volunteers creates it for you: take your workout there and bring back the result.',
    'La montre lit une séance sous forme de petit programme, qu’un site de bénévoles crée pour vous : portez-y votre séance, puis rapportez le résultat.',
  ],
  intervalsName: ['Name', 'Nom'],
});
