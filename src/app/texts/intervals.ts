import { defineTexts } from '../../base/defineTexts.ts';

export const intervalsTexts = defineTexts({
  experimentalIntervals: ['Interval timer', 'Minuteur d’intervalles'],
  intervalsAppSection: ['Interval timer', 'Minuteur d’intervalles'],
  intervalsAppDesc: [
    'Your own intervals, counted down on a screen of your watch.',
    'Vos propres intervalles, décomptés sur un écran de votre montre.',
  ],
  intervalsWarmup: ['Warm-up (min)', 'Échauffement (min)'],
  intervalsReps: ['Repeats', 'Répétitions'],
  intervalsWork: ['Work (min)', 'Effort (min)'],
  intervalsRest: ['Rest (min)', 'Repos (min)'],
  intervalsCooldown: ['Cool-down (min)', 'Retour au calme (min)'],
  intervalsPlannedSection: ['Planned for today', 'Prévu pour aujourd’hui'],
  intervalsPlannedDesc: [
    'Adds a workout to the watch’s own calendar. Some watches may not show it.',
    'Ajoute une séance au calendrier de la montre elle-même. Certaines montres peuvent ne pas l’afficher.',
  ],
  intervalsDuration: ['Duration (min)', 'Durée (min)'],
  intervalsIntensity: ['Intensity (1-5)', 'Intensité (1-5)'],
  intervalsWriteBtn: ['Send to watch', 'Envoyer à la montre'],
  intervalsWritten: ['The workout is on your watch.', 'La séance est sur votre montre.'],
  intervalsWriting: ['Sending…', 'Envoi…'],
});
