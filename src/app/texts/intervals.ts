import { defineTexts } from './defineTexts.ts';

export const intervalsTexts = defineTexts({
  experimentalIntervals: ['Experimental intervals', 'Experimental intervals'],
  intervalsWarning: ['Intervals warning', 'Intervals warning'],
  intervalsAppSection: ['Intervals app section', 'Intervals app section'],
  intervalsAppDesc: ['Intervals app desc', 'Intervals app desc'],
  intervalsWarmup: ['Intervals warmup', 'Intervals warmup'],
  intervalsReps: ['Intervals reps', 'Intervals reps'],
  intervalsWork: ['Intervals work', 'Intervals work'],
  intervalsRest: ['Intervals rest', 'Intervals rest'],
  intervalsCooldown: ['Intervals cooldown', 'Intervals cooldown'],
  intervalsCompiling: ['Intervals compiling', 'Intervals compiling'],
  intervalsPlannedSection: ['Intervals planned section', 'Intervals planned section'],
  intervalsPlannedDesc: ['Intervals planned desc', 'Intervals planned desc'],
  intervalsDuration: ['Intervals duration', 'Intervals duration'],
  intervalsIntensity: ['Intervals intensity', 'Intervals intensity'],
  intervalsWriteBtn: ['Intervals write btn', 'Intervals write btn'],
  intervalsWritten: ['Intervals written', 'Intervals written'],
  intervalsWriting: ['Intervals writing', 'Intervals writing'],
});
