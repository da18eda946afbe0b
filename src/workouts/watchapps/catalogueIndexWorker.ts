/*
 * Runs `readIndex` inside the worker that `catalogue.ts` starts for large indexes.
 */
import { answerFrom } from '../../base/ownWorker.ts';
import { readIndex } from './catalogueIndex.ts';

answerFrom(readIndex);
