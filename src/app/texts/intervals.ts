import { defineTexts } from '../../base/defineTexts.ts';

export const intervalsTexts = defineTexts({
  experimentalIntervals: ['Intervals workout', 'Séance d’intervalles'],
  intervalsWarning: [
    '⚠\uFE0F Experimental. Compiling uses a third-party community compiler (not Suunto). Installing onto the watch is not hardware-confirmed. Take a backup first.',
    '⚠\uFE0F Expérimental. La compilation passe par un compilateur communautaire tiers (pas Suunto). L’installation sur la montre n’est pas confirmée sur du matériel réel. Faites d’abord une sauvegarde.',
  ],
  intervalsAppSection: ['Interval workout (Suunto App)', 'Séance d’intervalles (Suunto App)'],
  intervalsAppDesc: [
    'Build → compile (online) → install onto a screen.',
    'Créer → compiler (en ligne) → installer sur un écran.',
  ],
  intervalsWarmup: ['Warm-up (min)', 'Échauffement (min)'],
  intervalsReps: ['Repeats', 'Répétitions'],
  intervalsWork: ['Work (min)', 'Effort (min)'],
  intervalsRest: ['Rest (min)', 'Repos (min)'],
  intervalsCooldown: ['Cool-down (min)', 'Retour au calme (min)'],
  intervalsPlannedSection: ['Planned move (native)', 'Séance prévue (native)'],
  intervalsPlannedDesc: [
    'Format unconfirmed - may not appear on the watch.',
    'Format non confirmé - peut ne pas apparaître sur la montre.',
  ],
  intervalsDuration: ['Duration (min)', 'Durée (min)'],
  intervalsIntensity: ['Intensity (1-5)', 'Intensité (1-5)'],
  intervalsWriteBtn: ['Write to watch', 'Écrire sur la montre'],
  intervalsWritten: ['Written to the watch.', 'Écrit sur la montre.'],
  intervalsWriting: ['Writing...', 'Écriture…'],
});
