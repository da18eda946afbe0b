import { defineTexts } from './defineTexts.ts';

export const trainingProgramTexts = defineTexts({
  workoutCalendarWarning: [
    '⚠\uFE0F Experimental, Ambit3 watches only. Each workout compiles on the same third-party community site as Intervals above (not Suunto). On sync, anything dated before today is erased from the watch and replaced with whatever comes next.',
    '⚠\uFE0F Experimental, Ambit3 watches only. Each workout compiles on the same third-party community site as Intervals above (not Suunto). On sync, anything dated before today is erased from the watch and replaced with whatever comes next.',
  ],
  workoutCalendarDateLabel: ['Date', 'Date'],
  workoutCalendarModeLabel: ['Sport mode', 'Sport mode'],
  workoutCalendarImportTitle: ['Import from intervals.icu', 'Import from intervals.icu'],
  workoutCalendarImportDesc: [
    'Pull your planned workouts for a date range and drop them into the plan (HR targets reconstructed from your zones). Pick a sport mode below first; then compile each pending one.',
    'Pull your planned workouts for a date range and drop them into the plan (HR targets reconstructed from your zones). Pick a sport mode below first; then compile each pending one.',
  ],
  workoutCalendarImportFrom: ['From', 'From'],
  workoutCalendarImportTo: ['To', 'To'],
  workoutCalendarImportBtn: ['Import planned workouts', 'Import planned workouts'],
  workoutCalendarImportNone: ['No planned workouts in that range', 'No planned workouts in that range'],
  workoutCalendarImportedPrefix: ['Imported', 'Imported'],
  workoutCalendarImportCompileHint: ['Compile each pending one below.', 'Compile each pending one below.'],
  workoutCalendarCompilingRow: ['Compiling…', 'Compiling…'],
  workoutCalendarAddBtn: ['Add to Calendar', 'Add to Calendar'],
  workoutCalendarAddedMsg: ['Added to the calendar.', 'Added to the calendar.'],
  workoutCalendarPlanTitle: ['Calendar', 'Calendar'],
  workoutCalendarPlanEmpty: ['Nothing planned yet.', 'Nothing planned yet.'],
  workoutCalendarPending: ['awaiting compile', 'awaiting compile'],
  workoutCalendarWaiting: [
    'waiting for room (the watch shows 5), next',
    'waiting for room (the watch shows 5), next',
  ],
  workoutCalendarSyncBtn: ['Sync to Watch', 'Sync to Watch'],
  workoutCalendarSyncedMsg: ['Watch synced.', 'Watch synced.'],
  workoutCalendarEmptyPlanMsg: ['The calendar is empty.', 'The calendar is empty.'],
  workoutCalendarPickModeFirst: ['Pick a sport mode.', 'Pick a sport mode.'],
});
