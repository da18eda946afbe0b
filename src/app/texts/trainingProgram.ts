import { defineTexts } from '../../base/defineTexts.ts';
import { countedBoth } from '../../base/plurals.ts';

export const trainingProgramTexts = defineTexts({
  workoutCalendarDateLabel: ['Date', 'Date'],
  workoutCalendarModeLabel: ['Sport mode', 'Mode sport'],
  workoutCalendarImportTitle: ['Import from intervals.icu', 'Importer depuis intervals.icu'],
  workoutCalendarImportDesc: [
    'Brings the workouts that you planned there, with heart-rate targets that fit your zones.',
    'Récupère les séances que vous y avez prévues, avec des cibles cardio adaptées à vos zones.',
  ],
  workoutCalendarImportFrom: ['From', 'Du'],
  workoutCalendarImportTo: ['To', 'Au'],
  workoutCalendarImportBtn: ['Import planned workouts', 'Importer les séances prévues'],
  workoutCalendarImportNone: ['Nothing is planned on those days.', 'Rien n’est prévu ces jours-là.'],
  workoutCalendarImported: (count: number) =>
    countedBoth(count, 'workout imported.|workouts imported.', 'séance importée.|séances importées.'),
  workoutCalendarImportCompileHint: [
    'To put one on the watch, tap it and have it compiled.',
    'Pour en mettre une sur la montre, touchez-la et faites-la compiler.',
  ],
  workoutCalendarAddBtn: ['Add to program', 'Ajouter au programme'],
  workoutCalendarAddedMsg: ['The workout is in your program.', 'La séance est dans votre programme.'],
  workoutCalendarPlanTitle: ['Planned workouts', 'Séances prévues'],
  workoutCalendarPlanEmpty: ['Nothing planned yet.', 'Rien de prévu pour l’instant.'],
  workoutCalendarPending: ['still to be compiled', 'encore à compiler'],
  workoutCalendarWaiting: [
    'Later: the watch shows five at a time',
    'Plus tard : la montre en affiche cinq à la fois',
  ],
  workoutCalendarSyncBtn: ['Sync to watch', 'Envoyer à la montre'],
  workoutCalendarSyncedMsg: ['Watch synced.', 'Montre synchronisée.'],
  workoutCalendarPickModeFirst: ['Choose a sport mode first.', 'Choisissez d’abord un mode sport.'],
});
