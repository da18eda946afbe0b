/*
 * Runs `nightsIn` in a worker for the recordings that polarSleep.ts sends.
 */
import { answerFrom } from '../../base/ownWorker.ts';
import { nightsIn } from './nightAnalysis.ts';

answerFrom(nightsIn);
