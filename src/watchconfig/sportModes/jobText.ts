/*
 * Picks the text for the phase that an edit is in; only writing also passes on the step and the
 * number of steps.
 */
import { t } from '../../app/texts/texts.ts';
import type { EditProgress } from './applyEdit.ts';

export function jobText(job: EditProgress): string {
  switch (job.phase) {
    case 'waiting':
      return t.watchInUse;
    case 'connecting':
      return t.connecting;
    case 'reading':
      return t.sportModesReading;
    case 'verifying':
      return t.sportModesVerifying;
    case 'writing':
      return t.sportModesWritingStep(job.step, job.totalSteps);
  }
}
