import { defineTexts } from '../../base/defineTexts.ts';

export const trainingProgramTexts = defineTexts({
  workoutCalendarWarning: [
    '⚠\uFE0F Experimental, Ambit3 watches only. Each workout compiles on the same third-party community site as Intervals above (not Suunto). On sync, anything dated before today is erased from the watch and replaced with whatever comes next.',
    '⚠\uFE0F Expérimental, montres Ambit3 uniquement. Chaque séance se compile sur le même site communautaire tiers que les intervalles ci-dessus (pas Suunto). À la synchronisation, tout ce qui est daté d’avant aujourd’hui est effacé de la montre et remplacé par la suite du programme.',
  ],
  workoutCalendarDateLabel: ['Date', 'Date'],
  workoutCalendarModeLabel: ['Sport mode', 'Mode sport'],
  workoutCalendarImportTitle: ['Import from intervals.icu', 'Importer depuis intervals.icu'],
  workoutCalendarImportDesc: [
    'Pull your planned workouts for a date range and drop them into the plan (HR targets reconstructed from your zones). Pick a sport mode below first; then compile each pending one.',
    'Récupère vos séances prévues sur une période et les place dans le programme (cibles FC reconstruites d’après vos zones). Choisissez d’abord un mode sport ci-dessous ; compilez ensuite chaque séance en attente.',
  ],
  workoutCalendarImportFrom: ['From', 'Du'],
  workoutCalendarImportTo: ['To', 'Au'],
  workoutCalendarImportBtn: ['Import planned workouts', 'Importer les séances prévues'],
  workoutCalendarImportNone: ['No planned workouts in that range', 'Aucune séance prévue sur cette période'],
  workoutCalendarImportedPrefix: ['Imported', 'Importé'],
  workoutCalendarImportCompileHint: [
    'Compile each pending one below.',
    'Compilez ci-dessous chaque séance en attente.',
  ],
  workoutCalendarCompilingRow: ['Compiling…', 'Compilation…'],
  workoutCalendarAddBtn: ['Add to Calendar', 'Ajouter au calendrier'],
  workoutCalendarAddedMsg: ['Added to the calendar.', 'Ajouté au calendrier.'],
  workoutCalendarPlanTitle: ['Calendar', 'Calendrier'],
  workoutCalendarPlanEmpty: ['Nothing planned yet.', 'Rien de prévu pour l’instant.'],
  workoutCalendarPending: ['awaiting compile', 'en attente de compilation'],
  workoutCalendarWaiting: [
    'waiting for room (the watch shows 5), next',
    'en attente de place (la montre en affiche 5), prochaine',
  ],
  workoutCalendarSyncBtn: ['Sync to Watch', 'Synchroniser la montre'],
  workoutCalendarSyncedMsg: ['Watch synced.', 'Montre synchronisée.'],
  workoutCalendarEmptyPlanMsg: ['The calendar is empty.', 'Le calendrier est vide.'],
  workoutCalendarPickModeFirst: ['Pick a sport mode.', 'Choisissez un mode sport.'],
});
