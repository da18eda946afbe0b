import { defineTexts } from './defineTexts.ts';

export const compilerSiteTexts = defineTexts({
  intervalsGenerateBtn: ['Copy source & open compiler', 'Copy source & open compiler'],
  intervalsImportBtn: ['Import compiled app', 'Import compiled app'],
  intervalsSourceCopiedMsg: ['Import compiled app', 'Import compiled app'],
  intervalsSourceLabel: [
    'Workout source - select all, copy, and paste into the compiler site.',
    'Workout source - select all, copy, and paste into the compiler site.',
  ],
  intervalsSourceCopiedLabel: [
    'Workout source (copied) - paste it into the compiler site.',
    'Workout source (copied) - paste it into the compiler site.',
  ],
  intervalsSourceShownMsg: ['Import compiled app', 'Import compiled app'],
  intervalsCompilerNote: [
    'Compiling runs on a third-party community site (not Suunto, not us). dravik only generates the source and opens the site; you compile there and import the result.',
    'Compiling runs on a third-party community site (not Suunto, not us). dravik only generates the source and opens the site; you compile there and import the result.',
  ],
  intervalsName: ['Name', 'Name'],
});
