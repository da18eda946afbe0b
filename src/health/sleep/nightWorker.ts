import { answerFrom } from '../../base/ownWorker.ts';
import { processRecording } from './nightAnalysis.ts';

answerFrom(processRecording);
