import { answerFrom } from '../../phone/worker.ts';
import { readIndex } from './catalogueIndex.ts';

answerFrom(readIndex);
