import { answerFrom } from '../../phone/worker.ts';
import { processRecording } from './nightAnalysis.ts';

answerFrom(processRecording);
